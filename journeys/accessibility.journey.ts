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
  await expect(page.locator("fieldset, .question").first()).toBeVisible();
  await check(page, "the questions");
});

test("a report and its conversation", async ({ page }) => {
  await signIn(page, "reporter");
  await page.locator("#chkAnonymusValue").uncheck();
  await check(page, "under the own name");
  await page.locator("#saveDetails").click();
  await check(page, "something is missing");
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
  await page.keyboard.press("Escape");
  await page.locator(".inbox-open").first().click();
  for (const form of ["Request more info", "Add Responses"]) {
    await page.getByRole("button", { name: form }).click();
    await check(page, form);
  }
  await page.getByRole("button", { name: "Change Language" }).click();
  await check(page, "the translation");
});
