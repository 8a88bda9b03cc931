import { type APIRequestContext, expect, type Page } from "@playwright/test";
import { addMember, newInviteCode } from "./credentials";
import { call } from "./endpoints";
import { password, signIn } from "./people";

/** Ticks every page for administrators: a new organisation starts with those that reports need. */
async function addEveryPage(page: Page, person: { userId: number; clientId: number }) {
  const { manageRole = [] } = await call(page, "restAdminWsUrl", "manageRole", person);
  const found = manageRole.find(({ role }) => role.roleName === "Administrator");
  const assignedMenus = found?.menu.map(({ menuId }) => menuId).join() ?? "";
  const roleId = found?.role.roleId ?? 0;
  const ticks = { userId: person.userId, roleId, managerId: 1, assignedMenus };
  expect((await call(page, "restAdminWsUrl", "assignMenuPermissions", ticks)).responseCode).toBe(100);
}

/**
 * Signs in as the administrator of an organisation that is new, and has every page and the departments of the sheets to
 * be imported.
 */
export async function signInAsFounder(page: Page, request: APIRequestContext) {
  const inviteCode = await newInviteCode(request, { userType: "Manager" });
  const founder = await addMember(request, inviteCode, { newPassword: password });
  await signIn(page, founder.loginName);
  const { userId, clientId } = await page.evaluate(() =>
    JSON.parse(sessionStorage.getItem("USERINFO") ?? ""),
  );
  await addEveryPage(page, { userId, clientId });
  const scope = { userId, projectId: -1, clientId: -1 };
  for (const departmentText of ["Production", "Logistics", "Human resources"]) {
    const department = {
      departmentId: 0,
      departmentText,
      clientLabel: `0~1~${departmentText}`,
    };
    const saved = await call(page, "restVoxtrelWsUrl", "saveOrUpdateDepartment", { ...scope, ...department });
    expect(saved.responseCode).toBe(100);
  }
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
  await form.getByLabel("Department").selectOption({ index: 1 });
  await form.getByLabel("Address").click();
}

/** Adds an employee as the form does, for a journey that is about her. Gives the record's id. */
export async function addEmployee(page: Page, email: string, more: object = {}) {
  const { poiLists } = await call(page, "restConfigurationWsUrl", "getClass", { clientId: -1 });
  const person = { firstName: "Nina", lastName: "Newton", gender: "F", cellPhone: "", email };
  const place = { classId: poiLists?.[0]?.key ?? "", grade: 1, loginTypeId: "", reportToStr: null };
  const poi = { poiId: 0, active: "Y" as const, ...person, ...place, isAdmin: false, ...more };
  const scope = { clientId: -1, userId: 0, projectId: -1 };
  const { poiID } = await call(page, "restConfigurationWsUrl", "savePoi", { ...scope, poi });
  expect(poiID, `a record for ${email}`).toBeGreaterThan(0);
  return Number(poiID);
}
