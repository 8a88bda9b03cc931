/*
 * Measures the dashboard in two ways: the data request of each manager among 3,000 and 300,000
 * concerns, and the page itself, whose moments of readiness are given to comparePages as
 * selectors. The data requests all ask for the same period, computed once when the module loads.
 */
import { sentDay, todayIn } from "../service/core/days";
import { addMonths } from "../service/dashboards/calendar";
import { projectGroup } from "../service/tables/clients";
import { openInbox } from "./inbox";
import { people } from "./inbox-data";
import { comparePages } from "./pages";
import { compare, comparedCells, print } from "./tools";

const today = todayIn("Europe/London");
/**
 * Covers today and the eleven months before it. The group 900 is the one that benchDashboardData
 * adds to both databases.
 */
const lastYear = {
  projectGroupId: 900,
  parentId: 0,
  categoryType: "-1",
  text: "-1",
  parameter8: 1,
  fromDate: sentDay(addMonths(today, -11)),
  toDate: sentDay(today),
  parameter4: "-1",
  parameter5: "-1",
  parameter6: "-1",
  parameter7: "-1",
};

/** How much longer the data of the eight panels take among a hundred times as many concerns. */
export async function benchDashboardData() {
  const services = [await openInbox(3000), await openInbox(300_000)];
  for (const { db } of services)
    await db.insert(projectGroup).values({ id: 900, projectId: 900, name: "Bench", htmlName: "" });
  const rows: string[][] = [];
  for (const [who, loginName] of Object.entries(people)) {
    // Promise.all keeps the order of the services, so the smaller database stays first, as the
    // table's columns expect.
    const askers = await Promise.all(services.map(({ signIn }) => signIn(loginName)));
    const tasks = askers.map((ask) => () => ask("loadBqThrumwellGraphs", lastYear, "restChartWsUrl"));
    // Both sizes go into one compare call, which gives one row per manager.
    rows.push([who, ...comparedCells(await compare(tasks))]);
  }
  for (const { stop } of services) await stop();
  print(
    "The dashboard's data, whole requests",
    ["manager of", "3,000 concerns", "300,000 concerns", "times"],
    rows,
  );
}

/** In a window high enough for all panels: each is drawn only when it comes into view. */
export const benchDashboardPage = () =>
  comparePages("manager", { width: 1280, height: 2000 }, [
    ["the first panel", "pages/thrumwell", "#PCHRT1 svg text"],
    ["all eight", "pages/thrumwell", "main:has(#PCHRT1 svg text):has(#PCHRT7 td):has(#PCHRT8 svg text)"],
  ]);
