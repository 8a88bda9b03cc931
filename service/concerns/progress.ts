import { inArray, type SQLWrapper, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { type ConcernStatus, concern, concernEntry, concernMove, concernResponse } from "../tables/concerns";

/** The reason in the log when the reporter has a closed concern taken up again. */
export const escalated = "escalated";

/** With the log of who did it and why. */
export async function setStatus(tx: Db, moves: (typeof concernMove.$inferInsert)[], status: ConcernStatus) {
  const ids = moves.map((move) => move.concernId);
  await tx.update(concern).set({ status, statusChangedAt: new Date() }).where(inArray(concern.id, ids));
  await tx.insert(concernMove).values(moves);
}

/** One response stands as the one that closed a concern; without it, none. */
export const markClosing = (tx: Db, concernIds: number[], responseId = 0) =>
  tx
    .update(concernResponse)
    .set({ closedConcern: sql`${concernResponse.id} = ${responseId}` })
    .where(inArray(concernResponse.concernId, concernIds));

/**
 * How many entries and responses a concern has from others than this reader: more than a page shows means that it is
 * out of date. Deleted responses count too, so that the number never falls.
 */
export const entriesByOthers = (readerId: SQLWrapper | number) =>
  sql<number>`(
    (select count(*) from ${concernEntry} entry where entry.concern_id = concern.id and entry.author_id <> ${readerId})
    + (select count(*) from ${concernResponse} response
      where response.concern_id = concern.id and response.by_id <> ${readerId}))::int`;
