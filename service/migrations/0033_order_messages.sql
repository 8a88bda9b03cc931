DROP INDEX "outbox_waiting";--> statement-breakpoint
ALTER TABLE "outbox" ADD COLUMN "reply_to" text;--> statement-breakpoint
ALTER TABLE "outbox" ADD COLUMN "is_reach_out" boolean DEFAULT false NOT NULL;--> statement-breakpoint
CREATE INDEX "outbox_waiting" ON "outbox" USING btree ("channel","is_reach_out","expires_at","due_at","id") WHERE "outbox"."sent_at" is null and "outbox"."due_at" is not null;