/*
 * Signs people out under difficult conditions and checks what is left in the page, in other tabs
 * and in the browser's history. The service's part is the updateSession call, the identity
 * server's part its logout address; tests refuse, abort or answer one of them to stop the sign-out
 * at a chosen point. Pages of one context share cookies and localStorage, while each tab has a
 * sessionStorage of its own with USERINFO in it, so tabs are checked one by one. Other tests
 * follow typed words through reloads and steps back.
 */
import type { Page } from "@playwright/test";
import { fillReport } from "./cases";
import { holdBack, refusal, refuseOnce } from "./interference";
import { expect, openUserMenu, password, signIn, signOut, test, typeSignIn } from "./people";
import { answer, dismiss } from "./screen";

/** Opens the dashboard and keeps its data back until the returned function is called. */
async function openSlowDashboard(page: Page) {
  // The hold comes before signIn, since the dashboard asks for its graphs as soon as the manager
  // arrives. Waiting for the request as well ensures that an answer is outstanding when this
  // function returns.
  const release = await holdBack(page, "loadBqThrumwellGraphs");
  await Promise.all([page.waitForRequest("**/loadBqThrumwellGraphs"), signIn(page, "manager")]);
  return release;
}

test("a page that is still loading goes blank at the sign-out, and its late answers change nothing", async ({
  page,
}) => {
  const release = await openSlowDashboard(page);
  // "No content" keeps the browser on the page, as a slow identity server does.
  await page.route("**/openid-connect/logout?*", (route) => route.fulfill({ status: 204 }));
  await Promise.all([page.waitForRequest("**/openid-connect/logout?*"), signOut(page)]);

  // The wait has to exist before release() lets the answer go.
  const answered = page.waitForResponse("**/loadBqThrumwellGraphs");
  release();
  // The session has ended in the meantime, so the late answer carries 401 in its body instead of
  // the graphs.
  expect(await (await answered).json()).toMatchObject({ responseCode: 401 });
  // Once the browser is idle, the page has had its chance to handle the answer; an empty body seen
  // earlier would say little.
  await page.evaluate(() => new Promise((done) => requestIdleCallback(done)));
  expect(await page.locator("body").innerText()).toBe("");
});

test("after a refused sign-out the page goes on loading", async ({ page }) => {
  const release = await openSlowDashboard(page);
  await refuseOnce(page, "updateSession");
  await signOut(page);
  await dismiss(page, refusal);
  release();
  // The labels of the chart are drawn from the answer held back so far, so they show that the page
  // is still working.
  await expect(page.locator("#PCHRT1 svg text").first()).toBeVisible();
});

test("a refused sign-out leaves what was typed", async ({ page }) => {
  await signIn(page, "reporter");
  const words = page.locator("#commentText");
  await words.fill("The saw has lost its guard.");
  await refuseOnce(page, "updateSession");
  await openUserMenu(page);
  await page.locator("#logout").click();
  // The person agrees to the deletion, but the service then refuses the sign-out. The words must
  // survive that, even over a reload.
  await answer(page, "What you have typed and not sent will be deleted.");
  await dismiss(page, refusal);
  await page.reload();
  await expect(words).toHaveValue("The saw has lost its guard.");
});

test("a step back from the first screen leads to it again, and costs nothing", async ({ page }) => {
  await signIn(page, "reporter");
  await page.locator("#selCategory").selectOption({ label: "Health and safety" });
  await page.locator("#selIncidentLocationId").selectOption({ label: "Workshop" });
  await page.locator("#commentText").fill("The saw has lost its guard.");
  // The mark disappears with the old document, so body:not([data-before]) matches only the page
  // reached by the step back. The timeout lets evaluate return before the navigation takes its
  // page away.
  await page.evaluate(() => {
    document.body.dataset.before = "yes";
    setTimeout(() => history.back());
  });
  await expect(page.locator("body:not([data-before]) #commentText")).toHaveValue(
    "The saw has lost its guard.",
  );
  // Category and location are not chosen again before the form is sent.
  await page.locator("#saveDetails").click();
  await expect(page.locator("#commentText")).toHaveValue("");
});

test("what was sent since does not stand on a page before as if it were unsent", async ({ page }) => {
  await signIn(page, "reporter");
  const words = page.locator("#commentText");
  await words.fill("There is ice on the steps.");
  await page.goto("/CVoxtrelApp/pages/messages");
  await page.goto("/CVoxtrelApp/pages/voxtrel");
  await expect(words).toHaveValue("There is ice on the steps.");
  await fillReport(page, "There is ice on the steps.");
  await page.evaluate(() => {
    document.body.dataset.before = "yes";
    // Two steps back lead from the second voxtrel page past messages to the first, where the same
    // words were typed before they were sent.
    setTimeout(() => history.go(-2));
  });
  await expect(page.locator("body:not([data-before]) #commentText")).toBeVisible();
  await expect(words).toHaveValue("");
});

test("the browser keeps no name that somebody signed in with or searched for", async ({ page }) => {
  // The field gets the focus before its attribute is read, and keeps it for the typing that
  // follows.
  const expectUnkept = async (field: string) => {
    await page.locator(field).focus();
    await expect(page.locator(field)).toHaveAttribute("autocomplete", "off");
  };
  await page.goto("/CVoxtrelApp/index");
  await expectUnkept("#txtLoginName");
  await page.keyboard.type("manager");
  await page.keyboard.press("Enter");
  await expectUnkept("#username");
  await page.locator("#password").fill(password);
  await page.keyboard.press("Enter");
  await page.waitForURL("**/thrumwell");
  await page.goto("/CVoxtrelApp/pages/inbox");
  await expectUnkept("#txtSearchWord");
});

test("a sign-out that does not reach the service closes the person's pages all the same", async ({
  page,
  context,
}) => {
  await signIn(page, "manager");
  const other = await context.newPage();
  await signIn(other, "manager");
  // The route belongs to this one tab, so its own call to the service is the one that fails.
  await other.route("**/updateSession", (route) => route.abort());
  await signOut(other);
  for (const tab of [page, other]) {
    await expect(tab.locator("#txtLoginName")).toBeVisible();
    // Each tab has to clear its own sessionStorage; neither can reach into the other's.
    expect(await tab.evaluate(() => sessionStorage.getItem("USERINFO"))).toBeNull();
  }
});

test("somebody who signs in and first needs a new password ends the pages of the one before", async ({
  page,
  context,
}) => {
  await signIn(page, "manager");
  const other = await context.newPage();
  await other.goto("/CVoxtrelApp/index?name");
  await typeSignIn(other, "expired.k");
  // This sign-in stops at the form for a new password. The manager's page has to give way without
  // that form being filled in.
  await expect(other.locator("#txtNewPassword")).toBeVisible();
  await expect(page.locator("#txtLoginName")).toBeVisible();
});

test("a sign-out also closes the person's other tabs, and those that the browser restores", async ({
  page,
  context,
}) => {
  await signIn(page, "manager");
  const tabFromHere = async () => {
    // A tab opened by window.open starts with a copy of its opener's sessionStorage, so it is
    // signed in without a form. The void keeps evaluate from returning the window object.
    const [tab] = await Promise.all([context.waitForEvent("page"), page.evaluate(() => void open("inbox"))]);
    await expect(tab.locator(".inbox-open").first()).toBeVisible();
    return tab;
  };
  const other = await tabFromHere();
  const closed = await tabFromHere();
  // The entries are copied into a plain object, which can be handed to another page after this tab
  // has closed.
  const store = await closed.evaluate(() => ({ ...sessionStorage }));
  await closed.close();
  await openUserMenu(page);
  await page.locator("#logout").click();
  await answer(page, "What you have typed and not sent will be deleted.");
  await expect(other.locator("#txtLoginName")).toBeVisible();
  expect(await other.evaluate(() => sessionStorage.getItem("USERINFO"))).toBeNull();

  const restored = await context.newPage();
  // This runs before the page's own scripts on every load, as a restored tab has its storage from
  // the start. The check on the length keeps it from overwriting entries that the page has stored
  // since.
  await restored.addInitScript((entries) => {
    if (sessionStorage.length === 0) Object.assign(sessionStorage, entries);
  }, store);
  const asked: string[] = [];
  restored.on("request", (request) => request.method() === "POST" && asked.push(request.url()));
  await restored.goto("/CVoxtrelApp/pages/inbox");
  await expect(restored.locator("#txtLoginName")).toBeVisible();
  // The restored tab must reach the entry page without having posted any request for the inbox or
  // the menu.
  expect(asked.filter((url) => /Inbox|Menu/i.test(url))).toEqual([]);
});
