-- Their owners have changed these: the login name is an earlier address, or they came by themselves and no longer count as such.
UPDATE "account" SET "has_own_email" = true
WHERE lower("email_id") = lower("confirmed_email") AND NOT "is_self_registered"
  AND ("has_chosen_name" OR position('@' in "login_name") > 0 AND lower("login_name") <> lower("email_id"));--> statement-breakpoint
-- Nobody has been in yet, so somebody else has put in the number.
UPDATE "account" SET "has_others_mobile" = true WHERE "confirmed_email" IS NULL AND "notification_mobile" IS NOT NULL;
