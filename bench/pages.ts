import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { type BrowserContext, type CDPSession, chromium, type Page } from "@playwright/test";
import { findChromium } from "../scripts/chromium";
import { isMain, median, print, startService } from "./tools";

const rounds = 15;

/**
 * Notes in the page itself when a first element of its kind is painted: asking from outside would disturb.
 * As a text, since compiled functions need helpers that pages lack.
 */
const watch = `
  (function look() {
    const wanted = new URLSearchParams(location.hash.slice(1)).get("wait-for");
    if (wanted && document.querySelector(wanted)) window.painted = performance.now();
    else requestAnimationFrame(look);
  })();`;

/**
 * Milliseconds from the navigation until the element stands on the page. The driver's own ways of waiting load a
 * script into the page, which a slow processor takes a while to read: so the page is left alone, then asked.
 */
async function timeTo({ page, control }: Tab, url: string, selector: string): Promise<number> {
  await page.goto("about:blank");
  await page.goto(`${url}#wait-for=${encodeURIComponent(selector)}`, { waitUntil: "commit" });
  for (let waited = 0; waited < 20_000; waited += 400) {
    await new Promise((done) => setTimeout(done, 400));
    const { result } = await control.send("Runtime.evaluate", { expression: "window.painted" });
    if (result.value) return Number(result.value);
  }
  throw new Error(`${url} did not show ${selector}.`);
}

interface Tab {
  page: Page;
  control: CDPSession;
}
const tab = async (page: Page): Promise<Tab> => ({ page, control: await page.context().newCDPSession(page) });

async function signIn(context: BrowserContext, root: string, login: string): Promise<Page> {
  const page = await context.newPage();
  await page.goto(`${root}CVoxtrelApp/index`);
  await page.locator("#txtLoginName").fill(login);
  await page.keyboard.press("Enter");
  await page.locator("#password").fill("Concern-2026");
  await page.keyboard.press("Enter");
  await page.waitForURL("**/pages/*");
  return page;
}

/** An address below the base, and the element that is waited for. */
type Case = [name: string, address: string, selector: string, who?: "stranger"];

/** How long people wait for these pages, beside an empty one. */
export async function comparePages(
  login: string,
  viewport: { width: number; height: number },
  pages: Case[],
) {
  const empty = createServer((_request, response) => {
    response.setHeader("Content-Type", "text/html");
    response.end('<!doctype html><html lang="en"><title>Empty</title><input>');
  }).listen(0, "127.0.0.1");
  const service = await startService();
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const context = await browser.newContext({ viewport, bypassCSP: true });
    const inner = await tab(await signIn(context, service.url, login));
    await context.addInitScript({ content: watch });
    // The entry page empties its tab's store, so it gets a tab of its own.
    const outer = await tab(await context.newPage());
    const cases: [string, Tab, string, string][] = [
      ["an empty page", outer, `http://127.0.0.1:${(empty.address() as AddressInfo).port}/`, "input"],
      ...pages.map(([name, address, selector, who]): [string, Tab, string, string] => [
        name,
        who === "stranger" ? outer : inner,
        `${service.url}CVoxtrelApp/${address}`,
        selector,
      ]),
    ];
    const rows: string[][] = [];
    for (const rate of [1, 6]) {
      for (const { control } of [inner, outer])
        await control.send("Emulation.setCPUThrottlingRate", { rate });
      let base = 0;
      for (const [name, where, url, selector] of cases) {
        const times: number[] = [];
        for (let i = 0; i <= rounds; i++) times.push(await timeTo(where, url, selector));
        const time = median(times.slice(1));
        base ||= time;
        const processor = rate === 1 ? "plain" : `slowed ${rate} times`;
        rows.push([processor, name, `${time.toFixed(0)} ms`, (time / base).toFixed(1)]);
      }
    }
    const head = ["processor", "page", "median", "times the empty page"];
    print("From navigation to the first usable control, warm cache", head, rows);
  } finally {
    await browser.close();
    empty.close();
    await service.stop();
  }
}

export const benchPages = () =>
  comparePages("reporter", { width: 360, height: 740 }, [
    ["the entry page", "index", "#txtLoginName", "stranger"],
    ["the invite code", "pages/registerInviteCode", "#txtInviteCode", "stranger"],
    ["the forgotten password", "pages/forgot_password", "#txtUserName", "stranger"],
    ["the messages with their list", "pages/messages", "main li, main tr, main article"],
  ]);

if (isMain(import.meta.url)) await benchPages();
