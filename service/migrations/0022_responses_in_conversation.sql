ALTER TABLE "concern_response" ADD COLUMN "comment_shared" boolean DEFAULT true NOT NULL;--> statement-breakpoint
-- These were written as notes among responders: their reporters go on seeing only the action.
UPDATE "concern_response" SET "comment_shared" = false;
