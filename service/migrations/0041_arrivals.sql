DROP TRIGGER IF EXISTS "keep_account_names" ON "account";--> statement-breakpoint
DROP FUNCTION IF EXISTS "keep_account_names";--> statement-breakpoint
DROP TABLE "account_name";--> statement-breakpoint
DROP TABLE "known_browser";--> statement-breakpoint
ALTER TABLE "account" RENAME COLUMN "confirmed_email" TO "proved_email";--> statement-breakpoint
ALTER TABLE "account" ADD COLUMN "first_sign_in_at" timestamp with time zone;--> statement-breakpoint
ALTER TABLE "account" ADD COLUMN "has_link_password" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "person" ADD COLUMN "stated_code" text;--> statement-breakpoint
UPDATE "person" SET "stated_code" = "employee_code", "employee_code" = NULL
FROM "account" WHERE "account"."id" = "person"."account_id" AND "is_self_registered" AND "employee_code" <> '';--> statement-breakpoint
-- Before, an empty address said that somebody had come in without proving one, and none that nobody had.
UPDATE "account" SET "login_name" = trim("login_name"), "email_id" = trim("email_id"),
  "proved_email" = nullif(trim("proved_email"), ''),
  "has_link_password" = "is_self_registered" AND "is_stakeholder" AND "password_hash" IS NOT NULL,
  "first_sign_in_at" = CASE WHEN "proved_email" IS NOT NULL THEN coalesce(
    (SELECT min("opened_at") FROM "login_session" WHERE "account_id" = "account"."id"), "created_at") END;--> statement-breakpoint
-- Operators were named at the service's own machine.
UPDATE "account" SET "proved_email" = "email_id"
WHERE "is_operator" AND "proved_email" IS NULL AND lower("email_id") = lower("login_name");--> statement-breakpoint
-- Who has come from the HR portal goes on with the same account.
INSERT INTO "external_identity" ("subject", "account_id")
SELECT DISTINCT ON (lower("login_name")) 'hr-portal:' || lower("login_name"), "account"."id"
FROM "account" JOIN "login_session" ON "login_session"."account_id" = "account"."id"
WHERE "token_id" LIKE 'hr-portal:%' ORDER BY lower("login_name"), "account"."id" ON CONFLICT DO NOTHING;--> statement-breakpoint
ALTER TABLE "account" DROP COLUMN "has_own_email";--> statement-breakpoint
ALTER TABLE "account" DROP COLUMN "earlier_email";--> statement-breakpoint
ALTER TABLE "account" DROP COLUMN "is_self_registered";--> statement-breakpoint
ALTER TABLE "account" DROP COLUMN "has_chosen_name";--> statement-breakpoint
ALTER TABLE "account" DROP COLUMN "has_others_mobile";--> statement-breakpoint
ALTER TABLE "account" DROP COLUMN "password_mailed_to";--> statement-breakpoint
CREATE INDEX "account_login_name" ON "account" USING btree (lower("login_name"));--> statement-breakpoint
CREATE INDEX "account_proved_email" ON "account" USING btree (lower("proved_email"));--> statement-breakpoint
DROP INDEX "mailbox_challenge_mailbox_created_at_index";--> statement-breakpoint
ALTER TABLE "mailbox_challenge" DROP COLUMN "asked_as";--> statement-breakpoint
ALTER TABLE "mailbox_challenge" DROP COLUMN "is_replaced";--> statement-breakpoint
CREATE INDEX "mailbox_challenge_created_at_index" ON "mailbox_challenge" USING btree ("created_at");--> statement-breakpoint
ALTER TABLE "outbox" ADD COLUMN "limited_client_id" integer;--> statement-breakpoint
ALTER TABLE "outbox" ADD CONSTRAINT "outbox_limited_client_id_client_id_fk" FOREIGN KEY ("limited_client_id") REFERENCES "public"."client"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "outbox_limited" ON "outbox" USING btree ("limited_client_id","sent_at") WHERE "outbox"."limited_client_id" is not null;
