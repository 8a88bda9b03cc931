/*
 * Checks the pages on a narrow touch screen: whether things fit, stay in reach and keep their
 * words whole, also when the letters are twice as large. The tests about large letters first wait
 * for the page to show its content, then call doubleLetters and measure in the browser what was
 * broken or cut off. The last ones cover a push that waited for its person and a page that was
 * open during an upgrade.
 */
import type { Locator, Page } from "@playwright/test";
import { openCase, reporter } from "./cases";
import { expect, openAs, sendFeedback, signIn, signOut, test } from "./people";
import { inPhoneShell } from "./phone";
import { open } from "./screen";

test("on a phone the menu lies over the page until an entry is chosen, and nothing is wider than the screen", async ({
  page,
}) => {
  await signIn(page, "manager");
  const menu = page.getByRole("navigation", { name: "Main menu" });
  await expect(menu).toBeHidden();
  await page.getByRole("button", { name: "Menu", exact: true }).tap();
  await page.locator("#menuHolder256 a").tap();
  await page.waitForURL("**/pages/inbox");
  await expect(menu).toBeHidden();
  // This width grows beyond the window as soon as anything sticks out at the side.
  const width = await page.evaluate(() => document.documentElement.scrollWidth);
  expect(width).toBeLessThanOrEqual(360);
});

test("a phone that several people share shows who is signed in, and a long name leaves the user menu in reach", async ({
  page,
}) => {
  await signIn(page, "reporter");
  const name = page.locator(".user-name");
  await expect(name).toBeVisible();
  // Only the stored name is changed, which the page on the screen does not notice. The page opened
  // next reads it.
  await page.evaluate(() => {
    const user = JSON.parse(sessionStorage.USERINFO);
    const userName = "Wilhelmina Alexandra van der Heijden-Oosterhuis";
    sessionStorage.USERINFO = JSON.stringify({ ...user, userName });
  });
  await page.setViewportSize({ width: 320, height: 640 });
  // It has the narrowest top bar.
  await open(page, "noPageConfigure");
  await expect(name).toBeVisible();
  // A ratio of 1 asks for the whole of it; a caret pushed partly over the edge fails.
  await expect(page.locator(".usercaret")).toBeInViewport({ ratio: 1 });
});

/** As a phone does at a text size of 200 %: the letters grow, and the layout knows nothing of it. */
function doubleLetters(page: Page) {
  return page.evaluate(() => {
    const elements = [...document.querySelectorAll<HTMLElement>("#page *")];
    // All sizes are read before the first is changed. Otherwise a child that inherits 16 pixels
    // would be read as 32 after its parent was doubled, and end at 64.
    const sizes = elements.map((element) => Number.parseFloat(getComputedStyle(element).fontSize));
    for (const [i, size] of sizes.entries()) elements[i]?.style.setProperty("font-size", `${size * 2}px`);
  });
}

/**
 * Returns the words that run over more than one line. Only the first child of each title is looked
 * at, which has to be its text.
 */
const brokenWords = (titles: Locator) =>
  titles.evaluateAll((elements) => {
    const range = document.createRange();
    return elements.flatMap(({ firstChild: words }) =>
      [...(words?.textContent ?? "").matchAll(/\p{L}+/gu)].flatMap(({ 0: word, index }) => {
        // Runs of letters count as words, so a break after a hyphen is allowed. The index counts
        // in the same units as the range, whatever the script.
        range.setStart(words as Text, index);
        range.setEnd(words as Text, index + word.length);
        // A range has one rectangle for each line it touches. A word split into "Mainte" and
        // "nance" has two and is reported.
        return range.getClientRects().length > 1 ? word : [];
      }),
    );
  });

test("in large letters no title of a list breaks within a word", async ({ page }) => {
  for (const [who, list, title] of [
    ["reporter", "messages", ".inbox-title"],
    ["manager", "inbox", ".inbox-who b"],
  ] as const) {
    await openAs(page, who, list);
    // Measuring does not wait for anything: with no title there yet, the list of broken words
    // would be empty and the test would pass for nothing.
    await expect(page.locator(title).first()).toBeVisible();
    await doubleLetters(page);
    expect(await brokenWords(page.locator(title))).toEqual([]);
    // Both rounds use the same page, so the first person has to be out before the second signs in.
    await signOut(page);
    await expect(page.locator("#txtLoginName")).toBeVisible();
  }
});

test("in large letters the buttons below a report keep their words", async ({ page }) => {
  await signIn(page, "reporter");
  const labels = page.locator(".report-buttons .mantine-Button-label");
  await expect(labels).toHaveText(["RESET", "Send"]);
  await page.setViewportSize({ width: 280, height: 640 });
  await doubleLetters(page);
  // The difference is the number of pixels cut off from a label, and 0 where all of it fits.
  const hidden = await labels.evaluateAll((all) => all.map((label) => label.scrollWidth - label.clientWidth));
  expect(hidden).toEqual([0, 0]);
});

test("in large letters a manager reads the whole button above the notifications, and a case fits the page", async ({
  page,
}) => {
  await page.setViewportSize({ width: 280, height: 640 });
  await openAs(page, "manager", "pushnotification");
  const label = page.locator("#markallasreadId .mantine-Button-label");
  await expect(label).toBeVisible();
  await doubleLetters(page);
  expect(await label.evaluate((words) => words.scrollWidth - words.clientWidth)).toBe(0);
  await open(page, "inbox");
  await page.locator(".inbox-open").first().click();
  await expect(page.getByLabel("Change Language")).toBeVisible();
  await doubleLetters(page);
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(280);
});

test("the phone application gets the push that waits for its person", async ({ page, browser }) => {
  const id = await (await reporter(browser, "samuel")).report("The gate does not close.");
  await signIn(page, "samuel");
  // Samuel stays signed in, but no page of his is open to take the message when the manager
  // writes.
  await page.goto("about:blank");
  const manager = await browser.newPage();
  await signIn(manager, "admin");
  await manager.goto("/CVoxtrelApp/pages/inbox");
  await manager.locator("#projectId").selectOption("22");
  await openCase(manager, "New", id);
  await manager.getByRole("button", { name: "Request more info" }).click();
  await manager.locator("#requestdetails").fill("Which gate?");
  await manager.getByRole("button", { name: "Send", exact: true }).click();
  // The question appears in the case once it was sent. Opening the phone's page earlier could come
  // before the push exists.
  await expect(manager.getByText(/^YOU, /)).toBeVisible();

  await inPhoneShell(page);
  await page.goto("/CVoxtrelApp/pages/about-us");
  await expect(page.locator("#pushconfirmMsg")).toHaveText("You have a new message.");
});

test.describe("after an upgrade", () => {
  // The test provokes both errors itself: the part answers 404, and importing it fails.
  test.use({ expectedErrors: [/404|dynamically imported module/] });

  test("an open page offers to be loaded again for a part that is gone", async ({ page }) => {
    await signIn(page, "reporter");
    await inPhoneShell(page);
    await page.goto("/CVoxtrelApp/pages/about-us");
    // Set only when the page is already open, so that the page itself loads as usual and just this
    // later part is gone.
    await page.route("**/assets/feedback-*.js", (route) => route.fulfill({ status: 404 }));
    // With "void" the call yields nothing to wait for, so a failed import reaches the page's own
    // message and not the test.
    await page.evaluate("void sendFeedback()");
    await expect(page.locator("#responseMsgDisplay")).toContainText("Please load it again.");
    // The part has to be there again before the page is loaded anew, since the feedback dialog
    // below needs it.
    await page.unroute("**/assets/feedback-*.js");
    // Waiting starts together with the tap, because a load that is over quickly would otherwise be
    // missed.
    await Promise.all([page.waitForEvent("load"), page.getByRole("button", { name: "Refresh" }).tap()]);
    await sendFeedback(page);
    await expect(page.getByRole("dialog")).toBeVisible();
  });
});
