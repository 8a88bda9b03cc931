import { and, eq, inArray, type SQL, sql } from "drizzle-orm";
import { type Db, single } from "../core/database";
import { type ConcernStatus, concern } from "../tables/concerns";
import { type Inbox, isIn } from "./inboxes";
import type { Range } from "./worklist";

/** A concern in its list, and which of its neighbours are asked for. */
export interface Beside {
  place?: string;
  side?: "from" | "behind" | "before";
}

/**
 * Where a concern stands in the lists: its number and the minute that orders it. A whole minute tells no more about an
 * anonymous reporter than the page shows.
 */
export const placeOf = (row: { id: number; reporterActedAt: Date }) =>
  `${row.id}.${Math.floor(row.reporterActedAt.getTime() / 60_000)}`;

/** Positions counted from a concern, as positions in its list now. */
export async function rangeBeside(
  db: Db,
  inbox: Inbox,
  wanted: readonly ConcernStatus[],
  range: Range,
  { place = "", side = "from" }: Beside,
  which?: SQL,
): Promise<Range> {
  const [, id, minute] = /^(\d{1,9})\.(\d{1,9})$/.exec(place) ?? [];
  if (!id || !minute) return range;
  const start = sql`to_timestamp(${Number(minute)} * 60.0)`;
  // Its reporter may have acted since. Then all of its minute are shown again, so that none is left out.
  const otherwise = side === "before" ? start : sql`${start} + interval '1 minute'`;
  const [known] = await db
    .select({ at: sql<string>`${concern.reporterActedAt}::text` })
    .from(concern)
    .where(
      and(
        isIn(inbox),
        eq(concern.id, Number(id)),
        sql`date_trunc('minute', ${concern.reporterActedAt}) = ${start}`,
      ),
    );
  const key = known ? sql`(${known.at}::timestamptz, ${Number(id)})` : sql`(${otherwise}, 0)`;
  const isAhead = sql`(${concern.reporterActedAt}, ${concern.id}) ${side === "behind" ? sql`>=` : sql`>`} ${key}`;
  const { ahead } = single(
    await db
      .select({ ahead: sql<number>`count(*)::int` })
      .from(concern)
      .where(and(isIn(inbox), inArray(concern.status, [...wanted]), which, isAhead)),
  );
  return side === "before"
    ? { from: Math.max(1, ahead - range.to + 1), to: ahead - range.from + 1 }
    : { from: ahead + range.from, to: ahead + range.to };
}
