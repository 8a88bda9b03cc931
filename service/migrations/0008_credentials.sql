CREATE TABLE "mailbox_challenge" (
	"transaction_id" text PRIMARY KEY NOT NULL,
	"asked_as" text NOT NULL,
	"mailbox" text NOT NULL,
	"is_replaced" boolean DEFAULT false NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "mailbox_proof" (
	"secret_hash" text PRIMARY KEY NOT NULL,
	"mailbox" text NOT NULL,
	"answer_tries_left" integer DEFAULT 5 NOT NULL,
	"expires_at" timestamp with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "security_answer" (
	"account_id" integer NOT NULL,
	"position" integer NOT NULL,
	"question_id" integer NOT NULL,
	"answer_hash" text NOT NULL,
	CONSTRAINT "security_answer_account_id_position_pk" PRIMARY KEY("account_id","position")
);
--> statement-breakpoint
ALTER TABLE "security_answer" ADD CONSTRAINT "security_answer_account_id_account_id_fk" FOREIGN KEY ("account_id") REFERENCES "public"."account"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "mailbox_challenge_mailbox_created_at_index" ON "mailbox_challenge" USING btree ("mailbox","created_at");