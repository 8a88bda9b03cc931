/*
 * Checks the dashboards by touch on a phone: panels, folded filters, a custom report, exports and
 * the word cloud in the application. Two tests install the phone shell after signing in and then
 * reload, so that the page starts up inside it.
 */
import { cutTables, expectEveryGraphType } from "./dashboards";
import { expect, openAs, signIn, test } from "./people";
import { inPhoneShell } from "./phone";
import { press } from "./screen";

test("a manager enlarges a panel, unfolds a table's row and sees every graph type", async ({ page }) => {
  await signIn(page, "manager");
  await page.locator("#fltPCHRT3").tap();
  await expect(page.locator("#filterGraphRegion svg")).toContainText("Canteen");
  await page.getByRole("button", { name: "Close" }).tap();
  const table = page.locator("#PCHRT7");
  // The narrow table folds some columns away; Pending shows once the first row is unfolded.
  await expect(table).not.toContainText("Pending");
  await table.locator("tbody button").first().tap();
  await expect(table).toContainText("Pending");
  await expect(page.locator("#txtFromDate")).toBeHidden();
  await page.getByRole("button", { name: /^Filters/ }).tap();
  await expectEveryGraphType(page);
});

test("folding the filters applies what was changed there, and otherwise asks for nothing", async ({
  page,
}) => {
  await signIn(page, "manager");
  const statuses = page.locator("#PCHRT2");
  await expect(statuses.getByRole("listitem")).toHaveText([/^New[1-9]/, /^Pending[1-9]/, /^Closed/, /^Junk/]);
  const requests: string[] = [];
  page.on("request", (request) => requests.push(request.url()));
  const filters = page.getByRole("button", { name: /^Filters/ });
  // The filters start folded, so three taps open, fold and open them without a change. The fourth,
  // after new dates, folds and applies them. Just that one may ask for figures, hence the single
  // request expected below.
  await filters.tap();
  await filters.tap();
  await filters.tap();
  await page.locator("#txtToDate").fill("01/01/2000");
  await page.locator("#txtFromDate").fill("01/01/2000");
  await filters.tap();
  await expect(page.locator("#txtToDate")).toBeHidden();
  await expect(statuses).toContainText("No Records Found");
  // Waits until no panel is marked stale before the requests are counted.
  await expect(page.locator("[data-stale]")).toHaveCount(0);
  expect(requests.filter((url) => url.endsWith("loadBqThrumwellGraphs"))).toHaveLength(1);
});

test("a custom report is whole on a phone, and stands alone on paper", async ({ page }) => {
  await openAs(page, "manager", "viewReport");
  await page.locator("#reportList").fill("year");
  await page.getByRole("option", { name: "The Year in Review" }).tap();
  await press(page, "Go");
  const last = page.getByRole("row", { name: /^Total/ }).last();
  await expect(last).toBeVisible();
  expect(await cutTables(page)).toBe(0);
  await page.emulateMedia({ media: "print" });
  await expect(last).toBeVisible();
  // Measured again because paper has a layout of its own.
  expect(await cutTables(page)).toBe(0);
  await expect(page.locator("#reportList")).toBeHidden();
  await expect(page.getByRole("heading", { level: 1 })).toHaveText(["The Year in Review"]);
});

test("in the phone application an export is saved to the downloads", async ({ page }) => {
  await signIn(page, "manager");
  await inPhoneShell(page);
  await page.reload();
  await page.evaluate("phoneFiles.mayStore = true");
  await press(page, "Download: Message status");
  await expect(page.locator("#lblMsgSend")).toHaveText("File Downloaded successfully");
  // The defaults leave path and data undefined when nothing was saved, so the checks below fail
  // instead of the destructuring.
  const [[path, data] = []] = Object.entries(await page.evaluate<Record<string, string>>("phoneFiles.saved"));
  expect(path).toMatch(/^Message status \d{4}-\d\d-\d\d \d\d\.\d\d\.\d\d\.xlsx$/);
  expect(data).toMatch(/^UEsD/);
  await expect(page.locator("#message-div-hint")).toContainText(`Documents/${path}`);
});

for (const platform of ["android", "ios"] as const)
  test(`the application draws the word cloud, and comes back to the dashboard around it: ${platform}`, async ({
    page,
  }) => {
    await signIn(page, "manager");
    await inPhoneShell(page, { platform });
    await page.reload();
    await page.getByRole("button", { name: /^Filters/ }).tap();
    await page.locator("#projectGroupId").selectOption({ label: "All graph types" });
    await press(page, "Go");
    const cloud = page.locator("#PCHRT10");
    await cloud.scrollIntoViewIfNeeded();
    const words = cloud.locator("iframe").contentFrame().locator("svg text");
    await expect(words.first()).toBeVisible();
    // Marks the word already drawn. Only a fresh drawing removes the mark, whereas a cloud left
    // over from before would still be visible and pass unnoticed.
    await words.first().evaluate((word) => word.replaceChildren("before"));
    await press(page, "Go");
    await expect(words.first()).not.toHaveText("before");
    // The entry page must lead a signed-in user back to the dashboard, with panels around the
    // cloud drawn again.
    await page.goto("/CVoxtrelApp/index");
    await expect(page).toHaveURL(/thrumwell$/);
    await expect(page.locator("#PCHRT3")).toBeVisible();
  });
