DROP INDEX "outbox_push";--> statement-breakpoint
ALTER TABLE "outbox" ADD COLUMN "taken_by" integer[] DEFAULT '{}' NOT NULL;--> statement-breakpoint
CREATE INDEX "outbox_push" ON "outbox" USING btree ("recipient","sent_at") WHERE "outbox"."channel" = 'push';