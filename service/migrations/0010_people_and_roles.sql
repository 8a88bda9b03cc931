DROP INDEX "member_order";--> statement-breakpoint
CREATE INDEX "account_administrators" ON "account" USING btree ("client_id") WHERE "account"."is_admin";--> statement-breakpoint
CREATE INDEX "member_names" ON "person" USING btree ("project_id","search_last_name","search_first_name","id") WHERE "person"."account_id" is not null;