/*
 * Takes one report through WebKit, from the reporter to the manager and back, and prints the
 * manager's dashboard on the way. The `driver` fixture starts a WebDriver server and a browser for
 * the test and ends them afterwards. Selenium does not wait as Playwright does, so the small
 * helpers repeat each step until it succeeds.
 */
import { execFileSync, spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { resolve } from "node:path";
import { expect } from "@playwright/test";
import dayjs from "dayjs";
import { Builder, By, Key, type WebDriver } from "selenium-webdriver";
import { freePort } from "../scripts/running-service";
import { password } from "./people";
import { test as base } from "./service";

/** Playwright cannot drive Debian's WebKit. It has a driver of its own. */
const test = base.extend<{ driver: WebDriver }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures from this pattern.
  driver: async ({}, use) => {
    const port = await freePort();
    // Detached, the server leads a process group of its own. The negative number in `process.kill`
    // then ends the whole group, including child processes that stayed in it, even when the test
    // has failed.
    const server = spawn(String(process.env.WEBKIT), [`--port=${port}`], { detached: true });
    try {
      const url = `http://127.0.0.1:${port}`;
      // The server needs a moment to start, and a session asked for earlier would be refused.
      await expect(() => fetch(`${url}/status`)).toPass();
      const options = { binary: "/usr/bin/python3", args: [resolve("journeys/webkit/browser.py")] };
      const wanted = { browserName: "browser.py", "webkitgtk:browserOptions": options };
      await use(await new Builder().usingServer(url).withCapabilities(wanted).build());
    } finally {
      process.kill(-Number(server.pid));
    }
  },
});

test("a report with a picture is sent, answered and read, and the dashboard is printed with its last month", async ({
  driver,
  baseURL,
}, info) => {
  const open = (page: string) => driver.get(`${baseURL}/CVoxtrelApp/${page}`);
  // A path that starts with "//" is read as XPath, which can search by text; anything else is a
  // CSS selector.
  const find = (path: string) => driver.findElement(path.startsWith("//") ? By.xpath(path) : By.css(path));
  // The page may still be loading, or drawing this part anew.
  const click = (path: string) => expect(() => find(path).click()).toPass();
  const type = (path: string, keys: string) => expect(() => find(path).sendKeys(keys)).toPass();
  const shows = (words: string) =>
    expect(async () => expect(await find("main").getText()).toContain(words)).toPass();
  async function signIn(name: string) {
    await open("index?name");
    await type("#txtLoginName", name);
    await click("[data-button-name=indexPageloginButton]");
    await type("#password", password);
    await click("button[type=submit]");
    // The sign-in is complete only on a page beyond the landing page, so `pages/landing` does not
    // match.
    await expect.poll(() => driver.getCurrentUrl()).toMatch(/pages\/(?!landing)/);
  }

  const words = "The saw has lost its guard.";
  await signIn("reporter");
  await click("//select[@id='selCategory']/option[.='Health and safety']");
  await click("//select[@id='selIncidentLocationId']/option[.='Workshop']");
  await type("#commentText", words);
  await type("#fileInput", resolve("docs/dashboard.png"));
  await click("#saveDetails");
  await click("//dialog//button[.='OK']");

  await signIn("manager");
  await open("pages/inbox");
  await click(`//li[contains(., '${words}')]//*[contains(@class, 'inbox-open')]`);
  await expect(async () => {
    // The width is 0 until the picture has really been loaded, so a broken one fails here.
    expect(await find(".attachment-picture img").getProperty("naturalWidth")).toBeGreaterThan(0);
  }).toPass();
  await click("//button[.='Add Responses']");
  await click("//option[.='Resolved']");
  await type(".response-form textarea", "It is back.");
  await click(".response-form button[type=submit]");
  await shows("→ Closed");

  await open("pages/thrumwell");
  // Seven months, from six months ago to the current one: in March 2024 they run from Sep 2023 to
  // Mar 2024, and the first date is 09/01/2023.
  const months = [6, 5, 4, 3, 2, 1, 0].map((ago) => dayjs().subtract(ago, "months"));
  const first = String(months[0]?.format("MM/01/YYYY"));
  // A busy browser may forget what was selected.
  await expect(async () => {
    await find("#txtFromDate").sendKeys(Key.chord(Key.CONTROL, "a"));
    await find("#txtFromDate").sendKeys(first);
    expect(await find("#txtFromDate").getProperty("value")).toBe(first);
  }).toPass();
  await click("//button[.='Go']");
  const labels = months.map((month) => month.format("MMM YYYY"));
  await expect(async () => {
    const drawn = await find("[data-chart] svg").getProperty("textContent");
    // Picks the month labels out of the drawing's joined text; they must be these seven, in order.
    expect(String(drawn).match(/[A-Z][a-z]+ \d{4}/g)).toEqual(labels);
  }).toPass();
  const file = info.outputPath("dashboard.pdf");
  await driver.executeScript("webkit.messageHandlers.print.postMessage(arguments[0])", file);
  await expect.poll(() => existsSync(file)).toBe(true);
  // The last label is the current month, which would be missing if the print cut off the chart's
  // right end.
  expect(execFileSync("pdftotext", [file, "-"], { encoding: "utf8" })).toContain(labels.at(-1));

  await signIn("reporter");
  await open("pages/messages");
  await click("//*[contains(@class, 'inbox-row')][contains(., 'It is back.')]");
  await shows(words);
});
