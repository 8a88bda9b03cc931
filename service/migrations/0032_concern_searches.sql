CREATE INDEX "concern_pairs" ON "concern" USING gin (regexp_replace(regexp_replace("search_text", '[\x01-\x7f]+', ' ', 'g'), '.', '\&\&', 'g') gin_trgm_ops);--> statement-breakpoint
CREATE INDEX "concern_created" ON "concern" USING btree ("project_id","created_at");--> statement-breakpoint
CREATE INDEX "concern_located" ON "concern" USING btree ("project_id") WHERE latitude is not null and not anonymous;--> statement-breakpoint
CREATE INDEX "concern_response_action_id_index" ON "concern_response" USING btree ("action_id");