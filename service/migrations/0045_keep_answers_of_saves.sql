ALTER TABLE "done_request" DROP CONSTRAINT "done_request_account_id_account_id_fk";
--> statement-breakpoint
ALTER TABLE "done_request" ADD COLUMN "answer" text;