DROP INDEX "account_project_id_index";--> statement-breakpoint
ALTER TABLE "person" ADD COLUMN "language" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "person" ADD COLUMN "alternate_language" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "person" ADD COLUMN "reference_number" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "person" ADD COLUMN "notification_type" text DEFAULT '' NOT NULL;--> statement-breakpoint
CREATE INDEX "account_project_id_active_index" ON "account" USING btree ("project_id","active");--> statement-breakpoint
CREATE INDEX "account_address_words" ON "account" USING gin (lower("email_id") gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "member_order" ON "person" USING btree ("project_id",lower(translate("last_name", 'ÀÁÂÃÄÅÇÈÉÊËÌÍÎÏÑÒÓÔÕÖØÙÚÛÜÝàáâãäåçèéêëìíîïñòóôõöøùúûüýÿ', 'aaaaaaceeeeiiiinoooooouuuuyaaaaaaceeeeiiiinoooooouuuuyy')),lower(translate("first_name", 'ÀÁÂÃÄÅÇÈÉÊËÌÍÎÏÑÒÓÔÕÖØÙÚÛÜÝàáâãäåçèéêëìíîïñòóôõöøùúûüýÿ', 'aaaaaaceeeeiiiinoooooouuuuyaaaaaaceeeeiiiinoooooouuuuyy')),"id") WHERE "person"."account_id" is not null;--> statement-breakpoint
CREATE UNIQUE INDEX "member_code" ON "person" USING btree ("client_id",lower("employee_code")) WHERE "person"."account_id" is not null and "person"."employee_code" <> '';--> statement-breakpoint
CREATE INDEX "reports_to_account_id_index" ON "reports_to" USING btree ("account_id");