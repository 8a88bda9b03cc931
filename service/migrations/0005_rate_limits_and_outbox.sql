CREATE TABLE "rate_counter" (
	"key_hash" text PRIMARY KEY NOT NULL,
	"used" bigint NOT NULL,
	"resets_at" timestamp with time zone NOT NULL
);
--> statement-breakpoint
DROP INDEX "outbox_channel_sent_at_index";--> statement-breakpoint
ALTER TABLE "outbox" ADD COLUMN "due_at" timestamp with time zone DEFAULT now();--> statement-breakpoint
CREATE INDEX "outbox_waiting" ON "outbox" USING btree ("channel","expires_at","due_at","id") WHERE "outbox"."sent_at" is null and "outbox"."due_at" is not null;