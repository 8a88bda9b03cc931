import { afterAll, beforeAll, expect, test } from "vitest";
import { pagesOf, administration as root } from "../testing/people";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
let admin: Person;
beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin.k");
});
afterAll(() => service.close());

const [configure, categories, riskTypes] = [500, 505, 507];

async function roleNamed(name: string, caller = admin, clientId = 12) {
  const found = (await caller.call(root, "manageRole", { clientId })).manageRole?.find(
    ({ role }) => role.roleName === name,
  );
  if (!found) throw new Error(`There is no role ${name}.`);
  return { ...found.role, menus: found.menuList.split(",").filter(Boolean).map(Number) };
}
const saveRole = (roleName: string, roleId = 0, active = "on", clientId = 12) =>
  admin.call(root, "saveOrUpdateRole", {
    userId: 0,
    role: { clientId, clientName: "", roleId, roleName, active },
  });
const grant = (roleId: number, menus: number[]) =>
  admin.call(root, "assignMenuPermissions", { userId: 0, assignedMenus: menus.join(), roleId, managerId: 1 });
const assign = (roleId: number, assignedUsers: string, currentUsers = "") =>
  admin.call(root, "assignRolestoCurrentUsers", { assignedUsers, currentUsers, roleId, userId: 0 });
const permit = (userId: number, menus: number[]) =>
  admin.call(root, "assignUserPermissions", { assignedMenus: menus.join(), managerId: 1, userId });
const opensRiskTypes = async (member: Person) => {
  const body = { userId: -1, clientId: 12, projectId: -1, active: "-1" };
  const answers = (await member.call("restConfigurationWsUrl", "getRiskTypeList", body)).responseCode === 100;
  const shown = await member.call(root, "loadMenus", { userId: 0, managerId: 1, isAdmin: "N" });
  const hasFolder = shown.parentMenuList?.some(({ menuId }) => menuId === configure);
  expect(
    Boolean(hasFolder) && (await pagesOf(member)).includes("riskType"),
    "the menu shows what answers",
  ).toBe(answers);
  return answers;
};

test("a new role opens its pages to its people while it is active", async () => {
  const member = await service.as("reporter.k");
  const { roleId = 0 } = await saveRole("Safety");
  await grant(roleId, [riskTypes]);
  await assign(roleId, "112~111");
  expect(await opensRiskTypes(member)).toBe(true);
  await saveRole("Safety", roleId, "N");
  expect(await opensRiskTypes(member)).toBe(false);
  await saveRole("Safety", roleId);
  await assign(roleId, "111", "112");
  expect(await opensRiskTypes(member)).toBe(false);
  expect((await admin.call(root, "getAssignedUsersByRole", { roleId })).users).toEqual([{ userId: 111 }]);
  expect([(await saveRole(" safety ")).responseCode, (await saveRole(" ")).responseCode]).toEqual([400, 400]);
});

test("own differences outlast a change of the role, which still reaches the rest", async () => {
  const member = await service.as("noor");
  const { roleId, menus } = await roleNamed("Reporter");
  await grant(roleId, [...menus, categories]);
  await permit(131, [65, categories, riskTypes]);
  await grant(roleId, [...menus, 384]);
  expect(await opensRiskTypes(member)).toBe(true);
  expect((await admin.call(root, "getCheckedMenusByUser", { managerId: 1, userId: 131 })).menuList).toBe(
    "65,384,500,507",
  );
  await grant(roleId, [...menus, categories]);
  await permit(131, [65]);
  await grant(roleId, [...menus, riskTypes]);
  expect(await opensRiskTypes(member)).toBe(false);
});

test("a client keeps an administrator who holds both role pages, and nobody changes the own permissions", async () => {
  const { roleId, menus } = await roleNamed("Administrator");
  const operator = await service.as("admin");
  const answers = [
    await grant(
      roleId,
      menus.filter((id) => id !== 523),
    ),
    await saveRole("Administrator", roleId, "N"),
    await assign(roleId, "112", "118"),
    await operator.call(root, "assignUserPermissions", { assignedMenus: "522", managerId: 1, userId: 118 }),
    await permit(118, menus),
    await assign((await roleNamed("Manager")).roleId, "118"),
  ];
  expect(answers.map(({ responseCode }) => responseCode)).toEqual([203, 203, 203, 203, 400, 400]);
  expect(await roleNamed("Administrator")).toMatchObject({ active: "Y", menus });
  expect((await admin.call(root, "getAssignedUsersByRole", { roleId })).users).toEqual([{ userId: 118 }]);
});

test("roles, people and menus that are not the client's are unknown", async () => {
  const foreign = await roleNamed("Reporter", await service.as("admin"), 11);
  const own = await roleNamed("Team Lead");
  const answers = [
    await admin.call(root, "manageRole", { clientId: 11 }),
    await admin.call(root, "loadUsers", { clientId: 11 }),
    await admin.call(root, "getRoles", { clientId: 11, userId: 0 }),
    await admin.call(root, "getAssignedUsersByRole", { roleId: foreign.roleId }),
    await admin.call(root, "getCheckedMenusByUser", { managerId: 1, userId: 101 }),
    await saveRole("Mine", foreign.roleId),
    await saveRole("Mine", 0, "on", 11),
    await grant(foreign.roleId, []),
    await grant(own.roleId, [9999]),
    await assign(foreign.roleId, "112"),
    await assign(own.roleId, "101"),
    await assign(-1, "112"),
    await permit(101, []),
    await permit(-1, []),
  ];
  expect(answers.map(({ responseCode }) => responseCode)).toEqual(answers.map(() => 404));
});
