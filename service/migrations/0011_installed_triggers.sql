CREATE TABLE "installed_triggers" (
	"digest" text PRIMARY KEY NOT NULL
);
