import { readdirSync } from "node:fs";
import { AxeBuilder } from "@axe-core/playwright";
import type { Page } from "@playwright/test";
import { expect, openUserMenu, password, signIn, test, typePassword } from "./people";

/** Nothing here may keep people out who see little, hear the page, or use no mouse. */
async function check(page: Page, what: string) {
  // Colours that are still fading in count as too pale.
  await page.waitForFunction(() =>
    document.getAnimations().every(({ playState }) => playState !== "running"),
  );
  const { violations } = await new AxeBuilder({ page }).analyze();
  const faults = violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) =>
      nodes.map(({ target, failureSummary }) => `${id} ${target}: ${failureSummary}`),
    );
  expect.soft(faults, what).toEqual([]);
}

/** All that the build has made, so that a new page is looked at without anybody thinking of it. */
const builtPages = (folder: string) =>
  readdirSync(`dist/client/${folder}`)
    .filter((file) => file.endsWith(".html"))
    .map((file) => `/CVoxtrelApp/${folder}${file.replace(".html", "")}`);

async function checkAll(page: Page, addresses: string[]) {
  for (const address of addresses) {
    await page.goto(address, { waitUntil: "networkidle" });
    await check(page, address);
  }
}

test("the pages before sign-in", async ({ page }) => {
  await checkAll(page, builtPages(""));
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

test("the pages after sign-in", async ({ page }) => {
  test.slow();
  await signIn(page, "admin");
  await checkAll(page, builtPages("pages/"));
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
