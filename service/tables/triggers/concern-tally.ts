import { sql } from "drizzle-orm";

/**
 * Adds rows of (client, project, day, category, location, status, change) to the tally, in the order of its key to avoid
 * deadlocks.
 */
const tally = (changes: string) => `
  insert into concern_tally (client_id, project_id, grain, period, category_id, location_id, status, count)
  select c.client_id, scope.project_id, span.grain, span.period, c.category_id, span.location_id, c.status, sum(c.change)
  from (${changes}) c,
    lateral (values (c.project_id), (0)) scope (project_id),
    lateral (values
      ('day', c.day, c.location_id),
      ('month', date_trunc('month', c.day::timestamp)::date, c.location_id),
      ('all', date 'epoch', 0)) span (grain, period, location_id)
  group by 1, 2, 3, 4, 5, 6, 7 having sum(c.change) <> 0 order by 1, 2, 3, 4, 5, 6, 7
  on conflict on constraint concern_tally_key do update set count = concern_tally.count + excluded.count`;

const counted = (table: string, change: number, zone = "p.time_zone") => `
  select t.client_id, t.project_id, (t.created_at at time zone ${zone})::date as day,
    t.category_id, t.location_id, t.status, ${change} as change
  from ${table} t join project p on p.id = t.project_id`;

/** The lock lets nobody change a project's zone until this change is committed: a recount would otherwise miss it. */
const onConcerns = (event: string, tables: string, changes: string) => [
  `create or replace function tally_concerns_on_${event}() returns trigger language plpgsql as $$
  begin
    perform from project where id in (select project_id from ${event === "delete" ? "removed" : "added"})
    order by id for share;
    ${tally(changes)};
    return null;
  end $$`,
  `create or replace trigger tally_concerns_on_${event} after ${event} on concern
  referencing ${tables} for each statement execute function tally_concerns_on_${event}()`,
];

const added = counted("added", 1);
const removed = counted("removed", -1);
const ofProject = (change: number, zone: string) => `${counted("concern", change, zone)} where p.id = new.id`;

export const tallyRules = [
  ...onConcerns("insert", "new table as added", added),
  ...onConcerns("update", "old table as removed new table as added", `${added} union all ${removed}`),
  ...onConcerns("delete", "old table as removed", removed),
  `create or replace function tally_concerns_in_new_zone() returns trigger language plpgsql as $$
  begin
    ${tally(`${ofProject(-1, "old.time_zone")} union all ${ofProject(1, "new.time_zone")}`)};
    return null;
  end $$`,
  `create or replace trigger tally_concerns_in_new_zone after update of time_zone on project
  for each row when (old.time_zone <> new.time_zone) execute function tally_concerns_in_new_zone()`,
  // For a database whose concerns are older than the tally, or than its rows of all.
  "delete from concern_tally where not exists (select from concern_tally where grain = 'all')",
  tally(`${counted("concern", 1)} where not exists (select from concern_tally)`),
].map((statement) => sql.raw(statement));
