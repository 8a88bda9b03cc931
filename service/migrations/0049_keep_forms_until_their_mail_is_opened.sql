ALTER TABLE "account" ADD COLUMN "former_name" text;--> statement-breakpoint
CREATE INDEX "account_client_id_search_name_index" ON "account" USING btree ("client_id","search_name");--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP CONSTRAINT "pending_sign_up_tokenHash_unique";--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP CONSTRAINT "pending_sign_up_pkey";--> statement-breakpoint
ALTER TABLE "pending_sign_up" ADD PRIMARY KEY ("token_hash");--> statement-breakpoint
ALTER TABLE "pending_sign_up" ALTER COLUMN "password_hash" DROP NOT NULL;--> statement-breakpoint
ALTER TABLE "pending_sign_up" ADD COLUMN "form" jsonb;--> statement-breakpoint
ALTER TABLE "pending_sign_up" ADD COLUMN "account_id" integer;--> statement-breakpoint
ALTER TABLE "pending_sign_up" ADD COLUMN "is_refused" boolean DEFAULT false NOT NULL;--> statement-breakpoint
-- Mailed links go on working.
UPDATE "pending_sign_up" SET
  "form" = jsonb_build_object(
    'clientId', "client_id", 'projectId', "project_id",
    'account', jsonb_build_object('loginName', "email_id", 'emailId', "email_id", 'notificationMobile', "mobile",
      'languageId', "language_id", 'isStakeholder', true),
    'person', jsonb_build_object('firstName', "first_name", 'middleName', "middle_name", 'lastName', "last_name")),
  "password_hash" = nullif("password_hash", ''),
  "account_id" = CASE WHEN "is_opened" THEN (
    SELECT "id" FROM "account" WHERE "account"."client_id" = "pending_sign_up"."client_id" AND "active"
      AND lower("account"."email_id") = "mailbox" ORDER BY "id" LIMIT 1) END;--> statement-breakpoint
DELETE FROM "pending_sign_up" WHERE "is_opened" AND "account_id" IS NULL;--> statement-breakpoint
ALTER TABLE "pending_sign_up" ALTER COLUMN "form" SET NOT NULL;--> statement-breakpoint
ALTER TABLE "pending_sign_up" ADD CONSTRAINT "pending_sign_up_account_id_account_id_fk" FOREIGN KEY ("account_id") REFERENCES "public"."account"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "pending_sign_up_mailbox_index" ON "pending_sign_up" USING btree ("mailbox");--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP COLUMN "client_id";--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP COLUMN "project_id";--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP COLUMN "email_id";--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP COLUMN "first_name";--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP COLUMN "middle_name";--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP COLUMN "last_name";--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP COLUMN "mobile";--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP COLUMN "language_id";--> statement-breakpoint
ALTER TABLE "pending_sign_up" DROP COLUMN "is_opened";--> statement-breakpoint
-- Accounts that public forms have made, and whose links have run out unopened.
UPDATE "account" SET "active" = false WHERE "is_stakeholder" AND "user_type_id" = 1 AND "proved_email" IS NULL
  AND "first_sign_in_at" IS NULL AND "password_hash" IS NULL AND "created_at" < now() - interval '15 days';
