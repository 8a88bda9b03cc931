/*
 * Turns the stored daily click counts of tracked links into figures for charts, and lists a
 * project's links so that one can be chosen. Both handlers resolve the caller's place before they
 * read clicks or links. For the charts, clickFigures settles on a link, runs clicksBy once for
 * each grouping, and shapes the results with ranking or timeline into a Map keyed by chart name,
 * which chartData combines with the page's rows. The two timelines belong to a single link, so a
 * project without links gets only the rankings.
 */
import { and, desc, eq, type SQL, type SQLWrapper, sql } from "drizzle-orm";
import type { clickCharts, links } from "../../contract/notices";
import type { Db } from "../core/database";
import { notFound } from "../core/refusal";
import { chartData, type Figures, groupOf, pageRows } from "../dashboards/shared";
import { ShownValue } from "../files/spreadsheets";
import type { HandlersOf } from "../requests/endpoints";
import { linkClicks, trackedLink } from "../tables/notices";
import { placeOf } from "./input";

const series = [{ label: "Clicks" }];
const maxSlices = 8;
/**
 * Date counts months from 0 and callers count from 1, so 3 gives "Mar".
 */
const monthName = (month: number) => new Date(2000, month - 1).toLocaleString("en-US", { month: "short" });

/** The most clicked first. */
function clicksBy(db: Db, group: SQLWrapper, which: SQL | undefined) {
  // Postgres widens a sum of integers, and drivers commonly return the wider types as strings. The
  // cast keeps counts numeric, which the addition in ranking relies on.
  const count = sql<number>`sum(${linkClicks.count})::int`;
  return db
    .select({ label: sql<string>`${group}::text`, count })
    .from(linkClicks)
    .innerJoin(trackedLink, eq(trackedLink.key, linkClicks.key))
    .where(which)
    .groupBy(sql`1`)
    .orderBy(sql`2 desc, 1`);
}
type Counts = Awaited<ReturnType<typeof clicksBy>>;

/** Every period from 1 to `length`, also those without a click. */
const timeline = (
  heading: string,
  counts: Counts,
  length: number,
  name: (period: number) => string | ShownValue,
): Figures => ({
  heading,
  series,
  isTimeline: true,
  rows: Array.from({ length }, (_, i) => ({
    label: name(i + 1),
    values: [counts.find(({ label }) => Number(label) === i + 1)?.count ?? 0],
  })),
});

/**
 * Relies on the descending order of clicksBy: the first eight labels keep their own row and the
 * rest become one sum. Ten counts of 9, 8, 7, 6, 5, 4, 3, 2, 1 and 1 give eight rows and "All
 * others" with 2.
 */
function ranking(heading: string, counts: Counts): Figures {
  const rest = counts.slice(maxSlices).reduce((sum, { count }) => sum + count, 0);
  const shown = [...counts.slice(0, maxSlices), ...(rest > 0 ? [{ label: "All others", count: rest }] : [])];
  return { heading, series, rows: shown.map(({ label, count }) => ({ label, values: [count] })) };
}

type Filter = { month: number; year: number; text: string; url: string };

/**
 * The query is returned without being run, so a caller can await the whole list or first add a
 * limit, as clickFigures does.
 */
const linksOf = (db: Db, projectId: number) =>
  db
    .select({ stringKey: trackedLink.key, value: trackedLink.url })
    .from(trackedLink)
    .where(eq(trackedLink.projectId, projectId))
    // The page draws the first: a new link, which nobody has clicked yet, would leave its charts empty.
    .orderBy(
      sql`(select max(${linkClicks.day}) from ${linkClicks} where ${linkClicks.key} = ${trackedLink.key}) desc nulls last`,
      desc(trackedLink.lastSentAt),
      trackedLink.url,
    );

async function clickFigures(db: Db, projectId: number, { month, year, text, ...asked }: Filter) {
  // What the request calls `url` is compared with the link's key, the `stringKey` of the list, and
  // not with its address. If none was asked for, the first link of the list is used; a project
  // without links leaves this undefined.
  const url = asked.url || (await linksOf(db, projectId).limit(1))[0]?.stringKey;
  const ofProject = eq(trackedLink.projectId, projectId);
  const ofLink = and(ofProject, eq(trackedLink.key, url ?? ""));
  // A key from the request counts only if it belongs to this project; one of another project is
  // answered as not found.
  if (url && (await db.$count(trackedLink, ofLink)) === 0) throw notFound();
  // The end is excluded, so the length of a month need not be known: within(2, 1) for 2024 covers
  // 1 February up to, but not including, 1 March. within(1, 12) covers the whole year.
  const within = (firstMonth: number, months: number) => {
    const start = sql`make_date(${year}, ${firstMonth}, 1)`;
    return sql`${linkClicks.day} >= ${start} and ${linkClicks.day} < ${start} + make_interval(months => ${months})`;
  };
  const inMonth = and(ofLink, within(month, 1));
  const [heading, source] =
    text === "REFERRERS" ? ["Referrer", linkClicks.referrer] : ["Platform", linkClicks.platform];
  // Charts cut long labels at the end, and a project's links mostly share their host.
  const pathFirst = sql`regexp_replace(${trackedLink.url}, '^https?://([^/]*)(.*)$', '\\2 (\\1)')`;
  const figures = new Map([
    ["clicksBySource", ranking(heading, await clicksBy(db, source, inMonth))],
    ["clicksByLink", ranking("Link", await clicksBy(db, pathFirst, and(ofProject, within(month, 1))))],
  ]);
  if (!url) return figures;
  const days = await clicksBy(db, sql`extract(day from ${linkClicks.day})`, inMonth);
  const months = await clicksBy(db, sql`extract(month from ${linkClicks.day})`, and(ofLink, within(1, 12)));
  // Day 0 of a month is the last day of the month before. As `month` counts from 1 and Date from
  // 0, month 2 of 2024 gives 29.
  const dayCount = new Date(year, month, 0).getDate();
  return figures
    .set(
      "clicksByDay",
      timeline("Day", days, dayCount, (day) => `${monthName(month)} ${day}`),
    )
    .set(
      "clicksByMonth",
      timeline("Month", months, 12, (month) => new ShownValue(monthName(month), month, "0")),
    );
}

export const linkHandlers: HandlersOf<typeof links> = {
  getURLListData: async ({ db, caller, body }) => ({
    urlList: await linksOf(db, (await placeOf(db, caller, body)).projectId),
  }),
};

export const chartHandlers: HandlersOf<typeof clickCharts> = {
  loadReachoutGraphs: async ({ db, caller, body }) => {
    const { clientId, projectId } = await placeOf(db, caller, body);
    const rows = await pageRows(db, await groupOf(db, clientId, projectId, body.projectGroupId), "ReachOut");
    return {
      graphWiseData: chartData(rows, await clickFigures(db, projectId, body)),
      pageTitleConfiguration: rows,
    };
  },
};
