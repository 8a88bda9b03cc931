/*
 * Leaves pages, comes back through the browser's history, and expects both what was typed there
 * and what has changed elsewhere since. A locator that starts from left finds its element just in
 * a document that the browser has kept, so it fails when Back has loaded the page anew. The last
 * tests are about loading that fails: service requests that are cut off, and a script that does
 * not arrive.
 */
import type { Page } from "@playwright/test";
import { fillReport } from "./cases";
import { openCharts } from "./dashboards";
import { expect, openAs, openUserMenu, signIn, test } from "./people";
import { dismiss, goBack, open, press } from "./screen";

/** Follows a link, and marks the page that is left: what the browser loads anew has no mark. */
async function follow(page: Page, name: string) {
  await page.evaluate((to) => {
    document.body.dataset.isLeft = "";
    // The timer lets evaluate return before the page goes away; otherwise the call could fail with
    // its context destroyed. The name is relative and replaces the last part of the address, so
    // "messages" leads from pages/voxtrel to pages/messages.
    setTimeout(() => location.assign(to));
  }, name);
  await page.waitForURL(`**/${name}`);
}
const left = (page: Page) => page.locator("body[data-is-left]");

test("Back shows what was read and sent since, beside what was typed", async ({ page }) => {
  await signIn(page, "reporter");
  const badge = page.locator("#displayTotalCount");
  await expect(badge).toHaveText("2");
  await page.locator("#commentText").fill("The saw");
  // Two reports are unread at the start and each round reads one, so the badge goes from 2 to 1 to
  // 0. The first step back leaves the conversation, the second the list.
  for (const count of ["1", "0"]) {
    await follow(page, "messages");
    await page
      .locator(".inbox-row", { has: page.getByRole("img", { name: "Unread" }) })
      .first()
      .click();
    await expect(page.locator(".conversation")).toBeVisible();
    await goBack(page);
    await goBack(page);
    await expect(left(page).locator("#commentText")).toHaveValue("The saw");
    await expect(badge).toHaveText(count);
  }

  await follow(page, "messages");
  await expect(page.locator(".inbox-row").first()).toBeVisible();
  // The history now holds the report screen with its draft, the list, and a second report screen.
  // The report is sent from the last, and the two steps back pass the other two.
  await follow(page, "voxtrel");
  await fillReport(page, "The saw has lost its guard.");
  await expect(page.locator("#commentText")).toHaveValue("");
  await goBack(page);
  await expect(left(page).locator(".inbox-row").first()).toContainText("The saw has lost its guard.");
  // What was sent from another page is no draft any more.
  await goBack(page);
  await expect(page.locator("#commentText")).toHaveValue("");
});

test("Back shows the company that was switched to", async ({ page }) => {
  await openAs(page, "admin", "configpage");
  const company = page.locator("#selProjectId");
  await expect(company).toHaveValue("21");
  await follow(page, "inbox");
  await openUserMenu(page);
  await page.locator("#switch-company").click();
  await page.locator("#companyName").click();
  await page.getByRole("listbox").getByText("Norvale Harbour Plant").click();
  // The switch reloads the page. The wait is set up before the press, so that a quick load is not
  // missed, and going back has to wait until the load is over.
  await Promise.all([page.waitForEvent("load"), press(page.getByRole("dialog"), "Go")]);
  await goBack(page);
  await expect(company).toHaveValue("22");
});

test("Back to the dashboard shows it as its settings say now", async ({ page }) => {
  await signIn(page, "admin.k");
  const chart = left(page).locator("#mainPCHRT2");
  await expect(page.locator("#mainPCHRT2")).toHaveAttribute("data-columns", "4");
  await follow(page, "configpage");
  const charts = await openCharts(page);
  await page.getByRole("button", { name: /^Chart 2/ }).click();
  await charts.getByLabel("Width").fill("100");
  await press(page, "Save");
  await dismiss(page, "Page Configuration updated successfully.");
  await goBack(page);
  // A width of 100 takes 12 columns in place of the 4 from before. The chart is looked for in the
  // kept document, which has to take over the new setting.
  await expect(chart).toHaveAttribute("data-columns", "12");
});

test("Back shows forms with what was typed in them", async ({ page }) => {
  await openAs(page, "admin", "configpage");
  const charts = await openCharts(page);
  await page.getByRole("button", { name: /^Chart 2/ }).click();
  const width = charts.getByLabel("Width");
  await width.fill("75");
  // Nothing has been saved here, nor in the dialog below, so the values can come from the kept
  // pages alone.
  await follow(page, "category");
  await press(page, "Add Category");
  const name = page.getByRole("dialog").getByLabel("Category Name");
  await name.fill("Noise");
  await follow(page, "inbox");
  await goBack(page);
  await expect(left(page)).toBeVisible();
  await expect(name).toHaveValue("Noise");
  await goBack(page);
  await expect(left(page)).toBeVisible();
  await expect(width).toHaveValue("75");
  // Shows that the restored page still reacts and is not just a picture of the form.
  await press(page, "Cancel");
  await expect(width).toBeHidden();
});

test.describe("on a line that drops", () => {
  // Requests that are aborted below show up in the console as ERR_FAILED, and these tests bring
  // that about themselves.
  test.use({ expectedErrors: [/ERR_FAILED/] });

  test("one press loads all again that has failed, and so does the network", async ({ page }) => {
    await signIn(page, "admin");
    const services = "**/services/**";
    await page.route(services, (route) => route.abort());
    await open(page, "configpage");
    await expect(page.getByText("This could not be loaded.")).toBeVisible();
    await page.unroute(services);
    await press(page, "Refresh");
    await expect(page.getByRole("button", { name: /^Chart \d+$/ })).toBeVisible();

    await page.route(services, (route) => route.abort());
    await open(page, "voxtrel");
    await dismiss(page, "Network Connectivity is UnAvailable");
    await page.unroute(services);
    // The browser was not offline, as just the requests were aborted, so the event that tells of
    // the network's return has to be sent by hand.
    await page.evaluate(() => dispatchEvent(new Event("online")));
    await expect(page.locator("#selCategory option").nth(1)).toBeAttached();
  });

  test("a dashboard that was left before it had loaded does so on the way back", async ({ page }) => {
    await signIn(page, "manager");
    await page.route("**/services/**", (route) => route.abort());
    await open(page, "thrumwell");
    await expect(page.getByText("This could not be loaded.")).toBeVisible();
    await page.unroute("**/services/**");
    await follow(page, "messages");
    await goBack(page);
    await expect(page.locator("#allChartContainer > section").first()).toBeVisible();
  });
});

test("a page whose scripts do not arrive offers to load it again", async ({ page }) => {
  await signIn(page, "reporter");
  // The handler neither answers nor aborts, so the script stays on its way for good. With times: 1
  // the second load gets it.
  await page.route("**/messages-*.js", () => {}, { times: 1 });
  // The load event would not come while the script is pending, so this waits no longer than for
  // the start of the answer.
  await page.goto("/CVoxtrelApp/pages/messages?from=mail", { waitUntil: "commit" });
  const offer = page.getByRole("link", { name: "Load the page again" });
  await expect(offer).toBeHidden();
  await page.evaluate(() => {
    // Puts the animations 15 seconds ahead, so that the offer shows without the test waiting for
    // it.
    for (const animation of document.getAnimations()) animation.currentTime = 15_000;
  });
  await offer.click();
  await expect(page.locator(".inbox-row").first()).toBeVisible();
  await expect(offer).toBeHidden();
  // The link has to keep the query, or whoever came by a mail would lose what the address said.
  await expect(page).toHaveURL(/\?from=mail$/);
});
