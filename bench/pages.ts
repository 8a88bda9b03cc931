import { addLatency, slowDown, slowedBy, timeTo, withBrowser } from "./stopwatch";
import { isMain, median, print } from "./tools";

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

/** Shows requests that wait for one another: each costs the latency once more. */
const benchSlowLine = () =>
  withBrowser({ width: 1280, height: 800 }, async ({ openTab }) => {
    const tab = await openTab("manager");
    await addLatency(tab, latency);
    const times: number[] = [];
    for (let round = 0; round <= rounds; round++)
      times.push(await timeTo(tab, "pages/thrumwell", "#PCHRT1 svg"));
    print(
      `On a line of ${latency} ms, warm cache`,
      ["page", "median", "aim"],
      [["the dashboard's first panel", `${median(times.slice(1)).toFixed(0)} ms`, "1000 ms"]],
    );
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

if (isMain(import.meta.url)) await benchPages();
