/*
 * Drives a browser through signing in, signing out and being turned away, and judges the outcome
 * by the address, the visible fields and what the browser has stored. A sign-in has two steps: the
 * entry page takes the name in #txtLoginName, then a second form takes the password in #password.
 * Tests about what follows a sign-in go through signIn, while those about the steps themselves
 * type into the fields. Where an answer has to be late or lost, the request is caught before the
 * step that sends it.
 */
import { call } from "./endpoints";
import { holdBack } from "./interference";
import { expect, signIn, signOut, test } from "./people";
import { dismiss, goBack, open } from "./screen";

/**
 * Each row gives the name to sign in with, the last part of the address reached, and the menu
 * entries expected first, in their order.
 */
const firstScreens = [
  ["reporter", "voxtrel", ["Report Incident", "Messages"]],
  ["manager", "thrumwell", ["Dashboard", "Alerts", "Inbox", "Report Incident", "Messages"]],
  ["admin", "thrumwell", ["Dashboard", "Alerts", "Inbox", "Report Incident", "Messages", "User Setup"]],
] as const;

for (const [who, page_, menu] of firstScreens)
  test(`${who} signs in, stands on the first screen and signs out`, async ({ page }) => {
    await signIn(page, who);
    await expect(page).toHaveURL(new RegExp(`/pages/${page_}$`));
    const entries = page.locator("#myid > li .menu-name");
    // allTextContents does not wait for anything, so this line lets the menu appear first; read
    // too early, the list would be empty.
    await expect(entries.first()).toHaveClass(/menu-name/);
    // Only the beginning of the menu counts: for the reporter the first two entries are compared,
    // and further ones below them do no harm.
    expect((await entries.allTextContents()).slice(0, menu.length)).toEqual([...menu]);

    await signOut(page);
    await page.waitForURL("**/CVoxtrelApp/index*");
    await expect(page.locator("#txtLoginName")).toBeVisible();

    // The identity server has forgotten the person too: it asks for the password again.
    await page.locator("#txtLoginName").fill(who);
    await page.keyboard.press("Enter");
    await expect(page.locator("#password")).toBeVisible();
  });

test("signing out leaves nothing behind, also when the session had ended before", async ({ page }) => {
  // A page that loads nothing, so that only the sign-out meets the closed session.
  await signIn(page, "reporter");
  // The wait for the response starts together with the opening, because an answer that came
  // earlier would be missed.
  await Promise.all([page.waitForResponse("**/takePushMessages"), open(page, "noPageConfigure")]);
  const { userId, sessionId } = await page.evaluate(() =>
    JSON.parse(sessionStorage.getItem("USERINFO") ?? ""),
  );
  const sessionBean = { sessionId, logouttype: "1", userSessionInfo: { userId } };
  // The session is ended by a direct call, so the tab still holds its USERINFO when signOut runs.
  await call(page, "restAdminWsUrl", "updateSession", { sessionBean });
  await signOut(page);
  await page.waitForURL("**/CVoxtrelApp/index*");
  await expect(page.locator("#txtLoginName")).toBeVisible();
  // Read as properties, absent entries give undefined, where getItem would give null.
  expect(await page.evaluate(() => [sessionStorage.USERINFO, localStorage.jwtToken])).toEqual([
    undefined,
    undefined,
  ]);
});

test("a stranger who opens an inner page returns to the entry page", async ({ page }) => {
  await page.goto("/CVoxtrelApp/pages/messages");
  await page.waitForURL("**/CVoxtrelApp/index");
});

test("the product's name stands still between name and password", async ({ page }) => {
  const product = page.getByText("Quorvane®", { exact: true });
  await page.goto("/CVoxtrelApp/index");
  const before = await product.boundingBox();
  await page.locator("#txtLoginName").fill("teamlead");
  await page.keyboard.press("Enter");
  await expect(page.locator("#password")).toBeVisible();
  // A bounding box holds position and size, so a name that grows fails here just like one that
  // moves.
  expect(await product.boundingBox()).toEqual(before);
});

test("a wrong password is refused in words, and the right one still works", async ({ page }) => {
  await page.goto("/CVoxtrelApp/index");
  await page.locator("#txtLoginName").fill("teamlead");
  await page.keyboard.press("Enter");
  await page.locator("#password").fill("wrong");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toHaveText("Invalid Username or Password.");
  // On a slow line the way back through the entry page must not look as if it all began anew.
  const asked = page.waitForRequest("**/get-kc-token");
  // This has to stand before the password is sent. Until goOn is called the token request stays
  // unanswered, which leaves time to look at the waiting screen.
  const goOn = await holdBack(page, "get-kc-token");
  await page.locator("#password").fill("Concern-2026");
  await page.keyboard.press("Enter");
  await asked;
  await expect(page.getByRole("status", { name: "Please wait" })).toBeVisible();
  await expect(page.locator("#txtLoginName")).toBeHidden();
  goOn();
  await page.waitForURL("**/pages/thrumwell");
  // The second step leads to the refused form, which the browser would have to send again.
  for (let step = 0; step < 2; step++) {
    await goBack(page);
    await page.waitForURL("**/pages/thrumwell");
  }
});

test.describe("on a bad line", () => {
  // Chromium reports a request ended by route.abort() with this text.
  test.use({ expectedErrors: [/ERR_FAILED/] });

  test("the typed name outlasts a sign-in whose last answer is lost", async ({ page }) => {
    await page.goto("/CVoxtrelApp/index");
    await page.locator("#txtLoginName").fill("teamlead");
    await page.keyboard.press("Enter");
    // Only the first such request is aborted; a later one would go through.
    await page.route("**/authenticateByUsername", (route) => route.abort(), { times: 1 });
    await page.locator("#password").fill("Concern-2026");
    await page.keyboard.press("Enter");
    await dismiss(page, "Network Connectivity is UnAvailable");
    await expect(page.locator("#txtLoginName")).toHaveValue("teamlead");
  });
});

test("a language chosen once survives a restart and speaks on every page", async ({ page, context }) => {
  await page.goto("/CVoxtrelApp/index");
  await page.getByLabel("Language").selectOption("Deutsch");
  await expect(page.getByRole("button", { name: "Anmelden" })).toBeVisible();
  // A new page in the same context shares cookies and localStorage with the closed one, but starts
  // with an empty sessionStorage. The language therefore cannot come from what the old tab kept
  // for itself.
  await page.close();
  const later = await context.newPage();
  await signIn(later, "reporter");
  await expect(later.locator("#menuHolder65")).toHaveText("Vorfall melden");
  await expect(later.locator("html")).toHaveAttribute("lang", "de");
  await expect(later.locator("#anonymityNote")).toContainText("Das Team erfährt keine persönlichen Angaben");
});

test("an empty name sends nothing and says why", async ({ page }) => {
  await page.goto("/CVoxtrelApp/index");
  await page.locator("[data-button-name=indexPageloginButton]").click();
  await expect(page.locator(".login-error")).toHaveText("Please enter username/email id");
});

test("the next person at the same browser signs in as themselves, also after changing their mind", async ({
  page: before,
  context,
}) => {
  await signIn(before, "reporter");
  // The tab is closed without signing out.
  const page = await context.newPage();
  await before.close();
  await page.goto("/CVoxtrelApp/index");
  await page.locator("#txtLoginName").fill("manager");
  await page.keyboard.press("Enter");
  // The entry page was given manager, and the second form changes that to teamlead. The name shown
  // at the end has to belong to the latter.
  await page.locator("#username").fill("teamlead");
  await page.locator("#password").fill("Concern-2026");
  await page.keyboard.press("Enter");
  await page.waitForURL("**/pages/thrumwell");
  await expect(page.locator(".user-name")).toHaveText("Jonas Petrov");
});

test("a return that this browser did not ask for signs nobody in", async ({ page, browser }) => {
  // Somebody sends the address of their own return to another person.
  const theirs = await browser.newPage();
  // A page made by the browser itself has its own context, so the two people share no storage. The
  // address with code= is caught as a request, since the page does not stay on it.
  const returned = theirs.waitForRequest(/\/index\?.*code=/);
  await signIn(theirs, "reporter2");

  const exchanges: string[] = [];
  page.on("request", (request) => request.url().includes("get-kc-token") && exchanges.push(request.url()));
  await page.goto((await returned).url());
  // Waiting for the options gives the page time to act on the address; checked at once, an empty
  // list of exchanges would prove nothing.
  await expect(page.locator("#divMenu option").first()).toBeAttached();
  expect(exchanges).toEqual([]);
});
