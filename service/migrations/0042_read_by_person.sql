CREATE TABLE "concern_reading" (
	"account_id" integer NOT NULL,
	"concern_id" integer NOT NULL,
	"news" integer NOT NULL,
	CONSTRAINT "concern_reading_account_id_concern_id_pk" PRIMARY KEY("account_id","concern_id")
);
--> statement-breakpoint
ALTER TABLE "concern" ADD COLUMN "news" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "concern_reading" ADD CONSTRAINT "concern_reading_account_id_account_id_fk" FOREIGN KEY ("account_id") REFERENCES "public"."account"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "concern_reading" ADD CONSTRAINT "concern_reading_concern_id_concern_id_fk" FOREIGN KEY ("concern_id") REFERENCES "public"."concern"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "concern_reading_concern_id_index" ON "concern_reading" USING btree ("concern_id");--> statement-breakpoint
-- Everything older counts as read by everybody, but for what no responder has opened.
UPDATE "concern" SET "news" = 1 WHERE NOT "read_by_responder"
  AND ("escalated_at" IS NOT NULL OR EXISTS (SELECT FROM "concern_entry" WHERE "concern_id" = "concern"."id"));
