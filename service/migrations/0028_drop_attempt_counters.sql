ALTER TABLE "account" DROP COLUMN "failed_attempts";--> statement-breakpoint
ALTER TABLE "account" DROP COLUMN "locked_until";--> statement-breakpoint
ALTER TABLE "known_browser" DROP COLUMN "failed_attempts";--> statement-breakpoint
ALTER TABLE "known_browser" DROP COLUMN "locked_until";