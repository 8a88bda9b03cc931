/*
 * Checks how the tabs of one browser context share a sign-in, and what a page does once its
 * session is over. Helpers bring a tab to a given point, such as a password form that is still
 * waiting, or a session that has ended behind the page's back. The tests inside testTabs then mix
 * these steps across tabs and look at where each tab ends up. Nothing is registered until testTabs
 * is called, so a file that imports it decides where the tests run.
 */
import type { BrowserContext, Page } from "@playwright/test";
import { call } from "./endpoints";
import { expect, password, signIn, signOut, test } from "./people";
import { dismiss, goBack, open } from "./screen";

/**
 * The login name field stands for the entry page: a tab that shows it has nobody signed in.
 */
const entryForm = (page: Page) => page.locator("#txtLoginName");

/** As a bookmark or a link from elsewhere opens it. */
async function openTab(context: BrowserContext, path: string) {
  const tab = await context.newPage();
  await tab.goto(`/CVoxtrelApp/${path}`);
  return tab;
}

/**
 * Stops halfway through a sign-in, with the name accepted and the password still to come, so that
 * several such forms can wait at once.
 */
async function openForm(context: BrowserContext, name: string) {
  const tab = await openTab(context, "index");
  await entryForm(tab).fill(name);
  await tab.keyboard.press("Enter");
  await expect(tab.locator("#password")).toBeVisible();
  return tab;
}

/**
 * Does not wait for a result, because callers expect different ones: a page inside, or a refusal.
 */
async function typePassword(tab: Page) {
  await tab.locator("#password").fill(password);
  await tab.keyboard.press("Enter");
}

/**
 * Fires the event without changing document.hidden, so the page's handler runs as on a return to
 * view.
 */
const comeBack = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));

/**
 * Ends the session by a direct call instead of signOut, so the page goes on as if signed in. It
 * needs a signed-in page, because the user's id is read from its sessionStorage.
 */
async function endSession(page: Page) {
  const userId = await page.evaluate(() => JSON.parse(sessionStorage.USERINFO).userId);
  const sessionBean = { sessionId: 0, logouttype: "1", userSessionInfo: { userId } };
  await call(page, "restAdminWsUrl", "updateSession", { sessionBean });
}

/** Comes back to a page whose session has run out meanwhile. */
async function returnTooLate(page: Page) {
  await endSession(page);
  // One event may not be enough, so it is fired again in each round; the short inner timeout lets
  // a round fail after a second instead of using up the whole wait.
  await expect(async () => {
    await comeBack(page);
    await expect(page.getByText("Your session has timed out")).toBeVisible({ timeout: 1000 });
  }).toPass();
}

export function testTabs() {
  test("a password form leads in whatever other tabs do meanwhile", async ({ context }) => {
    // Four tabs are made ready before the first password is typed, so each later sign-in meets a
    // form older than what the other tabs have done since.
    const forms = [await openForm(context, "reporter"), await openForm(context, "reporter")] as const;
    const third = await openForm(context, "manager");
    const entry = await openTab(context, "index");
    for (const tab of forms) {
      await typePassword(tab);
      await tab.waitForURL("**/pages/voxtrel");
    }
    await signOut(forms[0]);
    await expect(entryForm(forms[0])).toBeVisible();
    // The second tab was not touched: signing out in the first has led it to the entry page as
    // well.
    await expect(entryForm(forms[1])).toBeVisible();
    await typePassword(third);
    await third.waitForURL("**/pages/thrumwell");
    await signOut(third);
    await expect(entryForm(third)).toBeVisible();
    await entryForm(entry).fill("reporter");
    await entry.keyboard.press("Enter");
    await typePassword(entry);
    await entry.waitForURL("**/pages/voxtrel");
  });

  test("a password form that is over says so, and keeps the name", async ({ context }) => {
    const tab = await openForm(context, "reporter");
    // Without its cookies the form that is still on screen can no longer be completed.
    await context.clearCookies();
    await typePassword(tab);
    await dismiss(tab, "The sign-in could not be completed. Please try again.");
    await expect(entryForm(tab)).toHaveValue("reporter");
    // The message belongs to the failed attempt and must not come back with a reload.
    await tab.reload();
    await expect(entryForm(tab)).toBeVisible();
    await expect(tab.getByRole("dialog")).toHaveCount(0);
  });

  test("further tabs are signed in while a page is open, and nobody is after the last one", async ({
    page,
    context,
  }) => {
    await signIn(page, "manager");
    const second = await openTab(context, "index");
    await second.waitForURL("**/pages/thrumwell");
    await second.reload();
    await expect(second.locator(".user-name")).toBeAttached();
    // The path has to survive the sign-in of a new tab together with its query, or a link to one
    // tab of the inbox would lead to another.
    const linked = await openTab(context, "pages/inbox?tab=Pending");
    await expect(linked).toHaveURL(/pages\/inbox\?tab=Pending$/);
    await expect(linked.locator(".user-name")).toBeAttached();
    await goBack(linked);
    await expect(linked).toHaveURL("about:blank");
    await open(linked, "messages");
    await expect(linked.locator(".user-name")).toBeAttached();

    // This tab is still blank, so it keeps the context open without counting as an open page of
    // the application.
    const next = await context.newPage();
    for (const tab of [page, second, linked]) await tab.close();
    await open(next, "messages");
    await expect(entryForm(next)).toHaveValue("");
    await signIn(next, "reporter");
    // Not where the one before has been.
    await expect(next).toHaveURL(/pages\/voxtrel$/);
  });

  test("a step back to the entry page signs nobody out", async ({ page }) => {
    await signIn(page, "reporter");
    await goBack(page);
    await page.waitForURL("**/pages/voxtrel");
    await expect(page.locator(".user-name")).toBeAttached();
  });

  test("a page in the background keeps the session, and leaves the pushes to others", async ({ page }) => {
    // The clock has to be replaced before the page loads, or the timers that the page sets would
    // follow real time.
    await page.clock.install();
    await signIn(page, "reporter2");
    // From here on the page takes itself for hidden. The last part of each request's path is
    // noted, to show later which calls it made.
    await page.evaluate(() => Object.defineProperty(document, "hidden", { value: true }));
    const asked: string[] = [];
    page.on("request", (request) => asked.push(request.url().split("/").at(-1) ?? ""));
    const kept = page.waitForResponse("**/continueSession");
    // Jumps thirty minutes ahead. The wait for continueSession was set up before, since the call
    // may go out during the jump.
    await page.clock.fastForward("30:00");
    expect(await (await kept).json()).toMatchObject({ responseCode: 100 });
    expect(asked).not.toContain("takePushMessages");
  });

  test("a lost session is told before anything is written, and a page stays whose owner signs in elsewhere", async ({
    page,
    context,
  }) => {
    await signIn(page, "reporter");
    const report = page.locator("#commentText");
    await report.fill("The fire door is blocked.");
    await returnTooLate(page);
    const second = await context.newPage();
    await signIn(second, "reporter");
    // Collects page loads from now on. The list must still be empty after the report is sent,
    // which shows that the text written before the session ended went out from the same page.
    const loads: Page[] = [];
    page.on("load", (loaded) => loads.push(loaded));
    await dismiss(page, "Your session has timed out");
    const asked = page.waitForResponse("**/takePushMessages");
    await comeBack(page);
    // The same person's sign-in in the second tab has renewed the session, so this page's call
    // succeeds without a sign-in of its own.
    expect(await (await asked).json()).toMatchObject({ responseCode: 100 });
    await page.locator("#selCategory").selectOption({ index: 1 });
    await page.locator("#selIncidentLocationId").selectOption({ index: 1 });
    await page.locator("#saveDetails").click();
    await expect(page.getByText("Thank you")).toBeVisible();
    expect(loads).toEqual([]);
    // The reload comes with closing the thanks, so the wait for it starts together with the click.
    await Promise.all([page.waitForEvent("load"), dismiss(page, "Thank you")]);

    await returnTooLate(page);
    await dismiss(page, "Your session has timed out");
    await expect(entryForm(page)).toBeVisible();
  });

  for (const [who, notice] of [
    ["the page", returnTooLate],
    ["a tap", (page: Page) => endSession(page).then(() => page.locator(".inbox-open").first().click())],
  ] as const)
    test(`nobody reads the page of an ended session that ${who} has noticed`, async ({ page }) => {
      await signIn(page, "teamlead");
      await open(page, "inbox");
      const main = page.getByRole("main");
      await expect(main.locator(".inbox-open").first()).toBeVisible();
      // As by the browser's "Stop".
      await page.route("**/CVoxtrelApp/index", (route) =>
        route.request().isNavigationRequest() ? route.abort("aborted") : route.continue(),
      );
      // Navigations to the entry page are cut off by now, so the old content stays loaded and the
      // page has to hide it by itself.
      await notice(page);
      const over = "Your session has timed out";
      const report = page.locator(".message-dialog", { hasText: over });
      const ground = () =>
        report.evaluate((dialog) => getComputedStyle(dialog, "::backdrop").backgroundColor);
      // Opaque: a transparent colour has a fourth part.
      await expect.poll(ground).toMatch(/^rgb\(/);
      await dismiss(page, over);
      // Closing the message must not uncover the content, even though the way to the entry page
      // has failed.
      await expect(main).toBeHidden();
      // The block has to go first, or the reload could not end on the entry page.
      await page.unroute("**/CVoxtrelApp/index");
      await page.reload();
      await expect(entryForm(page)).toBeVisible();
    });
}
