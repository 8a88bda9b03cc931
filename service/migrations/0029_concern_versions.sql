ALTER TABLE "concern_entry" ALTER COLUMN "created_at" SET DEFAULT clock_timestamp();--> statement-breakpoint
ALTER TABLE "concern_move" ALTER COLUMN "at" SET DEFAULT clock_timestamp();--> statement-breakpoint
ALTER TABLE "concern_response" ALTER COLUMN "created_at" SET DEFAULT clock_timestamp();--> statement-breakpoint
ALTER TABLE "concern" ADD COLUMN "reporter_read_at" timestamp with time zone;--> statement-breakpoint
ALTER TABLE "concern" ADD COLUMN "version" integer DEFAULT 1 NOT NULL;--> statement-breakpoint
CREATE INDEX "concern_escalated" ON "concern" USING btree ("project_id","status","reporter_acted_at" DESC NULLS FIRST,"id" DESC NULLS FIRST,"category_id") WHERE escalated_at is not null;