import type { APIRequestContext, Browser, Page } from "@playwright/test";
import { addMember, newInviteCode, press } from "./credentials";
import { expect, password, signIn } from "./people";

/** Signs in as the administrator of an organisation that no other journey uses. */
export async function signInAsFounder(page: Page, request: APIRequestContext) {
  const inviteCode = await newInviteCode(request, { userType: "Manager" });
  const founder = await addMember(request, inviteCode, { newPassword: password });
  await signInAndLand(page, founder.loginName);
  return { ...founder, inviteCode };
}

export async function signInAndLand(page: Page, loginName: string) {
  await signIn(page, loginName);
  await page.waitForURL(/pages\/(?!landing)/);
}

export const anotherBrowser = async (browser: Browser, baseURL?: string) =>
  (await browser.newContext({ baseURL })).newPage();

export const rowsOf = (page: Page) => page.locator("tbody tr[data-row]");

export async function agree(page: Page, question: string) {
  await expect(page.locator("#confirmModel")).toContainText(question);
  await press(page, "Yes");
}

/** Reads a message and closes it, unless it has closed by itself. */
export async function read(page: Page, words: string) {
  const dialog = page.locator(".message-dialog");
  await expect(dialog).toContainText(words);
  await page.evaluate(() => document.querySelector<HTMLDialogElement>(".message-dialog")?.close());
  await expect(dialog).toHaveCount(0);
}

/** Fills the add form of the user list for an employee of the founder. */
export async function fillNewUser(page: Page, lastName: string, email: string) {
  const form = page.locator("#add-user");
  await form.getByLabel("First Name").fill("Nina");
  await form.getByLabel("Last Name").fill(lastName);
  await form.getByLabel("Email").fill(email);
  await form.getByLabel("User Type").selectOption("Employee");
  await form.getByLabel("Department").selectOption("Production");
  await form.getByRole("combobox", { name: "Report To" }).fill("Ada");
  await form.getByRole("option", { name: "Ada Quinn" }).click();
  await form.getByLabel("Address").click();
}
