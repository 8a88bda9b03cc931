import type { APIRequestContext, Page } from "@playwright/test";
import { addMember, newInviteCode } from "./credentials";
import { password, signIn } from "./people";

/** Signs in as the administrator of an organisation that is new. */
export async function signInAsFounder(page: Page, request: APIRequestContext) {
  const inviteCode = await newInviteCode(request, { userType: "Manager" });
  const founder = await addMember(request, inviteCode, { newPassword: password });
  await signIn(page, founder.loginName);
  return { ...founder, inviteCode };
}

export const rowsOf = (page: Page) => page.locator("tbody tr[data-row]");

/** Fills the add form of the user list for an employee of the founder. */
export async function fillNewUser(page: Page, lastName: string, email: string) {
  const form = page.locator("#add-user");
  await form.getByLabel("First Name").fill("Nina");
  await form.getByLabel("Last Name").fill(lastName);
  await form.getByLabel("Email").fill(email);
  await form.getByLabel("User Type").selectOption("Employee");
  await form.getByLabel("Department").selectOption("Production");
  await form.getByLabel("Address").click();
}
