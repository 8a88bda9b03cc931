/*
 * Times searches in the worklist, by word and by date, and the reading of a map layer, at each
 * number of concerns it is given. A new service is opened for each size; it answers the searches
 * first, and only then are some concerns changed to stand on the map. Each size adds one column to
 * the printed table.
 */
import { sql } from "drizzle-orm";
import { layerPath } from "../contract/map-services";
import type { Db } from "../service/core/database";
import { servedLayers } from "../service/geo/layers";
import { readRows } from "../service/geo/queries";
import type { Caller } from "../service/requests/caller";
import { concern } from "../service/tables/concerns";
import { openInbox, page } from "./inbox";
import { clientId, people } from "./inbox-data";
import { median, print } from "./tools";

const rounds = 9;
/**
 * Month, day and year in the American order, in the time zone of this process.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toLocaleDateString("en-US");

const word = (simpleSearchTerm: string) => ({ simpleSearchTerm, voxtrelStatus: "Closed", ...page(1) });
/**
 * `from` is the larger number, as it lies further back: 740 and 730 span ten days.
 */
const days = (from: number, to: number) => ({
  voxtrelStatus: "Closed",
  fromDate: daysAgo(from),
  toDate: daysAgo(to),
  ...page(1),
});
const searches: [name: string, asked: object][] = [
  ["a rare word", word("zeppelin")],
  ["a common word", word("forklift")],
  ["a word that nobody wrote", word("accordion")],
  ["a word of two signs", word("残業")],
  ["two letters", word("qz")],
  ["a single sign", word("%")],
  ["ten days, two years ago", days(740, 730)],
  ["the last week", days(7, 0)],
];

/** How long the map of a company takes, where 2,000 of its concerns stand on one. */
async function mapTime(db: Db) {
  // Places the first 2,000 concerns of one project, by id, on the same spot.
  await db.execute(sql`
    update ${concern} set latitude = '59.9', longitude = '10.7', anonymous = false
    where id in (select id from ${concern} where project_id = 900 order by id limit 2000)`);
  const layer = servedLayers.get(layerPath("concerns"));
  if (!layer) throw new Error("The map has no concerns.");
  const caller = { userId: 19_001, clientId, userTypeCode: "HM" } as Caller;
  const waits: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    // Reads the rows directly, without a request, so unlike the searches this time holds no HTTP.
    const rows = await readRows(db, caller, layer);
    // An empty layer would be read quickly and pass for a good result.
    if (rows.length === 0) throw new Error("The map is empty.");
    waits.push(performance.now() - start);
  }
  return median(waits);
}

/** The searches of a manager of everything, at each of these numbers of concerns. */
export async function benchSearches(sizes: number[]) {
  // Each row starts with its name and gains a cell per size, which keeps it in line with the head
  // below.
  const times: string[][] = searches.map(([name]) => [name]);
  const ofMap = ["the map of one company"];
  for (const size of sizes) {
    const { db, signIn, stop } = await openInbox(size);
    const ask = await signIn(people["all 40"]);
    for (const [i, [, asked]] of searches.entries()) {
      const waits: number[] = [];
      // `ask` gives the milliseconds of the request; the nine run one at a time.
      for (let round = 0; round < rounds; round++) waits.push(await ask("getWorklistSearch", asked));
      times[i]?.push(`${median(waits).toFixed(0)} ms`);
    }
    ofMap.push(`${(await mapTime(db)).toFixed(0)} ms`);
    await stop();
  }
  const head = ["search for", ...sizes.map((size) => `${size.toLocaleString("en-US")} concerns`)];
  print("Searches (aim: 300 ms for what is daily, 3 s for the others)", head, [...times, ofMap]);
}
