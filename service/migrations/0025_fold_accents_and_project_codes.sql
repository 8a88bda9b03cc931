CREATE FUNCTION fold_words(words text) RETURNS text LANGUAGE sql IMMUTABLE PARALLEL SAFE AS $$
	-- A text of single bytes has no accents. Letters that hold theirs are replaced one by one.
	SELECT CASE WHEN octet_length(words) = length(words) THEN lower(words)
	ELSE normalize(lower(translate(regexp_replace(normalize(words, NFD), '[\u0300-\u036f]', '', 'g'), 'ØøŁłĐđÐðĦħŦŧı', 'oollddddhhtti')), NFC) END
$$;--> statement-breakpoint
DROP INDEX "project_code_folded";--> statement-breakpoint
-- One statement, so that the table is written anew only once.
ALTER TABLE "concern"
	drop column "search_text",
	ADD COLUMN "search_text" text GENERATED ALWAYS AS (fold_words(text)) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "customer"
	drop column "search_account_number",
	drop column "search_business_name",
	ADD COLUMN "search_account_number" text GENERATED ALWAYS AS (fold_words(coalesce(account_number, ''))) STORED NOT NULL,
	ADD COLUMN "search_business_name" text GENERATED ALWAYS AS (fold_words(coalesce(business_name, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "customer_alert"
	drop column "search_text",
	ADD COLUMN "search_text" text GENERATED ALWAYS AS (fold_words(coalesce(text, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "customer_note"
	drop column "search_text",
	ADD COLUMN "search_text" text GENERATED ALWAYS AS (fold_words(coalesce(text, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "social_post"
	drop column "search_text",
	ADD COLUMN "search_text" text GENERATED ALWAYS AS (fold_words(coalesce(text, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "account"
	drop column "search_name",
	ADD COLUMN "search_name" text GENERATED ALWAYS AS (fold_words(user_name)) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "person"
	drop column "search_first_name",
	drop column "search_last_name",
	drop column "search_email",
	drop column "search_city",
	ADD COLUMN "search_first_name" text GENERATED ALWAYS AS (fold_words(coalesce(first_name, ''))) STORED NOT NULL,
	ADD COLUMN "search_last_name" text GENERATED ALWAYS AS (fold_words(coalesce(last_name, ''))) STORED NOT NULL,
	ADD COLUMN "search_email" text GENERATED ALWAYS AS (fold_words(coalesce(email, ''))) STORED NOT NULL,
	ADD COLUMN "search_city" text GENERATED ALWAYS AS (fold_words(coalesce(city, ''))) STORED NOT NULL;--> statement-breakpoint
CREATE UNIQUE INDEX "project_code_in_client" ON "project" USING btree ("client_id",lower("code"));--> statement-breakpoint
-- Those of the columns above went with them.
CREATE INDEX "concern_words" ON "concern" USING gin ("search_text" gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "customer_account_words" ON "customer" USING gin ("search_account_number" gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "customer_business_words" ON "customer" USING gin ("search_business_name" gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "customer_account_pairs" ON "customer" USING gin (regexp_replace("search_account_number", '.', '\&\&', 'g') gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "customer_business_pairs" ON "customer" USING gin (regexp_replace("search_business_name", '.', '\&\&', 'g') gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "social_post_words" ON "social_post" USING gin ("search_text" gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "account_words" ON "account" USING gin ("search_name" gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "member_names" ON "person" USING btree ("project_id","search_last_name","search_first_name","id") WHERE "person"."account_id" is not null;--> statement-breakpoint
CREATE INDEX "person_first_name_words" ON "person" USING gin ("search_first_name" gin_trgm_ops) WHERE account_id is null;--> statement-breakpoint
CREATE INDEX "person_last_name_words" ON "person" USING gin ("search_last_name" gin_trgm_ops) WHERE account_id is null;--> statement-breakpoint
CREATE INDEX "person_email_words" ON "person" USING gin ("search_email" gin_trgm_ops) WHERE account_id is null;--> statement-breakpoint
CREATE INDEX "person_first_name_pairs" ON "person" USING gin (regexp_replace("search_first_name", '.', '\&\&', 'g') gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "person_last_name_pairs" ON "person" USING gin (regexp_replace("search_last_name", '.', '\&\&', 'g') gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "person_email_pairs" ON "person" USING gin (regexp_replace("search_email", '.', '\&\&', 'g') gin_trgm_ops);
