CREATE INDEX "customer_account_pairs" ON "customer" USING gin (regexp_replace("search_account_number", '.', '\&\&', 'g') gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "customer_business_pairs" ON "customer" USING gin (regexp_replace("search_business_name", '.', '\&\&', 'g') gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "person_first_name_pairs" ON "person" USING gin (regexp_replace("search_first_name", '.', '\&\&', 'g') gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "person_last_name_pairs" ON "person" USING gin (regexp_replace("search_last_name", '.', '\&\&', 'g') gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "person_email_pairs" ON "person" USING gin (regexp_replace("search_email", '.', '\&\&', 'g') gin_trgm_ops);