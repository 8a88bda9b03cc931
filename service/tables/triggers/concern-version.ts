/*
 * Raises a concern's version in two ways. Rows written to its entries or responses raise it
 * through a statement trigger, and a change of its own status or escalation time raises it in the
 * row that is being saved.
 */
import { sql } from "drizzle-orm";

/**
 * `in` raises a concern once per statement, however many of its rows were written. Status and
 * escalation stay equal here, so `raise_version` doesn't fire and add a second step.
 */
const raised = "update concern set version = version + 1 where id in (select concern_id from changed)";

const onWriting = (table: string, event: "insert" | "update") => `
create or replace trigger raise_version_on_${event} after ${event} on ${table}
referencing new table as changed for each statement execute function raise_concern_version()`;

/** Whatever writes to a concern raises its version, so that no open page decides on an older one. */
export const versionRules = [
  `create or replace function raise_concern_version() returns trigger language plpgsql as $$
  begin
    ${raised};
    return null;
  end $$`,
  ...["concern_entry", "concern_response"].flatMap((table) => [
    onWriting(table, "insert"),
    onWriting(table, "update"),
  ]),
  `create or replace function raise_own_version() returns trigger language plpgsql as $$
  begin
    new.version := old.version + 1;
    return new;
  end $$`,
  `create or replace trigger raise_version before update on concern for each row
  when (old.status <> new.status or old.escalated_at is distinct from new.escalated_at)
  execute function raise_own_version()`,
].map((statement) => sql.raw(statement));
