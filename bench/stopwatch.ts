import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type BrowserContext, chromium, type Page, type ViewportSize } from "@playwright/test";
import { base } from "../build/pages";
import { signIn } from "../journeys/people";
import { findChromium } from "../scripts/chromium";
import { startService } from "../scripts/running-service";

/** In place of a selector: the first row of a list, or else the moment at which nothing is loading any more. */
export const firstData = "first data";

/**
 * Notes in the page itself when an element is about to be painted, and says so on the console: the driver's own ways
 * of waiting load a script into the page, which would disturb. As a text, since compiled functions need helpers that
 * pages lack.
 */
const watch = `(() => {
  if (window !== top || location.href === "about:blank") return;
  const wanted = new URLSearchParams(location.hash.slice(1)).get("wait-for") ?? sessionStorage.getItem("wait-for");
  if (!wanted) return;
  let open = 0, settledAt, quietFrames = 0;
  const send = fetch;
  window.fetch = (url, options) => {
    const answer = send(url, options);
    if (String(url).includes("takePushMessages")) return answer;
    open++;
    settledAt = undefined;
    return answer.finally(() => open--);
  };
  const has = (selector) => document.querySelector(selector);
  (function look() {
    const now = performance.now();
    if (has(wanted === "${firstData}" ? "main [data-row]" : wanted)) return console.debug("shown at", now);
    if (wanted === "${firstData}") {
      const isLoading = open > 0 || !has("#root > :not(style)") || has("[aria-busy=true], #divOverLay:not([hidden])");
      settledAt = isLoading ? undefined : (settledAt ?? now);
      quietFrames = settledAt === now || isLoading ? 0 : quietFrames + 1;
      // One answer may lead to another request.
      if (quietFrames > 15) return console.debug("shown at", settledAt);
    }
    requestAnimationFrame(look);
  })();
})()`;

/** Milliseconds from the navigation until the element stands on the page. */
export async function timeTo(page: Page, address: string, selector: string): Promise<number> {
  await page.goto("about:blank");
  const [said] = await Promise.all([
    page.waitForEvent("console", (message) => message.text().startsWith("shown at")),
    page.goto(`${address}#wait-for=${encodeURIComponent(selector)}`, { waitUntil: "commit" }),
  ]).catch((cause) => {
    throw new Error(`${address} did not show ${selector}.`, { cause });
  });
  return Number(said.text().split(" ").at(-1));
}

/**
 * Follows an entry of the side menu, as people do. Gives the milliseconds from the tap, and from the start of the new
 * page: the visit is logged between the two.
 */
export async function timeTap(page: Page, name: string, selector: string) {
  await page.evaluate((wanted) => {
    sessionStorage.setItem("wait-for", wanted);
    addEventListener(
      "click",
      () => sessionStorage.setItem("tapped-at", String(performance.timeOrigin + performance.now())),
      true,
    );
  }, selector);
  const [said] = await Promise.all([
    page.waitForEvent("console", (message) => message.text().startsWith("shown at")),
    // A finger rests on an entry for about this long.
    page.locator(`#myid a[href="${name}"]`).click({ delay: 80 }),
  ]);
  const fromStart = Number(said.text().split(" ").at(-1));
  const startedAfter = await page.evaluate(() => {
    sessionStorage.removeItem("wait-for");
    return performance.timeOrigin - Number(sessionStorage.getItem("tapped-at"));
  });
  return { fromTap: startedAfter + fromStart, fromStart };
}

export const slowedBy = 6;

export async function slowDown(page: Page, rate: number) {
  const control = await page.context().newCDPSession(page);
  await control.send("Emulation.setCPUThrottlingRate", { rate });
}

/** Each request takes so many milliseconds longer. */
export async function addLatency(page: Page, latency: number) {
  const network = await page.context().newCDPSession(page);
  await network.send("Network.enable");
  await network.send("Network.emulateNetworkConditions", {
    offline: false,
    latency,
    downloadThroughput: -1,
    uploadThroughput: -1,
  });
}

interface Bench {
  /** A tab in a browser session of its own, signed in if a login is given. Addresses are relative to the pages' base. */
  openTab(login?: string): Promise<Page>;
  /** The yardstick: the time to a page that holds one field and nothing else. */
  timeEmptyPage(page: Page): Promise<number>;
}

/** Starts a browser and the service, on a new demo or in the given folder, and ends both after the work. */
export async function withBrowser<T>(
  viewport: ViewportSize,
  work: (bench: Bench) => Promise<T>,
  dataDir?: string,
) {
  const empty = createServer((_request, response) => {
    response.setHeader("Content-Type", "text/html");
    response.end('<!doctype html><html lang="en"><title>Empty</title><input>');
  }).listen(0, "127.0.0.1");
  const service = await startService(dataDir, { UNLIMITED_ADDRESSES: "127.0.0.1" });
  const profiles = mkdtempSync(join(tmpdir(), "bench-profiles-"));
  const browsers: BrowserContext[] = [];
  async function openTab(login?: string) {
    // A profile on disk, as people have: a private window stores no compiled scripts.
    const browser = await chromium.launchPersistentContext(join(profiles, String(browsers.length)), {
      executablePath: findChromium(),
      viewport,
      baseURL: new URL(base, service.url).href,
      bypassCSP: true,
    });
    browsers.push(browser);
    const page = browser.pages()[0] ?? (await browser.newPage());
    if (login) {
      await signIn(page, login);
      await page.waitForLoadState("networkidle");
    }
    await page.addInitScript({ content: watch });
    return page;
  }
  const emptyPage = `http://127.0.0.1:${(empty.address() as AddressInfo).port}/`;
  try {
    return await work({ openTab, timeEmptyPage: (page) => timeTo(page, emptyPage, "input") });
  } finally {
    for (const browser of browsers) await browser.close();
    rmSync(profiles, { recursive: true, force: true });
    empty.close();
    await service.stop();
  }
}
