/*
 * Walks the side menu and the user menu as people of several roles, and expects the entries to
 * open finished screens without failed requests or dead links. The side menu's walk collects the
 * entries first, then hands them one by one to the step that clicks a link and examines the screen
 * behind it. The tests differ in who signs in and in how that person came by the menu. Requests
 * are watched during the walk, so that a failure on an early screen still shows in the list
 * compared at the end.
 */
import type { Locator, Page } from "@playwright/test";
import { enterMailedCode, signInWith, uniqueName } from "./credentials";
import { call } from "./endpoints";
import { deadLinks, watchRequests } from "./failed-requests";
import { expect, signIn, test } from "./people";
import { press } from "./screen";
import { chosenPassword, fillWizard } from "./sign-up";

/**
 * Order counts in these lists: they are compared with the names in the menu one by one, and the
 * first is expected to be the current page after the sign-in.
 */
const everybody = ["Report Incident", "Messages"];
const responder = ["Dashboard", "Inbox", ...everybody];
const manager = ["Dashboard", "Alerts", "Inbox", ...everybody];

/** The entries that each role's menu starts with. */
const logins = {
  reporter: everybody,
  teamlead: responder,
  manager,
  "admin.k": manager,
  stakeholder: ["Report Feedback", "Messages"],
  "stakeholder.lead": ["Dashboard", "Inbox", "Report Feedback", "Messages"],
};

/** Follows a link, and expects a finished screen whose own links lead somewhere. */
async function follow(page: Page, link: Locator) {
  // The wait for the load event is set up together with the click. Set up after it, it could miss
  // the load of a quick page and run into its timeout.
  await Promise.all([page.waitForEvent("load"), link.click()]);
  await expect(page.getByRole("heading", { level: 1 }).first()).toBeAttached();
  // The count of zero below passes at once on a page that still waits for its answers, so the
  // requests have to settle first.
  await page.waitForLoadState("networkidle");
  await expect(page.locator(".not-loaded, #responseModel"), page.url()).toHaveCount(0);
  // The energy customers' page starts with its search dialog.
  await page.keyboard.press("Escape");
  expect(await deadLinks(page)).toEqual([]);
}

async function followSideMenu(page: Page) {
  const items = page.locator("#myid li[id^=menuHolder]");
  // A folder's entries are in the page only while it is open.
  const openFolders = () =>
    page.locator("#myid a[aria-expanded=false]").evaluateAll((folders) => {
      // All folders are clicked within one call in the page: an opened folder no longer matches
      // aria-expanded=false, so going through the locator by index would skip some.
      for (const folder of folders as HTMLElement[]) folder.click();
    });
  await openFolders();
  // The ids are read as plain strings beforehand, since each step loads another page and leaves
  // the elements of the old one behind.
  for (const id of await items.evaluateAll((all) => all.map((item) => item.id))) {
    await openFolders();
    const link = page.locator(`#${id} > a`);
    const address = await link.getAttribute("href");
    await follow(page, link);
    // An href of "inbox" fits /pages/inbox and /pages/inbox?x, but not /pages/inbox-closed.
    await expect(page).toHaveURL(new RegExp(`/pages/${address}([?#]|$)`));
    await openFolders();
    await expect(link).toHaveAttribute("aria-current", "page");
  }
}

test.describe.configure({ mode: "parallel" });

// Given every entry there is, they see and open those that work for them.
for (const [login, userId] of Object.entries({ noor: 131, "manager.k": 111 }))
  test(`${login} is given every entry, and all that the menu shows lead to their screens`, async ({
    page,
    browser,
  }) => {
    test.slow();
    // A page made by the browser has a context of its own, so the administrator's session does not
    // replace that of the person under test.
    const admin = await browser.newPage();
    await signIn(admin, "admin.k");
    const { menuRoles = [] } = await call(admin, "restAdminWsUrl", "getMenusByManager", { managerId: 1 });
    const assignedMenus = menuRoles.map(({ menuId }) => menuId).join();
    const given = { assignedMenus, managerId: 1, userId };
    expect((await call(admin, "restAdminWsUrl", "assignUserPermissions", given)).responseCode).toBe(100);
    await signIn(page, login);
    const failed = watchRequests(page);
    await followSideMenu(page);
    expect(failed).toEqual([]);
  });

for (const [login, first] of Object.entries(logins))
  test(`every entry of the menus of ${login} leads to its screen`, async ({ page }) => {
    test.slow(login === "admin.k");
    await signIn(page, login);
    await page.waitForLoadState("networkidle");
    const names = await page.locator("#myid .menu-name").allTextContents();
    // Only the beginning is compared: for the reporter the first two names must fit, and more may
    // follow.
    expect(names.slice(0, first.length)).toEqual(first);
    await expect(page.locator("#myid [aria-current=page]")).toHaveText(first[0] ?? "");

    const failed = watchRequests(page);
    const followUserMenu = async (id: string) => {
      await page.locator(".right-menu").hover();
      await follow(page, page.locator(`#userMenu #${id}`));
    };
    await followSideMenu(page);
    await followUserMenu("my-profile");
    if (login === "admin.k") {
      await followUserMenu("admin");
      await followSideMenu(page);
      await followUserMenu("dashboard");
    }
    expect(failed).toEqual([]);
  });

test("an employee whose menu has only folders starts on the first page in them", async ({
  page,
  browser,
}) => {
  await signIn(page, "reporter.k");
  const { userId } = await page.evaluate(() => JSON.parse(sessionStorage.getItem("USERINFO") ?? ""));
  const admin = await browser.newPage();
  await signIn(admin, "admin.k");
  const given = { assignedMenus: "641,642", managerId: 1, userId };
  expect((await call(admin, "restAdminWsUrl", "assignUserPermissions", given)).responseCode).toBe(100);
  // The first sign-in served to learn the userId. This one comes after the new permissions are
  // stored, so the start page is chosen with them.
  await signIn(page, "reporter.k");
  await expect(page).toHaveURL(/pages\/pdf-help-guide$/);
});

test("whoever founds an organisation finds what reports need, and each entry leads to a whole screen", async ({
  page,
}) => {
  test.slow();
  const school = uniqueName();
  const founder = `${school}@mail.test.org`;
  await page.goto("/CVoxtrelApp/onboarding?RegType=S");
  await fillWizard(page, "Mary", founder, school);
  await press(page, "CREATE ACCOUNT");
  await enterMailedCode(page, founder);
  await page.getByRole("link", { name: "User Setup" }).click();
  await signInWith(page, founder, chosenPassword);
  await page.waitForURL("**/poi?first");
  const failed = watchRequests(page);
  await followSideMenu(page);
  expect(failed).toEqual([]);
  // No event can be chosen there yet.
  await page.goto("/CVoxtrelApp/pages/customreachout");
  await expect(page.getByRole("radio", { name: "Recipient(s)", exact: true })).toBeChecked();
});
