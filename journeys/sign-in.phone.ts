/*
 * Signs people in and out as the phone application does it, with the identity server's forms in a
 * second window over the application's own page. inPhoneShell turns a page into that application
 * and returns the context in which the windows appear; it has to run before the goto that loads
 * the page concerned. signInOnPhone then works through the window, and the tests check that it
 * closes and where the application stands afterwards. The rest covers the back button, pushes, the
 * menu, and a network or service that fails.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { offlinePage } from "../phone/offline";
import { expect, signIn, signOut, test } from "./people";
import { inPhoneShell, pressBack, signInOnPhone } from "./phone";
import { dismiss } from "./screen";

test("in the phone application people sign in and out in a window over it, which closes by itself", async ({
  page,
}) => {
  const windows = await inPhoneShell(page);
  await page.goto("/CVoxtrelApp/index");
  const signingIn = await signInOnPhone({ application: page, windows }, "reporter");
  await expect.poll(() => signingIn.isClosed()).toBe(true);

  await page.locator(".right-menu").tap();
  await expect(page.locator("#logout")).toBeVisible();
  await pressBack(page);
  await expect(page.locator("#logout")).toHaveCount(0);
  // The first press is used up by closing the user menu, so the application stays in front. Only
  // the next one, with nothing left to close, puts it away, and the address remains that of the
  // first screen.
  expect(await page.evaluate("phoneFiles.isPutAway")).toBe(false);

  // What lies before the first screen is the sign-in.
  await pressBack(page);
  await expect.poll(() => page.evaluate("phoneFiles.isPutAway")).toBe(true);
  await expect(page).toHaveURL(/voxtrel$/);

  // The wait begins before signOut, because the window can open and close while signOut is still
  // running.
  const signingOut = windows.waitForEvent("page");
  await signOut(page);
  await page.waitForURL("**/index");
  await expect(page.locator("#txtLoginName")).toBeVisible();
  expect((await signingOut).isClosed()).toBe(true);
});

test.describe("on an iPad, which calls itself a Macintosh", () => {
  test.use({
    userAgent: "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko)",
  });

  test("the windows close too, though they are through before they have come up", async ({ page }) => {
    // The user agent above does not mention an iPad, so the platform is stated to the shell.
    const windows = await inPhoneShell(page, { platform: "ios" });
    await page.goto("/CVoxtrelApp/index");
    const signingIn = await signInOnPhone({ application: page, windows }, "reporter");
    // There is no polling here, unlike in the test before: the window has to be closed by the time
    // signInOnPhone returns.
    expect(signingIn.isClosed()).toBe(true);
    const [opened] = await Promise.all([windows.waitForEvent("page"), signOut(page)]);
    await expect(page.locator("#txtLoginName")).toBeVisible();
    expect(opened.isClosed()).toBe(true);
  });
});

test("whoever closes the sign-in window gets in with the second one, and reads of no failure", async ({
  page,
}) => {
  const windows = await inPhoneShell(page);
  await page.goto("/CVoxtrelApp/index");
  await page.locator("#txtLoginName").fill("reporter");
  const [first] = await Promise.all([
    windows.waitForEvent("page"),
    page.locator("[data-button-name=indexPageloginButton]").click(),
  ]);
  // The window is closed only after its form has come up, so that a sign-in really is under way
  // when it is broken off.
  await first.locator("#password").waitFor();
  await first.close();
  let messages: string[] = [];
  // The dialogs are read while the second sign-in's last request is held, so a message left over
  // from the closed window would still be found. Then the request goes on unchanged.
  await page.route("**/authenticateByUsername", async (route) => {
    messages = await page.getByRole("dialog").allTextContents();
    await route.continue();
  });
  await signInOnPhone({ application: page, windows }, "reporter");
  expect(messages).toEqual([]);
});

test("whoever dismisses the identity server's sign-out window lands on the entry page", async ({ page }) => {
  await signIn(page, "reporter");
  // The person signs in as in a browser; the shell takes effect with the goto that follows, which
  // finds the session already there.
  const windows = await inPhoneShell(page);
  await page.goto("/CVoxtrelApp/pages/messages");
  // Plain text takes the place of the identity server's page, so nothing in the window leads back
  // and it stays open until the test closes it.
  await windows.route("**/openid-connect/logout?*", (route) => route.fulfill({ body: "Not available" }));
  const [opened] = await Promise.all([windows.waitForEvent("page"), signOut(page)]);
  await opened.close();
  await expect(page.locator("#txtLoginName")).toBeVisible();
});

test("a phone without a network says so and keeps the person on the form", async ({ page }) => {
  await inPhoneShell(page, { connection: "none" });
  await page.goto("/CVoxtrelApp/index");
  await expect(page.getByRole("dialog")).toContainText("Network Connectivity is UnAvailable");
});

test("the landing page registers a phone that gets the makers' pushes, and leads on", async ({ page }) => {
  await signIn(page, "reporter2");
  await inPhoneShell(page, { hasPushes: true });
  // The landing page sends this while it loads and then moves on by itself, so the wait has to be
  // set up before the goto.
  const registered = page.waitForRequest("**/savePushNotification");
  await page.goto("/CVoxtrelApp/pages/landing");
  expect((await registered).postDataJSON()).toMatchObject({
    deviceToken: "token-of-this-phone",
    devicetype: "android",
  });
  await page.waitForURL("**/pages/voxtrel");
});

test("the menu opens over the screen and closes again", async ({ page }) => {
  await signIn(page, "reporter");
  await expect(page.locator("#myid")).toBeHidden();
  await page.locator(".toggle-panel").click();
  await expect(page.locator("#menuHolder386")).toBeVisible();
  // Playwright clicks the middle of an element unless told otherwise; this click lands 340 pixels
  // from the button's left edge and 300 from its top.
  await page.getByRole("button", { name: "Close the menu" }).click({ position: { x: 340, y: 300 } });
  await expect(page.locator("#myid")).toBeHidden();
});

test.describe("while the service stands still", () => {
  test.use({ expectedErrors: [/502/] });

  test("the application waits on a page of its own, and goes on by itself", async ({ page, baseURL }) => {
    const own = offlinePage({ server: `${baseURL}/`, name: "Concerns" });
    // The application's own page comes from a small local server, so it has a different origin
    // from the service it waits for.
    const shell = createServer((_request, answer) => answer.setHeader("Content-Type", "text/html").end(own));
    // Port 0 lets the system choose a free port, which address() can tell only once the server is
    // listening.
    await once(shell.listen(0, "127.0.0.1"), "listening");
    await inPhoneShell(page);
    // The icon decides whether the service counts as reachable: while it gives 502 the page
    // reports a failure, and after the unroute the entry page appears without a tap.
    await page.route("**/favicon.ico", (route) => route.fulfill({ status: 502 }));
    await page.goto(`http://127.0.0.1:${(shell.address() as AddressInfo).port}/index.html`);
    await expect(page.getByRole("alert")).toHaveText("The server did not answer.");
    await pressBack(page);
    await expect.poll(() => page.evaluate("phoneFiles.isPutAway")).toBe(true);
    await page.unroute("**/favicon.ico");
    await expect(page.locator("#txtLoginName")).toBeVisible();
    shell.close();
  });

  test("the application stays on its page, and a browser goes on without having logged the visit", async ({
    page,
  }) => {
    await signIn(page, "manager");
    await page.route("**/saveSession", (route) => route.fulfill({ status: 502, body: "Bad Gateway" }));
    const openInbox = async () => {
      await page.getByRole("button", { name: "Menu", exact: true }).tap();
      await page.locator("#menuHolder256 a").tap();
    };
    // This first round runs in a plain browser, where the failed saveSession does not stop the way
    // to the inbox.
    await openInbox();
    await page.waitForURL("**/pages/inbox");

    await inPhoneShell(page, { platform: "ios" });
    await page.goto("/CVoxtrelApp/pages/thrumwell");
    // The title is noted beforehand, to show that the refused step has not changed it to that of
    // the inbox.
    const name = await page.locator("#selectedPageName").textContent();
    await openInbox();
    await dismiss(page, "The server did not answer.");
    await expect(page).toHaveURL(/thrumwell$/);
    await expect(page.locator("#selectedPageName")).toHaveText(name ?? "");
    await page.unroute("**/saveSession");
    // The menu is still open from openInbox, so the entry is tapped directly.
    await page.locator("#menuHolder256 a").tap();
    await page.waitForURL("**/pages/inbox");
  });
});

test("the step with the password looks like the one with the name", async ({ page }) => {
  const parts = page.locator("h2, main h1, label, input, footer");
  const look = async () => {
    const words = await parts.allInnerTexts();
    const tops = await parts.evaluateAll((all) => all.map((part) => part.getBoundingClientRect().top));
    // Compared are the first and last text and the tops of the first three parts and the last. Of
    // seven parts, those at 0, 1, 2 and 6 would count; the ones between may differ, as the second
    // form has a password field as well.
    return [words[0], words.at(-1), ...tops.slice(0, 3), tops.at(-1)];
  };
  await page.goto("/CVoxtrelApp/index");
  await expect(page.locator("#divMenu select")).toBeVisible();
  const first = await look();
  await page.locator("#txtLoginName").fill("reporter");
  await page.locator("[data-button-name=indexPageloginButton]").click();
  await page.locator("#password").waitFor();
  expect(await look()).toEqual(first);
});
