import { addLatency, slowDown, slowedBy, timeTap, timeTo, withBrowser } from "./stopwatch";
import { median, print } from "./tools";

const rounds = 15;

/** An address below the base, and the element that is waited for. */
type Case = [name: string, address: string, selector: string, who?: "stranger"];

/** How long people wait for these pages, beside an empty one. */
export const comparePages = (login: string, viewport: { width: number; height: number }, pages: Case[]) =>
  withBrowser(viewport, async ({ openTab, timeEmptyPage }) => {
    // The entry page empties its tab's store, so it gets a tab of its own.
    const [inner, outer] = [await openTab(login), await openTab()];
    const cases = [
      { name: "an empty page", time: () => timeEmptyPage(outer) },
      ...pages.map(([name, address, selector, who]) => ({
        name,
        time: () => timeTo(who === "stranger" ? outer : inner, address, selector),
      })),
    ];
    const rows: string[][] = [];
    for (const rate of [1, slowedBy]) {
      for (const tab of [inner, outer]) await slowDown(tab, rate);
      const times = cases.map((): number[] => []);
      // In turns, so that whatever else the machine does slows all.
      for (let round = 0; round <= rounds; round++)
        for (const [i, { time }] of cases.entries()) times[i]?.push(await time());
      const medians = times.map((all) => median(all.slice(1)));
      const processor = rate === 1 ? "plain" : `slowed ${rate} times`;
      for (const [i, time] of medians.entries())
        rows.push([
          processor,
          cases[i]?.name ?? "",
          `${time.toFixed(0)} ms`,
          (time / (medians[0] ?? 1)).toFixed(1),
        ]);
    }
    const head = ["processor", "page", "median", "times the empty page"];
    print("From navigation to the first usable control, warm cache", head, rows);
  });

const latency = 150;
const aim = 500;

/** What people open all day from the side menu, and what they come for. */
const dailyPages: [name: string, selector: string][] = [
  ["voxtrel", "#page textarea"],
  ["messages", "main li"],
  ["inbox", "main li"],
  ["thrumwell", "#PCHRT1 svg"],
];

/** Shows requests that wait for one another: each costs the latency once more. */
const benchSlowLine = () =>
  withBrowser({ width: 1280, height: 800 }, async ({ openTab }) => {
    const tab = await openTab("manager");
    await addLatency(tab, latency);
    const times = dailyPages.map((): { fromTap: number; fromStart: number }[] => []);
    for (let round = 0; round <= rounds; round++)
      for (const [i, [name, selector]] of dailyPages.entries()) {
        times[i]?.push(await timeTap(tab, name, selector));
        await tab.waitForLoadState("networkidle");
      }
    const rows = dailyPages.map(([name], i) => {
      const all = times[i]?.slice(1) ?? [];
      const middle = (part: "fromTap" | "fromStart") =>
        `${median(all.map((time) => time[part])).toFixed(0)} ms`;
      return [name, middle("fromStart"), `${aim} ms`, middle("fromTap")];
    });
    const head = ["page", "median", "aim", "with the visit that is logged first"];
    print(`From the side menu on a line of ${latency} ms, warm cache`, head, rows);
  });

export async function benchPages() {
  await comparePages("reporter", { width: 360, height: 740 }, [
    ["the entry page", "index", "#txtLoginName", "stranger"],
    ["the invite code", "pages/registerInviteCode", "#txtInviteCode", "stranger"],
    ["the forgotten password", "pages/forgot_password", "#txtUserName", "stranger"],
    ["the messages with their list", "pages/messages", "main li, main tr, main article"],
  ]);
  await benchSlowLine();
}
