CREATE TABLE "external_session" (
	"token_hash" text PRIMARY KEY NOT NULL,
	"realm" text NOT NULL,
	"refresh_token" text NOT NULL,
	"token_seconds" integer NOT NULL,
	"confirmed_at" timestamp with time zone NOT NULL,
	"renew_at" timestamp with time zone NOT NULL,
	"asked_until" timestamp with time zone
);
--> statement-breakpoint
ALTER TABLE "login_session" ADD COLUMN "token_hash" text;--> statement-breakpoint
ALTER TABLE "login_session" ADD COLUMN "token_ends_at" timestamp with time zone;--> statement-breakpoint
CREATE INDEX "login_session_token_hash_index" ON "login_session" USING btree ("token_hash");