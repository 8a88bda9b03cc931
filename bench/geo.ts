/*
 * Measures the maps in three parts: reading rows from the database, the time to the first view in
 * a browser, and the grouping of points at several zoom levels. The parts run one after another,
 * so that none slows another, and each prints its own table. Rows and grouping draw their points
 * from the same tools, near generated towns.
 */
import { chromium } from "@playwright/test";
import Feature from "ol/Feature.js";
import Point from "ol/geom/Point.js";
import type Projection from "ol/proj/Projection.js";
import { fromLonLat, get } from "ol/proj.js";
import Cluster from "ol/source/Cluster.js";
import VectorSource from "ol/source/Vector.js";
import { type ClusterPoint, group } from "../client/ZuvErivozApplication/js/layers/grouping";
import { groupPlainly } from "../client/ZuvErivozApplication/js/layers/plain-grouping";
import { signIn } from "../journeys/people";
import { findChromium } from "../scripts/chromium";
import { startService } from "../scripts/running-service";
import { loadReferenceData } from "../service/app";
import { readConfig } from "../service/core/config";
import { openDatabase } from "../service/core/database";
import { times } from "../service/core/seeded-random";
import { readAreas, readPlaces } from "../service/geo/baked";
import { addMapDemo } from "../service/geo/demo";
import { client } from "../service/geo/demo/organisation";
import { demoTools, point, row, type Tools, unitedStates } from "../service/geo/demo/tools";
import { pointLayers } from "../service/geo/layers";
import { insertRows, readRows } from "../service/geo/queries";
import type { Caller } from "../service/requests/caller";
import { median, print } from "./tools";

/**
 * Gives the median over the rounds in milliseconds; with the default of one round that is the
 * single time. Awaiting the result lets the same function time plain and asynchronous work.
 */
async function time(work: () => unknown, rounds = 1): Promise<number> {
  const all: number[] = [];
  for (let i = 0; i < rounds; i++) {
    const start = performance.now();
    await work();
    all.push(performance.now() - start);
  }
  return median(all);
}

function positions(tools: Tools, count: number) {
  const towns = tools.towns(3000, unitedStates);
  return times(count, () => tools.near(tools.pickEarly(towns)));
}

async function benchGrouping(tools: Tools) {
  // The points are projected once, outside the timing, so the rounds below measure grouping alone.
  const many = positions(tools, 500_000).map((at): ClusterPoint => {
    const [x = 0, y = 0] = fromLonLat(at);
    return { x, y, attributes: {}, clusterId: 0 };
  });
  // All three rules get these same points; the 500,000 serve just the last column.
  const points = many.slice(0, 100_000);
  const source = new VectorSource({ features: points.map(({ x, y }) => new Feature(new Point([x, y]))) });
  const rows = [];
  for (const level of [4, 8, 12]) {
    // Halves with each level: about 9,784 at level 4, 611 at level 8 and 38 at level 12.
    const resolution = 156543.034 / 2 ** level;
    const inCells = await time(() => group(points, resolution, 50), 7);
    // The plain rule runs five times at level 4 but once at levels 8 and 12, where its figure is a
    // single time. The library's Cluster is made anew in each round, because an existing one does
    // not group again at an unchanged resolution.
    const others = [
      await time(() => groupPlainly(points, resolution, 50), level > 4 ? 1 : 5),
      await time(
        () =>
          new Cluster({ source, distance: 50 }).loadFeatures(
            [0, 0, 1, 1],
            resolution,
            get("EPSG:3857") as Projection,
          ),
        3,
      ),
      await time(() => group(many, resolution, 50), 5),
    ];
    rows.push([
      level,
      inCells.toFixed(0),
      ...others.map((other) => `${other.toFixed(0)} (${(other / inCells).toFixed(1)} times)`),
    ]);
  }
  print(
    "Grouping 100,000 points, in ms",
    ["level", "in cells", "plain rule", "the library's", "in cells, 500,000"],
    rows,
  );
}

async function benchRows(tools: Tools) {
  const { db, close } = await openDatabase({});
  await loadReferenceData(db, readConfig({}));
  const demo = await time(() => db.transaction((tx) => addMapDemo(tx, { passwordHash: "" })));
  const { meters } = pointLayers;
  // The 100,000 points are added after the demo has been timed and before the reading starts, so
  // neither figure includes them being written.
  await insertRows(
    db,
    positions(tools, 100_000).map((at, i) => row(meters.name, 139, { irn: String(i) }, point(at))),
  );
  // A timer that should fire every millisecond shows how long the event loop was held up: if
  // reading keeps the thread busy for 40 ms in one go, the gap between two ticks grows to about
  // 40. Even an idle process shows a gap of a millisecond or more.
  let [last, longestWait] = [performance.now(), 0];
  const ticks = setInterval(() => {
    longestWait = Math.max(longestWait, performance.now() - last);
    last = performance.now();
  }, 1);
  // The cast hides that the caller has just these three fields. If readRows comes to need another
  // one, the compiler will not point here.
  const reading = await time(() =>
    readRows(db, { clientId: client.id, userTypeCode: "HM", isAdmin: true } as Caller, meters),
  );
  clearInterval(ticks);
  await close();
  const rows = [
    ["adding the maps' demo", demo],
    ["reading 100,000 points", reading],
    ["longest wait of others meanwhile", longestWait],
  ] as const;
  print(
    "Map rows, in ms",
    ["", "time"],
    rows.map(([name, value]) => [name, value.toFixed(0)]),
  );
}

/** Each gives the moment at which its page shows what people came for, or nothing before. */
const pages = {
  "pages/inbox": `document.querySelector("main li, main tbody tr") && performance.now()`,
  "ZuvErivozApplication/geoHtml/Brelton": `performance.getEntriesByName("map drawn")[0]?.startTime`,
};

async function benchFirstView() {
  const service = await startService();
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    // With bypassCSP a page's content security policy cannot block the expressions that are
    // evaluated in it as strings.
    const page = await browser.newPage({
      baseURL: service.url,
      viewport: { width: 1280, height: 500 },
      bypassCSP: true,
    });
    await signIn(page, "maps");
    const rows = [];
    for (const [address, shownAt] of Object.entries(pages)) {
      const all: number[] = [];
      // Session storage belongs to the tab and the origin, so the project set here lasts through
      // the eight navigations below. It can be set because signing in has already brought the tab
      // to the service.
      await page.evaluate(`sessionStorage.sessionProjectId = ${address.includes("inbox") ? 138 : 107}`);
      for (let i = 0; i < 8; i++) {
        // Returns as soon as the navigation is committed; waitForFunction then polls until the
        // expression gives a value. That value comes from the page's own clock, which starts with
        // the navigation, so the time that the answer takes to get back here does not count.
        await page.goto(`/CVoxtrelApp/${address}`, { waitUntil: "commit" });
        all.push(Number(await (await page.waitForFunction(shownAt)).jsonValue()));
      }
      // The first of the eight visits fills the cache and is left out.
      rows.push([address, median(all.slice(1)).toFixed(0)]);
    }
    print("From navigation to the first view, warm cache, in ms", ["page", "median"], rows);
  } finally {
    await browser.close();
    await service.stop();
  }
}

export async function benchGeo() {
  const tools = demoTools(await readPlaces(), await readAreas());
  await benchRows(tools);
  await benchFirstView();
  await benchGrouping(tools);
}
