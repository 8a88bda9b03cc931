/*
 * Builds the SQL of statement triggers that turn each insert, update or delete on `concern` into
 * signed changes per project, status and category, and add their sums to `concern_count`. New rows
 * count 1 and old rows -1, so an edit that leaves these three columns alone sums to zero and
 * touches no counter.
 */
import { sql } from "drizzle-orm";

/** Triggers maintain the counts that every inbox page shows. Counters are updated in key order to avoid deadlocks. */
const counting = (event: string, changes: string) => `
create or replace function count_concerns_on_${event}() returns trigger language plpgsql as $$
begin
  insert into concern_count (project_id, status, category_id, count)
  select project_id, status, category_id, sum(change) from (${changes}) changes
  group by 1, 2, 3 having sum(change) <> 0 order by 1, 2, 3
  on conflict (project_id, status, category_id) do update set count = concern_count.count + excluded.count;
  return null;
end $$`;

const trigger = (event: string, tables: string) => `
create or replace trigger count_concerns_on_${event} after ${event} on concern
referencing ${tables} for each statement execute function count_concerns_on_${event}()`;

const added = "select project_id, status, category_id, 1 as change from added";
const removed = "select project_id, status, category_id, -1 as change from removed";

/**
 * Each function stands before its trigger, which cannot be created without it. Two concerns that
 * change status in one statement give -2 and +2.
 */
export const countingRules = [
  counting("insert", added),
  trigger("insert", "new table as added"),
  counting("update", `${added} union all ${removed}`),
  trigger("update", "old table as removed new table as added"),
  counting("delete", removed),
  trigger("delete", "old table as removed"),
].map((statement) => sql.raw(statement));
