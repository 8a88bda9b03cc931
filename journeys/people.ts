import { expect, type Page } from "@playwright/test";
import { open, press } from "./screen";
import { test as base } from "./service";

/** The driver tries to run its own scripts in every frame, also in those of reports and previews, which allow none. */
const driversOwn = /^Blocked script execution in '(about:srcdoc'|[^']+\/resources\/(generated|reports)\/)/;

/** Every journey fails on an error in the browser's console that it did not expect. */
export const test = base.extend<{ expectedErrors: RegExp[] }>({
  expectedErrors: [[], { option: true }],
  // Our oldest browsers lack these, and the compiler lets them pass.
  context: async ({ context }, use) => {
    await context.addInitScript(() => {
      for (const name of ["with", "toReversed", "toSorted", "toSpliced"])
        Reflect.deleteProperty(Array.prototype, name);
    });
    await use(context);
  },
  page: async ({ page, browser, expectedErrors }, use) => {
    const errors: string[] = [];
    const note = (text: string) => {
      if (![driversOwn, ...expectedErrors].some((expected) => expected.test(text))) errors.push(text);
    };
    page.on(
      "console",
      (message) => message.type() === "error" && note(`${message.text()} ${message.location().url}`),
    );
    page.on("pageerror", (error) => note(String(error)));
    await use(page);
    // The browsers of other people would go on asking for pushes.
    for (const context of browser.contexts()) if (context !== page.context()) await context.close();
    expect(errors, "errors in the browser's console").toEqual([]);
  },
});
export { expect };

export const password = "Concern-2026";

/**
 * From the entry page to the first screen, as anybody does it. With a question in its address, that page asks for a name
 * even where somebody is signed in.
 */
export async function signIn(page: Page, name: string) {
  await page.goto("/CVoxtrelApp/index?name");
  await typeSignIn(page, name);
}

/** On the entry page, wherever it leads from there. */
export async function typeSignIn(page: Page, name: string) {
  await page.locator("#txtLoginName").fill(name);
  await page.locator("[data-button-name=indexPageloginButton]").click();
  await page.locator("#password").fill(password);
  await page.locator("button[type=submit]").click();
  await page.waitForURL(/pages\/(?!landing)/);
}

export async function openAs(page: Page, name: string, pageName: string) {
  await signIn(page, name);
  await open(page, pageName);
  return page;
}

/** On the earlier sign-in pages. */
export async function typePassword(page: Page, name: string, typed = password) {
  await page.locator("#txtLoginName").fill(name);
  await page.locator("#txtPassword").fill(typed);
  await page.locator("#btnLoginText").click();
}

/** Opens the user menu, by pointer or finger. */
export async function openUserMenu(page: Page) {
  await page.locator(".right-menu").click();
  await expect(page.locator("#userMenu")).toBeVisible();
}

export async function switchCompany(page: Page, name: string) {
  await openUserMenu(page);
  await page.locator("#switch-company").click();
  const dialog = page.getByRole("dialog");
  await dialog.getByRole("combobox").click();
  await page.getByRole("option", { name, exact: true }).last().click();
  await Promise.all([page.waitForEvent("load"), press(dialog, "Go")]);
}

/** No control opens this dialog. */
export const sendFeedback = (page: Page) =>
  page.evaluate(() => (window as unknown as { sendFeedback(): unknown }).sendFeedback());

export async function signOut(page: Page) {
  await openUserMenu(page);
  await page.locator("#logout").click();
  await press(page, "Yes");
}
