/*
 * Two cut-off dates, one for texts and one for records, decide what is deleted or emptied, table
 * by table. Each step hands a condition to the batch loop, which repeats one statement until few
 * enough rows are left. Visits must go before sessions, because a session that still has visits is
 * kept.
 */
import { setTimeout } from "node:timers/promises";
import { and, eq, inArray, lt, ne, or, type SQL, sql } from "drizzle-orm";
import type { PgTable } from "drizzle-orm/pg-core";
import { importJob, importRow } from "../tables/files";
import { outbox } from "../tables/outbox";
import { loginSession, menuVisit } from "../tables/sign-in";
import type { Config } from "./config";
import type { Db } from "./database";
import { daysAgo } from "./days";

const batchSize = 2000;

/** Changes the rows that fit in batches, with time for others in between: the first clean-up may meet millions. */
async function changeAll(db: Db, table: PgTable, change: SQL, which?: SQL) {
  // 5000 rows take rounds of 2000, 2000 and 1000, and the short one ends it. The change must make
  // its rows stop matching `which`, or full batches would come forever.
  for (;;) {
    // PostgreSQL has no `limit` for delete or update, so the inner select picks rows by their
    // physical place, `ctid`.
    const { rows } = (await db.execute(sql`
      with changed as (
        ${change} where ctid = any(array(select ctid from ${table} where ${which} limit ${batchSize})) returning 1)
      select count(*)::int as count from changed`)) as unknown as { rows: { count: number }[] };
    if ((rows[0]?.count ?? 0) < batchSize) return;
    await setTimeout(100);
  }
}

/**
 * Deletes what is personal and no longer needed. The counts of imports stay, and everybody's latest sign-in, which
 * the next one shows.
 */
export async function deleteOldRecords(db: Db, { retentionDays }: Pick<Config, "retentionDays">) {
  const [textsEnd, recordsEnd] = [daysAgo(retentionDays.mailTexts), daysAgo(retentionDays.records)];
  const remove = (table: PgTable, ...which: (SQL | undefined)[]) =>
    changeAll(db, table, sql`delete from ${table}`, and(...which));
  // An unsent push has a null `sentAt`, which is never less than a date, so it waits for
  // `recordsEnd`.
  const isOldPush = and(eq(outbox.channel, "push"), lt(outbox.sentAt, textsEnd));
  await remove(outbox, or(isOldPush, lt(outbox.createdAt, recordsEnd)));
  // The second condition leaves out rows that are blank already; without it the loop would meet
  // them again.
  await changeAll(
    db,
    outbox,
    sql`update ${outbox} set subject = '', body = '', html = null`,
    and(lt(outbox.sentAt, textsEnd), or(ne(outbox.body, ""), ne(outbox.subject, ""))),
  );
  await remove(menuVisit, lt(menuVisit.at, recordsEnd));
  // The newest session of an account has no later one, so it stays however old it is.
  await remove(
    loginSession,
    lt(loginSession.expiresAt, recordsEnd),
    sql`not exists (select from ${menuVisit} where ${menuVisit.sessionId} = ${loginSession.id})`,
    sql`exists (select from login_session later
      where later.account_id = ${loginSession.accountId} and later.opened_at > ${loginSession.openedAt})`,
  );
  // Not awaited: it becomes a subquery of the delete, and the jobs themselves stay.
  const oldJobs = db.select({ id: importJob.id }).from(importJob).where(lt(importJob.createdAt, recordsEnd));
  await remove(importRow, inArray(importRow.jobId, oldJobs));
}
