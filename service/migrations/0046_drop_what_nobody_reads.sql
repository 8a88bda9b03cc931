ALTER TABLE "concern_count" DISABLE ROW LEVEL SECURITY;--> statement-breakpoint
ALTER TABLE "reach_out" DISABLE ROW LEVEL SECURITY;--> statement-breakpoint
DROP TABLE "concern_count" CASCADE;--> statement-breakpoint
DROP TABLE "reach_out" CASCADE;--> statement-breakpoint
ALTER TABLE "concern" DROP CONSTRAINT "concern_person_id_person_id_fk";
--> statement-breakpoint
ALTER TABLE "notice" DROP CONSTRAINT "notice_created_by_id_account_id_fk";
--> statement-breakpoint
ALTER TABLE "client" DROP COLUMN "logo";--> statement-breakpoint
ALTER TABLE "concern" DROP COLUMN "person_id";--> statement-breakpoint
ALTER TABLE "notice" DROP COLUMN "created_by_id";--> statement-breakpoint
ALTER TABLE "tracked_person" DROP COLUMN "created_at";--> statement-breakpoint
ALTER TABLE "attachment" DROP COLUMN "original_name";--> statement-breakpoint
ALTER TABLE "attachment" DROP COLUMN "created_at";--> statement-breakpoint
ALTER TABLE "own_secret" DROP COLUMN "created_at";--> statement-breakpoint
ALTER TABLE "category" DROP COLUMN "created_at";--> statement-breakpoint
ALTER TABLE "department" DROP COLUMN "created_at";--> statement-breakpoint
ALTER TABLE "incident_location" DROP COLUMN "created_at";--> statement-breakpoint
ALTER TABLE "report_action" DROP COLUMN "created_at";--> statement-breakpoint
ALTER TABLE "resolution_option" DROP COLUMN "created_at";--> statement-breakpoint
ALTER TABLE "risk_type" DROP COLUMN "created_at";--> statement-breakpoint
ALTER TABLE "person" DROP COLUMN "created_at";--> statement-breakpoint
ALTER TABLE "analytics_model" DROP COLUMN "test_file_name";--> statement-breakpoint
ALTER TABLE "login_session" DROP COLUMN "logout_type";--> statement-breakpoint
ALTER TABLE "push_device" DROP COLUMN "project_id";--> statement-breakpoint
ALTER TABLE "push_device" DROP COLUMN "seen_at";--> statement-breakpoint
ALTER TABLE "survey" DROP COLUMN "created_at";--> statement-breakpoint
DROP FUNCTION IF EXISTS "count_concerns_on_insert", "count_concerns_on_update", "count_concerns_on_delete" CASCADE;
