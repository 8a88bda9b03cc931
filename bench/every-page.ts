import { findPages } from "../build/pages";
import { loginFor } from "../journeys/arrivals";
import { firstData, slowDown, slowedBy, timeTo, withBrowser } from "./stopwatch";
import { median, print } from "./tools";

// The browser stores compiled scripts from their second run on.
const warmUps = 2;
const rounds = 3;

/** The inner pages by who opens them. BENCH_PAGES, a regular expression, narrows them. */
function pagesByLogin() {
  const wanted = new RegExp(process.env.BENCH_PAGES ?? "");
  const pages = new Map<string, string[]>();
  for (const address of findPages().keys()) {
    const login = loginFor(address);
    if (login && wanted.test(address)) pages.set(login, [...(pages.get(login) ?? []), address]);
  }
  return pages;
}

/** Every inner page to its first data on the slowed processor, the slowest first. */
export const benchEveryPage = () =>
  withBrowser({ width: 1280, height: 800 }, async ({ openTab, timeEmptyPage }) => {
    const results: [address: string, time: number][] = [];
    const emptyTimes: number[] = [];
    for (const [login, addresses] of pagesByLogin()) {
      const tab = await openTab(login);
      await slowDown(tab, slowedBy);
      for (const address of addresses) {
        const times: number[] = [];
        for (let i = 0; i < warmUps + rounds; i++) times.push(await timeTo(tab, address, firstData));
        results.push([address, median(times.slice(warmUps))]);
        emptyTimes.push(await timeEmptyPage(tab));
      }
      await tab.close();
    }
    const empty = median(emptyTimes);
    results.push(["an empty page", empty]);
    print(
      `From navigation to the first data, warm cache, processor slowed ${slowedBy} times`,
      ["page", "median", "times the empty page"],
      results
        .sort(([, a], [, b]) => b - a)
        .map(([address, time]) => [address, `${time.toFixed(0)} ms`, (time / empty).toFixed(1)]),
    );
  });
