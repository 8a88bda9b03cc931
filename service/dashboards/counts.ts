import { and, between, eq, gte, inArray, lt, lte, or, type SQL, sql } from "drizzle-orm";
import { maxShownDays } from "../../contract/panels";
import { isCountedIn } from "../case-inbox/shared";
import type { Db } from "../core/database";
import { project } from "../tables/clients";
import type { ConcernStatus } from "../tables/concerns";
import { concernTally as tally } from "../tables/dashboards";
import { account } from "../tables/people";
import { addDays, addMonths, earlier, later, monthOf } from "./calendar";
import { isChosen, type Selection } from "./selection";

export interface Count {
  /** A day, or the first of a month. */
  period: string;
  category: number;
  location: number;
  status: ConcernStatus;
  count: number;
}

const inScope = (selection: Selection) =>
  and(
    isCountedIn(selection, { isSummed: true }),
    isChosen(selection, tally),
    inArray(tally.status, selection.statuses),
  );
const total = sql<number>`sum(${tally.count})::int`;
const days = (from: string, to: string) => and(eq(tally.grain, "day"), between(tally.period, from, to));

/** Whole months come from their own rows, and the days before and after them from theirs. */
function inRange({ from, to: last, today }: Selection): SQL | undefined {
  // Nothing is counted after today, so the present month's own rows serve a range that reaches it.
  const to = last && last < today ? last : undefined;
  const firstWhole = from && (from === monthOf(from) ? from : addMonths(from, 1));
  const afterWhole = to && monthOf(addDays(to, 1));
  if (from && to && firstWhole && afterWhole && firstWhole >= afterWhole) return days(from, to);
  return or(
    and(
      eq(tally.grain, "month"),
      firstWhole ? gte(tally.period, firstWhole) : undefined,
      afterWhole ? lt(tally.period, afterWhole) : undefined,
    ),
    from && firstWhole ? days(from, addDays(firstWhole, -1)) : undefined,
    to && afterWhole ? days(afterWhole, to) : undefined,
  );
}

/** Every panel but that of the days is made from these. */
export async function monthCounts(db: Db, selection: Selection): Promise<Count[]> {
  const month = sql<string>`${tally.period} + 1 - extract(day from ${tally.period})::int`;
  const counts = db
    .select({
      period: month.as("period"),
      category: sql`${tally.categoryId}`.as("category"),
      location: sql`${tally.locationId}`.as("location"),
      status: tally.status,
      count: total.as("count"),
    })
    .from(tally)
    .where(and(inScope(selection), inRange(selection)))
    .groupBy(month, tally.categoryId, tally.locationId, tally.status)
    .having(sql`${total} > 0`)
    .as("counts");
  // As one value: reading thousands of rows one by one takes longer than counting them.
  const [found] = await db.select({ all: sql<Count[] | null>`json_agg(counts)` }).from(counts);
  return found?.all ?? [];
}

/** The range as far as it has come. A panel has room for its last days only. */
export function countedDays({
  from,
  to,
  today,
  hasAllDays,
}: Selection): [first: string | undefined, last: string] {
  const last = earlier(to ?? today, today);
  return [hasAllDays ? from : later(from ?? "", addDays(last, 1 - maxShownDays)), last];
}

export function dayCounts(db: Db, selection: Selection) {
  const [first = "0001-01-01", last] = countedDays(selection);
  return db
    .select({ period: tally.period, category: tally.categoryId, count: total })
    .from(tally)
    .where(and(inScope(selection), days(first, last)))
    .groupBy(tally.period, tally.categoryId);
}

/** Today's active members of the projects, by the month in which their accounts were made. */
export async function accountCounts(db: Db, { projects, to }: Selection) {
  const day = sql`(${account.createdAt} at time zone ${project.timeZone})::date`;
  const period = sql<string>`to_char(${day}, 'YYYY-MM-01')`;
  return db
    .select({ period, count: sql<number>`count(*)::int` })
    .from(account)
    .innerJoin(project, eq(project.id, account.projectId))
    .where(and(inArray(account.projectId, projects), eq(account.active, true), to ? lte(day, to) : undefined))
    .groupBy(period);
}
