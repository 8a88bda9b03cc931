-- An emptied translation of these actions had got their base name, which says nothing to readers.
UPDATE "lookup_label" SET "text" = "first"."english"
FROM "report_action", (VALUES
  ('talkToReporter', 'Talked to the reporter'),
  ('investigate', 'Investigation started'),
  ('discussTeam', 'Discussed with the team'),
  ('forwardHr', 'Passed on to HR'),
  ('closeConversation2', 'Resolved'),
  ('closeConversation3', 'No action needed')
) AS "first" ("base_name", "english")
WHERE "lookup_label"."kind" = 'action' AND "lookup_label"."entry_id" = "report_action"."id"
  AND "report_action"."name" = "first"."base_name" AND "lookup_label"."text" = "first"."base_name";
