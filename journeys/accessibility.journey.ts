/*
 * Walks through a sign-in, a survey, a report, a case and the administrator's pages, and runs
 * check on what is on the screen along the way. The expectations inside check are soft, so a fault
 * is recorded and the walk goes on, while the plain ones between them end a test at once. Those
 * also make sure that the wanted state has come, because check waits for running animations and
 * not for content.
 */
import { check } from "./accessibility";
import { expect, openUserMenu, password, signIn, test, typePassword } from "./people";

test("the steps of a sign-in", async ({ page }) => {
  await page.goto("/CVoxtrelApp/index");
  await page.locator("[data-button-name=indexPageloginButton]").click();
  await check(page, "a missing name");
  await page.locator("#txtLoginName").fill("code.k");
  await page.keyboard.press("Enter");
  await page.locator("#password").fill("wrong");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toBeVisible();
  // Screen readers pass over an alert that a page opens with.
  await expect(page.getByLabel("Password")).toHaveAccessibleDescription("Invalid Username or Password.");
  await check(page, "a wrong password");
  await page.locator("#password").fill(password);
  await page.keyboard.press("Enter");
  await page.waitForURL("**/send-otp");
  await check(page, "where the code goes");
  await page.getByRole("button", { name: "Send" }).first().click();
  await page.waitForURL("**/otp-page");
  await check(page, "the code");
});

test("a survey", async ({ page }) => {
  await page.goto("/CVoxtrelApp/index1");
  await typePassword(page, "survey");
  // Without this wait the check could run before the questions have come, and pass on a page that
  // has none.
  await expect(page.locator("fieldset, .question").first()).toBeVisible();
  await check(page, "the questions");
});

test("a report and its conversation", async ({ page }) => {
  await signIn(page, "reporter");
  await page.locator("#chkAnonymusValue").uncheck();
  await check(page, "under the own name");
  // Nothing has been filled in, so this press brings up what is missing. Escape then puts it away
  // before the loop leaves the page.
  await page.locator("#saveDetails").click();
  await check(page, "something is missing");
  await page.keyboard.press("Escape");
  for (const address of ["messages", "inbox-student"]) {
    await page.goto(`/CVoxtrelApp/pages/${address}`);
    await page.locator(".inbox-row").filter({ hasText: "Bullying" }).first().click();
    await expect(page.locator(".conversation li").first()).toBeVisible();
    await check(page, `a conversation on ${address}`);
  }
});

test("a case with its forms, the search and the dialogs", async ({ page }) => {
  await signIn(page, "manager");
  for (const entry of ["#share-company", "#switch-company"]) {
    await openUserMenu(page);
    await check(page, "the user menu");
    await page.locator(entry).click();
    await check(page, entry);
    await page.keyboard.press("Escape");
  }
  await page.goto("/CVoxtrelApp/pages/inbox");
  await page.locator("[data-button-name=inboxPageSearchDropdownOpened]").click();
  await check(page, "the search");
  // Half of 1280 by 800 each way, which is what a page has left at a zoom of 200%. The panel has
  // to scroll there: its last field comes wholly into view while the search word moves out of it.
  await page.setViewportSize({ width: 640, height: 400 });
  await page.locator("#toDate").scrollIntoViewIfNeeded();
  await expect(page.locator("#txtSearchWord")).not.toBeInViewport();
  await expect(page.locator("#toDate")).toBeInViewport({ ratio: 1 });
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.locator("#advanceSearch").getByRole("button", { name: "Close" }).press("Enter");
  // Whoever closes the panel by key has to land on the button that opened it, or they would start
  // again from the top of the page.
  await expect(page.locator("[data-button-name=inboxPageSearchDropdownOpened]")).toBeFocused();
  await page.locator(".inbox-open").first().click();
  for (const form of ["Request more info", "Add Responses"]) {
    await page.getByRole("button", { name: form }).click();
    await check(page, form);
  }
  await page.getByRole("button", { name: "Change Language" }).click();
  await check(page, "the translation");
});

test("dialogs, a calendar, and messages without a title", async ({ page }) => {
  await signIn(page, "admin");
  await page.goto("/CVoxtrelApp/pages/poi");
  await page.getByRole("button", { name: "Add User" }).click();
  await expect(page.getByLabel("First Name")).toHaveAttribute("required");
  await check(page, "a form in a dialog");
  await page.getByRole("button", { name: "Save" }).click();
  await expect(page.getByRole("dialog", { name: "Please enter first name." })).toBeVisible();
  await check(page, "a message");
  // Forced colours take away shadows, so a dialog that is set off by its shadow alone would have
  // no visible edge. Hence the demand for a real border.
  await page.emulateMedia({ forcedColors: "active" });
  await expect(page.getByRole("dialog", { name: "Please enter first name." })).not.toHaveCSS(
    "border-top-width",
    "0px",
  );
  await page.emulateMedia({ forcedColors: "none" });
  await page.keyboard.press("Enter");
  // The message is closed by now, so its words have to stay with the field as its description.
  await expect(page.getByLabel("First Name")).toHaveAccessibleDescription("Please enter first name.");

  await page.goto("/CVoxtrelApp/pages/thrumwell");
  await page.getByLabel("From Date").focus();
  await expect(page.locator("table button").first()).toBeVisible();
  await check(page, "a calendar");
  // Fails where something lies over it.
  await page.getByRole("link", { name: "Messages" }).click({ trial: true });
  await page.emulateMedia({ forcedColors: "active" });
  // A locator looks anew each time it is used, so this one also serves for the calendar that is
  // opened after the reload below.
  const chosen = page.locator("table button[data-selected]");
  const ground = (button: Element) => getComputedStyle(button).backgroundColor;
  const other = page.locator("table button:not([data-selected])").last();
  // Browsers replace most colours in this mode, and the chosen day still has to differ from
  // another one.
  expect(await chosen.evaluate(ground)).not.toBe(await other.evaluate(ground));
  await page.emulateMedia({ forcedColors: "none" });
  await page.setViewportSize({ width: 640, height: 400 });
  await page.reload();
  await page.getByLabel("From Date").focus();
  await expect(chosen).toBeInViewport({ ratio: 1 });
  await page.setViewportSize({ width: 1280, height: 800 });

  await page.goto("/CVoxtrelApp/pages/escalation-method");
  await page.getByRole("button", { name: "Delete: step 1" }).click();
  // The focus was on the button of the step that has just been deleted, so it needs a new place.
  await expect(page.getByRole("textbox", { name: "Escalation Method" })).toBeFocused();

  await page.goto("/CVoxtrelApp/pages/worklist");
  await page.getByRole("button", { name: "All / None" }).click();
  await expect(page.getByRole("menuitem").first()).toBeVisible();
  await check(page, "a menu");
});
