ALTER TABLE "account" ADD COLUMN "has_others_mobile" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "account" ADD COLUMN "is_self_registered" boolean DEFAULT false NOT NULL;--> statement-breakpoint
-- It comes back in its new form with the first start.
DROP TRIGGER IF EXISTS "keep_account_names" ON "account";--> statement-breakpoint
UPDATE "account" SET "is_self_registered" = true
WHERE "has_unproved_address" OR (("is_stakeholder" OR "has_chosen_name") AND "confirmed_email" IS DISTINCT FROM '');--> statement-breakpoint
ALTER TABLE "account" DROP COLUMN "has_unproved_address";--> statement-breakpoint
DROP INDEX "account_name_proved";--> statement-breakpoint
DROP INDEX "account_login";--> statement-breakpoint
-- These had another name only because addresses were unique.
UPDATE "account" SET "login_name" = regexp_replace("login_name", '#[0-9a-f]{6}$', '') WHERE "login_name" ~ '@.*#[0-9a-f]{6}$';--> statement-breakpoint
DELETE FROM "account_name" WHERE "name" ~ '@.*#[0-9a-f]{6}$';--> statement-breakpoint
INSERT INTO "account_name" ("name", "account_id", "is_proved")
SELECT lower(trim("login_name")), "id", false FROM "account" ON CONFLICT DO NOTHING;--> statement-breakpoint
CREATE UNIQUE INDEX "account_login" ON "account" USING btree (lower("login_name")) WHERE position('@' in "account"."login_name") = 0;
