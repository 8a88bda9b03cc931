/*
 * Works through the manager's inbox on a phone-sized page, while other pages raise concerns or
 * clear rows behind its back. Reports are sent through the reporter's functions rather than typed,
 * and the tests then check what the inbox shows. Much of this concerns the way back: from a case,
 * from an open question and from half-written feedback. The longer tests build on their own
 * earlier steps, so which rows are left at any point depends on everything reported and marked
 * before it.
 */
import { openCase, reporter, returnTo, tab } from "./cases";
import { expect, openAs, sendFeedback, signIn, test } from "./people";
import { inPhoneShell, pressBack } from "./phone";
import { dismiss, goBack, press } from "./screen";

test("a manager works a concern on a phone, and the phone's own way back leads to the list", async ({
  page,
  browser,
}) => {
  const mara = await reporter(browser);
  const id = await mara.report("Mr Smith: لا أشعر بالأمان على المنحدر الجليدي عند البوابة");
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/inbox");
  // A single line that runs over loses the first Arabic word, which is "not".
  const excerpt = page.locator(`#STUD${id} .inbox-excerpt`);
  // scrollWidth grows past clientWidth as soon as the words stick out of their box, so this holds
  // only while the excerpt fits.
  expect(await excerpt.evaluate((words) => words.scrollWidth <= words.clientWidth)).toBe(true);
  await openCase(page, "New", id);
  await goBack(page);
  await expect(tab(page, "New")).toBeVisible();

  await openCase(page, "New", id);
  await page.getByRole("button", { name: "Request more info" }).click();
  await page.locator("#requestdetails").fill("Since when?");
  await page.getByRole("button", { name: "Send", exact: true }).click();
  await expect(page.locator(".conversation").getByText("Since when?")).toBeVisible();
  expect(await mara.read(id)).toContain("Since when?");

  await page.getByRole("button", { name: "Add Responses" }).click();
  await page.getByLabel("Action").selectOption({ label: "Resolved" });
  // The test does not touch this field: picking Resolved has to set it to Closed, and the saved
  // case then turns up under the Closed tab.
  await expect(page.getByLabel("Close Incident Now")).toHaveValue("Closed");
  await page.getByRole("button", { name: "Save" }).click();
  await expect(page.getByText(`#${id} → Closed`)).toBeVisible();
  await openCase(page, "Closed", id);
  const width = await page.evaluate(() => document.documentElement.scrollWidth);
  expect(width).toBeLessThanOrEqual(360);
});

test.describe("without a network", () => {
  test.use({ expectedErrors: [/ERR_INTERNET_DISCONNECTED/] });
  test("the inbox stays, and loads when that is back", async ({ page, context }) => {
    await signIn(page, "manager");
    await page.goto("/CVoxtrelApp/pages/inbox");
    await expect(page.locator(".inbox-row").first()).toBeVisible();
    await context.setOffline(true);
    await tab(page, "Closed").click();
    await dismiss(page, "Nothing is lost.");
    await expect(page.getByText("This could not be loaded.")).toBeVisible();
    await context.setOffline(false);
    // No click comes between the network's return and this row, so the list has to load by itself.
    await expect(page.locator(".inbox-row").first()).toBeVisible();
    await expect(tab(page, "Closed")).toHaveAttribute("aria-selected", "true");
  });
});

test("the way back takes a question along, and what was typed over the concern stays", async ({
  page,
  browser,
}) => {
  const id = await (await reporter(browser)).report("Nobody may delete this by mistake.");
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/inbox");
  await openCase(page, "New", id);
  await page.getByRole("button", { name: "Mark as Junk" }).click();
  // A locator is looked up afresh at each use, so this one still serves after the reload further
  // down.
  const question = page.getByRole("dialog");
  await expect(question).toBeVisible();
  await goBack(page);
  await expect(question).toHaveCount(0);
  await expect(tab(page, "New")).toBeVisible();

  await openCase(page, "New", id);
  await sendFeedback(page);
  await page.locator("#txtFeedback").fill("The bell is too small.");
  await goBack(page);
  await expect(page.locator("#txtFeedback")).toBeHidden();
  await sendFeedback(page);
  await expect(page.locator("#txtFeedback")).toHaveValue("The bell is too small.");
  await page.getByRole("button", { name: "Cancel" }).click();

  // In the application, Back closes one thing at a time.
  await inPhoneShell(page);
  await page.reload();
  await openCase(page, "New", id);
  await page.getByRole("button", { name: "Mark as Junk" }).click();
  await pressBack(page);
  await expect(question).toHaveCount(0);
  // The first press takes away the question and leaves the case open; the second leaves the case.
  // In the plain browser above, a single step back did both.
  await expect(page.getByRole("button", { name: "Mark as Junk" })).toBeVisible();
  await pressBack(page);
  await expect(tab(page, "New")).toBeVisible();
});

test("on a phone the list grows, and the ticked rows have a bar of their own", async ({ page, browser }) => {
  const daniel = await reporter(browser, "reporter.k");
  const ids: number[] = [];
  // Each number goes in at the front, so ids[0] is the newest, "Phone list 25", and ids[25] the
  // oldest, "Phone list 0".
  for (let i = 0; i < 26; i++) ids.unshift(await daniel.report(`Phone list ${i}`));
  await signIn(page, "manager.k");
  await page.goto("/CVoxtrelApp/pages/inbox");
  await expect(page.locator(".inbox-row")).toHaveCount(10);
  await page.getByRole("button", { name: "Load More Reports" }).click();
  // Rows come ten at a time, newest first, so ids[11] is the twelfth and needs the second batch.
  await expect(page.locator(`#STUD${ids[11]}`)).toBeVisible();
  await expect(page.locator(`#STUD${ids[0]}`)).toBeVisible();
  const newest = await daniel.report("Just now");
  await returnTo(page);
  await expect(page.locator(`#STUD${newest}`)).toBeVisible();

  await page.locator(`#STUD${ids[11]} .inbox-open`).click();
  await expect(page.getByRole("heading", { name: `(#${ids[11]})` })).toBeInViewport();
  await goBack(page);
  await expect(page.locator(`#STUD${ids[11]}`)).toBeInViewport();

  await page.locator(`#chkWorkListId${newest}`).check();
  await page.locator(`#chkWorkListId${ids[11]}`).check();
  await page.setViewportSize({ width: 740, height: 360 });
  await page.getByRole("button", { name: "Menu", exact: true }).click();
  // A trial click makes the checks of a click without pressing, which shows that the last entry
  // can be reached on a screen only 360 pixels high.
  await page.locator("#menuHolder256 ~ li a").last().click({ trial: true });
  await page.keyboard.press("Escape");
  await page.setViewportSize({ width: 360, height: 740 });
  await page.getByRole("button", { name: "Mark as Junk" }).click();
  await page.getByRole("button", { name: "Yes" }).click();
  // The count of 2 also shows that both ticks survived turning the phone sideways and back.
  await expect(page.getByText("2 report(s) has been marked as Junk.")).toBeInViewport();
  // The rows that were loaded before are still there.
  await expect(page.locator(`#STUD${ids[10]}`)).toBeVisible();
  await expect(page.locator(`#STUD${ids[0]}`)).toBeVisible();
  await expect(page.getByRole("button", { name: "Mark as Junk" })).toBeHidden();

  // What a colleague takes out of the list does not hide what is behind it.
  const colleague = await openAs(await browser.newPage(), "manager.k", "worklist");
  const takeTen = async (first = 0) => {
    // Waiting for the first row keeps Select All from ticking a list that has not caught up yet,
    // and its absence at the end shows that the marking went through.
    await expect(colleague.locator(`#STUD${first}`)).toBeVisible();
    await colleague.getByLabel("Select All").check();
    await press(colleague, "Mark as Junk (10)");
    await expect(colleague.locator(`#STUD${first}`)).toHaveCount(0);
  };
  const loadMore = page.getByRole("button", { name: "Load More Reports" });
  await takeTen(ids[0]);
  const later = await daniel.report("Later");
  await returnTo(page);
  await expect(page.locator(`#STUD${later}`)).toBeVisible();
  // ids[0] to ids[9] and ids[11] are gone, which leaves 15 of the 26, or 16 with the later one.
  // One more batch must reach ids[25], even though more rows than that had been loaded before.
  await loadMore.click();
  await expect(page.locator(`#STUD${ids[25]}`)).toBeVisible();
  await expect(loadMore).toBeHidden();

  await page.locator("#txtSearchWord").fill("Phone list");
  await page.keyboard.press("Enter");
  await expect(page.locator(".inbox-row")).toHaveCount(10);
  // Of the 15 matches the first ten are ids[10] and ids[12] to ids[20], so this opens the last row
  // loaded. Next must then find ids[21], although rows before it have been taken away meanwhile.
  await page.locator(`#STUD${ids[20]} .inbox-open`).click();
  await takeTen(ids[10]);
  await press(page, "Next");
  await expect(page.getByRole("heading", { name: `(#${ids[21]})` })).toBeVisible();
  await goBack(page);
  await loadMore.click();
  await expect(page.locator(`#STUD${ids[21]}`)).toBeVisible();
});

test("many new reports push none out of a phone's inbox that was in view", async ({ page, browser }) => {
  const daniel = await reporter(browser, "reporter.k");
  const before = await daniel.report("Before the break");
  await signIn(page, "manager.k");
  await page.goto("/CVoxtrelApp/pages/inbox");
  await expect(page.locator(`#STUD${before}`)).toBeVisible();
  // With the one after the loop, 22 reports arrive above the first, which is more than two batches
  // of ten.
  for (let i = 0; i < 21; i++) await daniel.report(`During the break ${i}`);
  const newest = await daniel.report("After the break");
  await returnTo(page);
  await expect(page.locator(`#STUD${newest}`)).toBeVisible();
  await expect(page.locator(`#STUD${before}`)).toBeVisible();
});
