DROP INDEX "account_client_id_index";--> statement-breakpoint
CREATE INDEX "account_client_id_user_type_id_index" ON "account" USING btree ("client_id","user_type_id");