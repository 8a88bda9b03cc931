import { eq, inArray, lt, type Placeholder, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import {
  type ConcernStatus,
  concern,
  concernEntry,
  concernMove,
  concernReading,
  concernResponse,
  now,
} from "../tables/concerns";
import { escalated, isTold } from "./events";

/** With the log of who did it and why. */
export async function setStatus(tx: Db, moves: (typeof concernMove.$inferInsert)[], status: ConcernStatus) {
  const ids = moves.map((move) => move.concernId);
  await tx.update(concern).set({ status, statusChangedAt: now }).where(inArray(concern.id, ids));
  await tx.insert(concernMove).values(moves);
}

/** One response stands as the one that closed a concern; without it, none. */
export const markClosing = (tx: Db, concernIds: number[], responseId = 0) =>
  tx
    .update(concernResponse)
    .set({ closedConcern: sql`${concernResponse.id} = ${responseId}` })
    .where(inArray(concernResponse.concernId, concernIds));

/**
 * After something was taken back: no mark of unread messages stays where there is nothing new to read, and the concern goes back to
 * its place in the reporter's list.
 */
export async function forgetOldNews(tx: Db, ids: number[]) {
  const isNew = (at: unknown) => sql`${at} > coalesce(${concern.reporterReadAt}, '-infinity')`;
  const unread = sql`(
    exists (select from ${concernEntry} entry where entry.concern_id = ${concern.id}
      and entry.side = 'responder' and ${isNew(sql`entry.created_at`)})
    or exists (select from ${concernResponse} response where response.concern_id = ${concern.id}
      and response.deleted_at is null and ${isNew(sql`coalesce(response.updated_at, response.created_at)`)})
    or exists (select from ${concernMove} where ${concernMove.concernId} = ${concern.id}
      and ${isTold} and ${concernMove.reason} <> ${escalated} and ${isNew(concernMove.at)}))`;
  const lastEntryAt = sql`greatest(${concern.createdAt},
    (select max(entry.created_at) from ${concernEntry} entry where entry.concern_id = ${concern.id}),
    (select max(coalesce(response.updated_at, response.created_at)) from ${concernResponse} response
      where response.concern_id = ${concern.id} and response.deleted_at is null),
    (select max(${concernMove.at}) from ${concernMove} where ${concernMove.concernId} = ${concern.id} and ${isTold}))`;
  await tx
    .update(concern)
    .set({ readByReporter: sql`${concern.readByReporter} or not ${unread}`, lastEntryAt })
    .where(inArray(concern.id, ids));
}

/** How far somebody has read. An earlier answer that arrives late takes nothing back. */
export const noteReading = (db: Db, accountId: number, { id, news }: { id: number; news: number }) =>
  db
    .insert(concernReading)
    .values({ accountId, concernId: id, news })
    .onConflictDoUpdate({
      target: [concernReading.accountId, concernReading.concernId],
      set: { news },
      setWhere: lt(concernReading.news, news),
    });

/** In an update of a concern: there is something new to read for its responders. */
export const withNews = { news: sql`${concern.news} + 1` };

/** The same for what a responder has written, who has read it. */
export async function addNews(tx: Db, concernId: number, writerId: number) {
  const [written] = await tx
    .update(concern)
    .set(withNews)
    .where(eq(concern.id, concernId))
    .returning({ id: concern.id, news: concern.news });
  if (written) await noteReading(tx, writerId, written);
}

/** Whether there is something in a concern that this person has not read. */
export const hasUnread = (accountId: number | Placeholder) => sql<boolean>`${concern.news} > coalesce((
  select reading.news from ${concernReading} reading
  where reading.account_id = ${accountId} and reading.concern_id = ${concern.id}), 0)`;
