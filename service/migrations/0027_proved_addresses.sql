-- No code has ever gone to these addresses.
UPDATE "account" SET "confirmed_email" = '' WHERE "has_unproved_address" OR ("password_hash" IS NULL AND "confirmed_email" IS NOT NULL);--> statement-breakpoint
-- Passwords come by mail, so whoever has one has read the mailbox.
UPDATE "account" SET "confirmed_email" = "email_id" WHERE "confirmed_email" IS NULL AND "password_hash" IS NOT NULL;--> statement-breakpoint
DELETE FROM "account_name";--> statement-breakpoint
DROP INDEX "account_name_account_id_index";--> statement-breakpoint
ALTER TABLE "account_name" DROP CONSTRAINT "account_name_pkey";--> statement-breakpoint
ALTER TABLE "account_name" ADD CONSTRAINT "account_name_account_id_name_pk" PRIMARY KEY("account_id","name");--> statement-breakpoint
ALTER TABLE "client" ADD COLUMN "is_released" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "account" ADD COLUMN "password_mailed_to" text;--> statement-breakpoint
ALTER TABLE "account_name" ADD COLUMN "is_proved" boolean NOT NULL;--> statement-breakpoint
ALTER TABLE "login_session" ADD COLUMN "idle_until" timestamp with time zone;--> statement-breakpoint
CREATE INDEX "account_name_name_index" ON "account_name" USING btree ("name");--> statement-breakpoint
CREATE UNIQUE INDEX "account_name_proved" ON "account_name" USING btree ("name") WHERE "account_name"."is_proved";--> statement-breakpoint
INSERT INTO "account_name" ("name", "account_id", "is_proved")
SELECT lower(trim(name)), id, bool_or(proved) FROM "account", LATERAL (VALUES
  (login_name, position('@' in login_name) = 0 OR coalesce(confirmed_email, '') <> ''), (email_id, false), (confirmed_email, true)) names (name, proved)
WHERE trim(name) <> '' GROUP BY 1, 2 ON CONFLICT DO NOTHING;--> statement-breakpoint
-- Organisations that are here already stay as they are.
UPDATE "client" SET "is_released" = true;
