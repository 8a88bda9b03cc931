/*
 * Walks through what surrounds the pages: menus, views, the tour, pushes, languages, and addresses
 * that lead elsewhere or nowhere. Most tests sign a person in, act on the screen and then compare
 * the page with what sessionStorage holds, read through stored. The walks along the menu also use
 * follow, which records requests in their order while one link is clicked. The test of typed
 * addresses needs no page and looks at bare answers of the service.
 */
import type { Page, Request } from "@playwright/test";
import { call } from "./endpoints";
import { expect, openUserMenu, sendFeedback, signIn, signOut, switchCompany, test } from "./people";
import { goBack, press } from "./screen";

/**
 * Gives the values in the order of the keys, as strings, with null for a key that is not set.
 */
const stored = (page: Page, ...keys: string[]) =>
  page.evaluate((names) => names.map((name) => sessionStorage.getItem(name)), keys);

/** "navigational-prefetch" where the page, but nothing that it asks for, was there before it opened. */
const deliveryOf = (page: Page) =>
  page.evaluate(() => {
    const [opened] = performance.getEntriesByType("navigation");
    return (opened as PerformanceNavigationTiming & { deliveryType: string }).deliveryType;
  });

/** Follows a menu entry and tells the order in which the visit was logged and the next page opened. */
async function follow(page: Page, link: string, target: string): Promise<string[]> {
  const asked: string[] = [];
  const note = (what: string) => (request: Request) => {
    // The browser marks what it fetches ahead of a click with this header. Such requests say
    // nothing about the order after the click, so they are left out.
    const isAhead = request.headers()["sec-purpose"] === "prefetch";
    // Only pages and the logging of the visit count. An address that ends in /pages/inbox is noted
    // as "asks inbox" when it is sent and "has inbox" when it is done.
    if (!isAhead && /pages\/|saveSession/.test(request.url()))
      asked.push(`${what} ${request.url().split("/").at(-1)}`);
  };
  // The two listeners are kept by name because page.off removes only the very function that was
  // added.
  const [request, finished] = [note("asks"), note("has")];
  page.on("request", request);
  page.on("requestfinished", finished);
  await page.locator(link).click();
  await page.waitForURL(`**/pages/${target}`);
  page.off("request", request);
  page.off("requestfinished", finished);
  return asked;
}

const walks = [
  ["reporter", "#menuHolder386 a", "messages", "Messages"],
  ["stakeholder", "#menuHolder386 a", "messages", "Messages"],
  ["teamlead", "#menuHolder256 a", "inbox", "Inbox"],
  ["manager", "#menuHolder384 a", "holiday-message", "Alerts"],
] as const;

for (const [who, link, target, name] of walks)
  test(`${who} follows the menu: the visit is logged before the next page asks for anything`, async ({
    page,
  }) => {
    await signIn(page, who);
    const asked = await follow(page, link, target);
    // Only the first three entries matter: the log is sent, it is finished, and only then is the
    // page asked for. What the new page loads afterwards may come in any order.
    expect(asked.slice(0, 3)).toEqual(["asks saveSession", "has saveSession", `asks ${target}`]);
    expect(await deliveryOf(page)).toBe("navigational-prefetch");
    await expect(page.locator(".activeMenu")).toHaveText(name);
    await expect(page.locator("#selectedPageName")).toHaveText(name);
    // "Back" marks what is then on the screen, not what was chosen last.
    await goBack(page);
    await expect(page.locator(".activeMenu")).not.toHaveText(name);
  });

test("an administrator unfolds the menu, switches the view and comes back", async ({ page }) => {
  await signIn(page, "admin");
  const organisation = page.locator("#sidebar-left").getByText("Norvale Stakeholder");
  await expect(organisation).toBeVisible();
  await press(page, "Menu");
  await expect(organisation).toBeHidden();
  await press(page, "Menu");
  await expect(page.locator("#childParentIdUL500")).toBeHidden();
  await page.locator("#parentMenuLinkId500").click();
  await page.locator("#menuHolder505 a").click();
  await page.waitForURL("**/pages/category");
  // The menu remembers the unfolded parent, 500, beside the entry chosen in it, 505. The parent is
  // the one marked as active.
  expect(await stored(page, "menuId", "childMenuId")).toEqual(["500", "505"]);
  await expect(page.locator("#parentMenuLinkId500")).toHaveClass("activeMenu");

  await openUserMenu(page);
  await page.locator("#admin").click();
  await page.waitForURL("**/pages/poi");
  await expect(page.locator("#myid .menu-name")).toHaveText(["Administration", "User Setup"]);
  await expect(page.locator(".activeMenu")).toHaveText("User Setup");
  await expect(page).toHaveTitle("Quorvane® - User List");
  // The storage keeps strings only. An entry without a parent leaves the word "undefined" under
  // childMenuId, not null.
  expect(await stored(page, "isManagerViewEnabled", "menuId", "childMenuId")).toEqual([
    "true",
    "1",
    "undefined",
  ]);
  await openUserMenu(page);
  await page.locator("#tooltip").click();
  await expect(page.locator(".tour")).toContainText("Click on Administration");
  await page.keyboard.press("Escape");

  await openUserMenu(page);
  await expect(page.locator("#switch-company")).toBeHidden();
  await page.locator("#dashboard").click();
  await page.waitForURL("**/pages/thrumwell");
  await expect(page.locator(".activeMenu")).toHaveText("Dashboard");
});

test("a manager takes the tour, shares the link, switches the company and signs out", async ({
  page,
  context,
}) => {
  // Without this the page could not write the link to the clipboard, nor could the test read it
  // from there.
  await context.grantPermissions(["clipboard-read", "clipboard-write"]);
  await signIn(page, "manager");
  await openUserMenu(page);
  await page.locator("#tooltip").click();
  // The words of each step are awaited before the button is pressed, so no press falls on the step
  // before. The third press ends the tour.
  for (const words of ["Welcome to the Quorvane Manager", "Setup alerts", "Incidents raised"]) {
    await expect(page.locator(".tour")).toContainText(words);
    await page.locator(".tour .driver-popover-next-btn").click();
  }
  await expect(page.locator(".tour")).toBeHidden();

  await sendFeedback(page);
  await page.locator("#txtFeedback").fill("The map is a great help.");
  await page.locator("#feedback").getByRole("button", { name: "Send", exact: true }).click();
  await page.locator("#feedback-alert").getByRole("button").click();
  await expect(page.locator("#feedback")).toBeHidden();

  await openUserMenu(page);
  await page.locator("#share-company").click();
  await page.getByRole("button", { name: "Copy" }).click();
  await expect(page.getByRole("dialog").getByRole("status")).toHaveText("URL Copied Successfully");
  const link = new URL(await page.evaluate(() => navigator.clipboard.readText()));
  // The origin is left out because the service gets its address when it starts. The space in the
  // company's name stays written as %20.
  expect(`${link.pathname}${link.search}`).toBe(
    "/CVoxtrelApp/onboarding?clientcd=Norvale%20Stakeholder&company=21",
  );
  await page.getByRole("button", { name: "Close" }).last().click();

  await switchCompany(page, "Norvale Harbour Plant");
  expect(await stored(page, "sessionProjectId", "sessionProjectGroupId")).toEqual(["22", "31"]);

  await signOut(page);
  await page.waitForURL("**/CVoxtrelApp/index*");
  // What the browser remembers of the pages must not show them again.
  await goBack(page);
  await page.waitForURL("**/CVoxtrelApp/index*");
});

test("an upgrade brings its texts to whoever is signed in, on the page that is opened next", async ({
  page,
}) => {
  await signIn(page, "reporter");
  // Makes the browser look as if an earlier version had filled it: another version mark, no texts
  // at all, and language 7, which the next page has to show as German.
  await page.evaluate(() => {
    const before = { textsVersion: "before", languageLabelList: "{}", selectedLanguageId: "7" };
    Object.assign(localStorage, before);
  });
  await page.goto("/CVoxtrelApp/pages/messages");
  await expect(page.locator("html")).toHaveAttribute("lang", "de");
  await expect(page).toHaveURL(/pages\/messages$/);
});

test("a push shows its text as it is, and the next one takes its place", async ({ page }) => {
  await signIn(page, "manager");
  // Answers false as long as the page has not set up its receiver. The poll below repeats until it
  // has, and stops there, so the first text is delivered just once.
  const push = (alert: string) =>
    page.evaluate((text) => {
      const phone = window as unknown as { onNotificationAPN?(push: object): void };
      phone.onNotificationAPN?.({ alert: text });
      return Boolean(phone.onNotificationAPN);
    }, alert);
  await expect.poll(() => push("<b>Fire drill</b> at 10")).toBe(true);
  // The tags are part of the text compared here. Had the page taken them as markup, only "Fire
  // drill at 10" would be left.
  await expect(page.locator("#pushconfirmMsg")).toHaveText("<b>Fire drill</b> at 10");
  await push("Fire drill at 11");
  await expect(page.locator("#pushconfirmMsg")).toHaveText("Fire drill at 11");
});

test("a push waits until nobody types, or it would swallow the next letters", async ({ page }) => {
  // The clock has to be replaced before the page starts its timers, or fastForward would not move
  // them.
  await page.clock.install();
  // The request made on opening is waited for here, before counting starts, so that it does not
  // end up in the list.
  await Promise.all([page.waitForResponse("**/takePushMessages"), signIn(page, "reporter")]);
  const asked: string[] = [];
  let when = "while typing";
  // Each request is noted with the value that "when" has at that moment. One sent during typing
  // would put "while typing" into the list and fail the comparison.
  page.on("request", (request) => request.url().endsWith("/takePushMessages") && asked.push(when));
  await page.locator("#commentText").press("a");
  // Gives the page an occasion to ask at once, while the field still has the focus and a fresh
  // letter.
  await page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  when = "afterwards";
  // Jumping ahead fires a timer that is due once at most, however often it would have run in those
  // 30 seconds. That is why a single entry is expected.
  await page.clock.fastForward("00:30");
  await expect.poll(() => asked).toEqual(["afterwards"]);
});

test("pushes that waited are all shown, on each device of their person", async ({ page, browser }) => {
  // Each call opens a page in a context of its own, so the two share neither cookies nor storage
  // and count as two devices.
  const devices = [await browser.newPage(), await browser.newPage()];
  for (const device of devices) {
    await signIn(device, "aisha");
    // Leaves the person signed in but with no page open that could take the notices as they are
    // sent.
    await device.goto("about:blank");
  }
  await signIn(page, "manager");
  const audience = { projectIDS: "22", clientId: 11, gender: "-1", classIds: "-1", gradeIds: "-1" } as const;
  for (const subject of ["The lift is out of order", "The canteen closes at two"]) {
    const notice = { ...audience, userId: -1, pushmessage: subject, pushmessagesubject: subject };
    const sent = await call(page, "restConfigurationWsUrl", "savePushMessagelog", notice);
    expect(sent.responseCode).toBe(100);
  }
  for (const device of devices) {
    await device.goto("/CVoxtrelApp/pages/about-us");
    // A pattern is held against the text as it stands, line breaks included. Both notices must
    // therefore be in the one message, the earlier first, on lines of their own.
    await expect(device.locator("#pushconfirmMsg")).toHaveText(
      /lift is out of order\n.*canteen closes at two/,
    );
  }
});

test("an address typed from paper leads to the page that was meant, and scripts get a plain 404", async ({
  request,
  baseURL,
}) => {
  const ask = async (address: string, headers = {}) => {
    // The address is appended, not resolved: "//evil.example/gone" by itself would name another
    // host. With no redirects followed, the first answer is the one that is judged.
    const answer = await request.get(baseURL + address, { maxRedirects: 0, headers });
    // A redirect yields its target, anything else its status number, so the table can hold both
    // kinds.
    return answer.headers().location ?? answer.status();
  };
  // Asks as a browser does when it opens a page. The address /CVoxtrelApp/assets/gone.js shows the
  // difference: with this header it leads to the entry page, without it to a 404.
  const open = (address: string) => ask(address, { Accept: "text/html,*/*;q=0.8" });
  // Letter case, a closing slash and ".html" do not matter, and the query is carried over
  // unchanged. A foreign host at the front is dropped, so "//evil.example/inbox" ends at the inbox
  // here.
  const cases = {
    "/cvoxtrelapp/pages/registerinvitecode": "/CVoxtrelApp/pages/registerInviteCode",
    "/CVoxtrelApp/RegisterInviteCode/": "/CVoxtrelApp/pages/registerInviteCode",
    "/Onboarding.html?clientcd=A%3F&x=a?b": "/CVoxtrelApp/onboarding?clientcd=A%3F&x=a?b",
    "/CVoxtrelApp/assets/gone.js": "/CVoxtrelApp/index",
    "//evil.example/gone": "/CVoxtrelApp/index",
    "//evil.example/inbox?to=//evil.example": "/CVoxtrelApp/pages/inbox?to=//evil.example",
    "/CVoxtrelApp/ZuvErivozApplication/geoHtml/gone": 404,
    "/CVoxtrelApp/pages/index-of-nothing": 404,
  };
  const opened = await Promise.all(Object.keys(cases).map(open));
  // The answers come in the order of the addresses, so they are paired again by position; a
  // failure then names the address.
  expect(Object.fromEntries(Object.keys(cases).map((address, i) => [address, opened[i]]))).toEqual(cases);
  for (const address of ["/registerInviteCode", "/CVoxtrelApp/gone", "/CVoxtrelApp/assets/gone.js"])
    expect([address, await ask(address)]).toEqual([address, 404]);
  // These two are redirected even when the request does not ask for HTML.
  for (const address of ["/", "/CVoxtrelApp"])
    expect([address, await ask(address)]).toEqual([address, "/CVoxtrelApp/index"]);
});

test.describe("an address that leads nowhere", () => {
  // The missing page is itself answered with 404, which the browser reports as an error, so that
  // message has to be named as expected.
  test.use({ expectedErrors: [/status of 404/] });
  test("says so and keeps the menus", async ({ page }) => {
    await signIn(page, "reporter");
    const answer = await page.goto("/CVoxtrelApp/pages/no-such-page");
    expect(answer?.status()).toBe(404);
    await expect(page.locator("main")).toContainText("Page Not Found");
    await page.locator("main").getByRole("link", { name: "Report Incident" }).click();
    await page.waitForURL("**/pages/voxtrel");
  });
});
