/*
 * Fills the demo with 600 invented concerns from three projects, each already closed or marked as
 * junk, and backdates accounts to match. Each site yields its number of inventions; these are
 * sorted by time and inserted as concerns, and the returned ids then go into the moves and
 * responses. All choices come from one seeded generator, so an added or reordered draw shifts the
 * choices after it. The dates count back from the moment of the run.
 */
import { and, eq, inArray, sql } from "drizzle-orm";
import type { Db } from "../../core/database";
import { type Random, seededRandom } from "../../core/seeded-random";
import { concern, concernMove, concernResponse } from "../../tables/concerns";
import { category, incidentLocation, reportAction } from "../../tables/lookup-lists";
import { account } from "../../tables/people";
import { junk, topics } from "./topics";

const day = 24 * 3600_000;
const sites = [
  { clientId: 11, projectId: 21, reporters: [123, 125], managerId: 103, count: 370 },
  { clientId: 11, projectId: 22, reporters: [121, 122, 124], managerId: 103, count: 190 },
  { clientId: 12, projectId: 23, reporters: [131], managerId: 111, count: 40 },
];
/** How much is reported, by months before today: more as the service becomes known, and less in the holidays. */
const monthWeights = [13, 11, 12, 8, 6, 10, 13, 9, 10, 7, 8, 6, 7, 8, 6, 4, 3, 6, 7, 5, 4, 4, 3, 2];

/**
 * Repeats each item as often as its weight says and picks from that list, so weights must be whole
 * numbers, and a weight of 0 leaves the item out.
 */
const weighted = <T>(random: Random, items: readonly T[], weightOf: (item: T) => number) =>
  random.pick(items.flatMap((item) => Array<T>(weightOf(item)).fill(item)));

function invent(random: Random, site: (typeof sites)[number]) {
  const [monthsAgo] = weighted(random, [...monthWeights.entries()], ([, weight]) => weight);
  // With monthsAgo 3 and a draw of 0.5 this gives floor(2 + 105) = 107 days. The minimum of two
  // days keeps createdAt earlier than the cap on settledAt below, which is one day ago, even after
  // the time of day is replaced.
  const createdAt = new Date(Date.now() - Math.floor(2 + (monthsAgo + random.next()) * 30) * day);
  createdAt.setUTCHours(random.int(7, 17), random.int(0, 59));
  // The plant has more to say about safety.
  const topic = weighted(random, topics, ({ weight }) => weight[site.projectId === 22 ? 1 : 0]);
  const [location, text] = random.pick(topic.texts);
  const isJunk = random.next() < 0.06;
  const settledAt = new Date(Math.min(createdAt.getTime() + random.int(3, 200) * 3600_000, Date.now() - day));
  return { ...site, topic, location, createdAt, settledAt, isJunk, text: isJunk ? random.pick(junk) : text };
}

/** Two years of concerns that were dealt with, so that the charts have something to show. */
export async function addSettledConcerns(db: Db) {
  const random = seededRandom(1213);
  // Reads the table once and returns a lookup by client and name. A name without a row gives 0
  // instead of an error, so the names in topics must match the tables exactly.
  const idsIn = async (table: typeof category | typeof incidentLocation | typeof reportAction) => {
    const rows = await db.select().from(table);
    return (clientId: number, name: string) =>
      rows.find((row) => row.clientId === clientId && row.name === name)?.id ?? 0;
  };
  const [categoryId, locationId] = [await idsIn(category), await idsIn(incidentLocation)];
  const actionId = await idsIn(reportAction);
  const invented = sites
    .flatMap((site) => Array.from({ length: site.count }, () => invent(random, site)))
    .sort((a, b) => a.createdAt.getTime() - b.createdAt.getTime());
  const ids = await db
    .insert(concern)
    .values(
      invented.map(
        ({ clientId, projectId, reporters, topic, location, text, isJunk, createdAt, settledAt }) => ({
          clientId,
          projectId,
          reporterId: random.pick(reporters),
          anonymous: random.next() < 0.6,
          categoryId: categoryId(clientId, topic.category),
          locationId: locationId(clientId, location),
          text,
          languageId: 1,
          status: isJunk ? ("Junk" as const) : ("Closed" as const),
          readByResponder: true,
          statusChangedAt: settledAt,
          createdAt,
          lastEntryAt: isJunk ? createdAt : settledAt,
          reporterActedAt: createdAt,
        }),
      ),
    )
    .returning({ concernId: concern.id });
  // Pairs each invention with its id by position, so the order of invented must stay as it was
  // inserted.
  const settled = invented.map(({ clientId, managerId, topic, isJunk, settledAt }, i) => ({
    concernId: ids[i]?.concernId ?? 0,
    byId: managerId,
    actionId: actionId(clientId, "closeConversation2"),
    from: "New" as const,
    to: isJunk ? ("Junk" as const) : ("Closed" as const),
    reason: isJunk ? "fwdHeadmaster" : "closeConversation2",
    comment: isJunk ? "This is junk message." : topic.outcome,
    closedConcern: true,
    at: settledAt,
    createdAt: settledAt,
  }));
  await db.insert(concernMove).values(settled);
  // Junk gets a move but no response.
  await db.insert(concernResponse).values(settled.filter(({ to }) => to === "Closed"));
  await backdateAccounts(db);
}

/** Those who wrote and answered all this were there before it; the others came in the course of the last year. */
async function backdateAccounts(db: Db) {
  const veterans = sql.raw(sites.flatMap(({ reporters, managerId }) => [...reporters, managerId]).join());
  const projects = sites.map(({ projectId }) => projectId);
  // Veterans get 750 days, more than the two years that invent goes back. Account 126 gets 50 +
  // 8442 % 270 = 122 days, and the others fall between 50 and 319.
  const days = sql`case when ${account.id} in (${veterans}) then 750 else 50 + ${account.id} * 67 % 270 end`;
  await db
    .update(account)
    .set({ createdAt: sql`now() - ${days} * interval '1 day'` })
    .where(and(inArray(account.projectId, projects), eq(account.active, true)));
}
