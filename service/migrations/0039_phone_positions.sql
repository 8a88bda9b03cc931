ALTER TABLE "push_device" DROP COLUMN "latitude";--> statement-breakpoint
ALTER TABLE "push_device" DROP COLUMN "longitude";