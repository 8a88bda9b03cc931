ALTER TABLE "concern_entry" ADD COLUMN "search_text" text GENERATED ALWAYS AS (fold_words(coalesce(text, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "concern_response" ADD COLUMN "search_comment" text GENERATED ALWAYS AS (fold_words(coalesce(comment, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "notice" ADD COLUMN "search_title" text GENERATED ALWAYS AS (fold_words(coalesce(title, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "notice" ADD COLUMN "search_text" text GENERATED ALWAYS AS (fold_words(coalesce(text, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "category" ADD COLUMN "search_name" text GENERATED ALWAYS AS (fold_words(coalesce(name, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "department" ADD COLUMN "search_name" text GENERATED ALWAYS AS (fold_words(coalesce(name, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "incident_location" ADD COLUMN "search_name" text GENERATED ALWAYS AS (fold_words(coalesce(name, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "lookup_label" ADD COLUMN "search_text" text GENERATED ALWAYS AS (fold_words(coalesce(text, ''))) STORED NOT NULL;--> statement-breakpoint
ALTER TABLE "report_action" ADD COLUMN "search_name" text GENERATED ALWAYS AS (fold_words(coalesce(name, ''))) STORED NOT NULL;