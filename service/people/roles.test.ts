/*
 * Calls the role endpoints as a browser would and checks what people can then see and open. All
 * tests share one started service and its data, and run in order, so roles and grants made by one
 * are still there for the next. For that reason tests create roles under names of their own, and
 * those that change an account's flags directly in the database set them back. The small helpers
 * wrap the requests, so that the tests read as a sequence of grants, assignments and checks.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { account } from "../tables/people";
import { pagesOf, administration as root } from "../testing/people";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
/**
 * This is account 118 of client 12, the one that moves of everybody have to leave out.
 */
let admin: Person;
beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin.k");
});
afterAll(() => service.close());

const [folder, helpDesk, manual, inviteCodes] = [640, 641, 642, 502];

/**
 * Throws if the name is missing, so that a test fails here and not later on an undefined id.
 * Filtering by Boolean matters for a role without menus: splitting an empty list gives one empty
 * string, which would become menu 0.
 */
async function roleNamed(name: string, caller = admin, clientId = 12) {
  const found = (await caller.call(root, "manageRole", { clientId })).manageRole?.find(
    ({ role }) => role.roleName === name,
  );
  if (!found) throw new Error(`There is no role ${name}.`);
  return {
    ...found.role,
    holders: found.holders,
    menus: found.menuList.split(",").filter(Boolean).map(Number),
  };
}
/**
 * Role id 0 creates a role, another id changes that one. The form sends "on" for an active role;
 * "N" switches it off.
 */
const saveRole = (roleName: string, roleId = 0, active = "on", clientId = 12) =>
  admin.call(root, "saveOrUpdateRole", {
    userId: 0,
    role: { clientId, clientName: "", roleId, roleName, active },
  });
/**
 * The list is the role's complete set of menus, so a test that wants to add one has to send the
 * earlier ones too.
 */
const grant = (roleId: number, menus: number[]) =>
  admin.call(root, "assignMenuPermissions", { userId: 0, assignedMenus: menus.join(), roleId, managerId: 1 });
/**
 * Ids are joined by "~". The first list is to have the role, the second is to be without it;
 * people in neither stay as they are.
 */
const assign = (roleId: number, assignedUsers: string, currentUsers = "") =>
  admin.call(root, "assignRolestoCurrentUsers", { assignedUsers, currentUsers, roleId, userId: 0 });
const holdersOf = async (roleId: number) =>
  (await admin.call(root, "loadUsers", { clientId: 12, roleId, holds: "Y" })).users?.map(
    ({ userId }) => userId,
  );
const permit = (userId: number, menus: number[]) =>
  admin.call(root, "assignUserPermissions", { assignedMenus: menus.join(), managerId: 1, userId });
/**
 * Asks the endpoint itself and then the menus, and fails if the two disagree. The folder and the
 * page must both be shown exactly when the help desk answers, so each use of this helper also
 * checks that no menu leads to a refusal.
 */
const opensHelpDesk = async (member: Person) => {
  const answers = (await member.call(root, "getHelpDesk", {})).responseCode === 100;
  const shown = await member.call(root, "loadMenus", { userId: 0, managerId: 1, isAdmin: "N" });
  const hasFolder = shown.parentMenuList?.some(({ menuId }) => menuId === folder);
  expect(
    Boolean(hasFolder) && (await pagesOf(member)).includes("helpdesk"),
    "the menu shows what answers",
  ).toBe(answers);
  return answers;
};

test("a new role opens its pages to its people while it is active", async () => {
  const member = await service.as("reporter.k");
  const { roleId = 0 } = await saveRole("Safety");
  await grant(roleId, [helpDesk]);
  await assign(roleId, "112~111");
  expect(await opensHelpDesk(member)).toBe(true);
  const offered = async () =>
    (await admin.call(root, "getRoles", { clientId: 12, userId: 0 })).menuRoles?.map((role) => role.roleName);
  expect(await offered()).toContain("Safety");
  // Switching the role off closes the page although 112 still holds it.
  await saveRole("Safety", roleId, "N");
  expect(await offered()).not.toContain("Safety");
  expect(await opensHelpDesk(member)).toBe(false);
  // The role is active again before 112 is taken out, so the closed page that follows is due to
  // the lost role and not to the inactive one.
  await saveRole("Safety", roleId);
  await assign(roleId, "111", "112");
  expect(await opensHelpDesk(member)).toBe(false);
  expect(await holdersOf(roleId)).toEqual([111]);
  expect((await admin.call(root, "getAssignedUsersByRole", { roleId })).users).toEqual([{ userId: 111 }]);
  expect((await admin.call(root, "getAssignedUsersByRole", { roleId: -1 })).users).toEqual([]);
  // Case and outer spaces do not make a name different, and a name of spaces alone counts as
  // empty.
  expect([(await saveRole(" safety ")).responseCode, (await saveRole(" ")).responseCode]).toEqual([400, 400]);
});

test("of many people a role's lists show those who are searched, and everybody moves at once", async () => {
  const { roleId = 0 } = await saveRole("Wardens");
  await assign(roleId, "111");
  const users = async (more: object) => {
    const answer = await admin.call(root, "loadUsers", { clientId: 12, roleId, ...more });
    return { ids: answer.users?.map(({ userId }) => userId), total: answer.total };
  };
  const all = await users({});
  expect(await users({ holds: "Y", limit: 5 })).toEqual({ ids: [111], total: 1 });
  // Only two people come back, but the total covers all who lack the role: everybody except 111.
  expect(await users({ holds: "N", limit: 2 })).toMatchObject({ total: (all.total ?? 0) - 1 });
  // Word order, case and the comma make no difference to the search.
  const noor = await users({ word: "de Vries, NOOR", limit: 5 });
  expect(noor.ids).toContain(131);
  expect(noor.total).toBeLessThan(all.total ?? 0);
  // As the list shows her, which tells apart two people of one name.
  expect((await users({ word: "Noor de Vries (noor)", limit: 5 })).ids).toEqual([131]);

  // Only 131 is named. The service itself puts everybody else on the assigned side.
  const moved = { assignedUsers: "", currentUsers: "131", others: "assigned", roleId, userId: 0 } as const;
  expect((await admin.call(root, "assignRolestoCurrentUsers", moved)).responseCode).toBe(100);
  // The administrator is left without the role too, because the own account is skipped in a move.
  const kept = [131, admin.userId];
  expect((await users({ holds: "N" })).ids?.toSorted()).toEqual(kept.toSorted());
});

test("own differences outlast a change of the role, which still reaches the rest", async () => {
  const member = await service.as("noor");
  const { roleId, menus } = await roleNamed("Reporter");
  await grant(roleId, [...menus, manual]);
  // Saved as differences from the role at this moment: 641 is an addition, while 642 is in the
  // role already and so is no difference.
  await permit(131, [65, manual, helpDesk]);
  await grant(roleId, [...menus, 545]);
  expect(await opensHelpDesk(member)).toBe(true);
  // 545 arrives through the role and 641 stays as her own. 642 is gone, since she had it only from
  // the role.
  expect((await admin.call(root, "getCheckedMenusByUser", { managerId: 1, userId: 131 })).menuList).toBe(
    "65,540,545,640,641",
  );

  // Whoever could use all of a folder and loses it gets nothing that a role adds there later.
  const isMember = eq(account.id, 131);
  // Makes her an administrator for a while, so that the folder's entries are all usable when they
  // are taken away.
  await service.db.update(account).set({ isAdmin: true, userTypeId: 3 }).where(isMember);
  await grant(roleId, [...menus, manual]);
  await permit(131, [65]);
  await grant(roleId, [...menus, helpDesk]);
  expect(await opensHelpDesk(member)).toBe(false);
  // Back to a reporter, as the tests after this one expect.
  await service.db.update(account).set({ isAdmin: false, userTypeId: 1 }).where(isMember);
});

test("an entry that would not work for a person does not count, until the person's user type fits", async () => {
  const ofUser = async (userId: number) =>
    (await admin.call(root, "getCheckedMenusByUser", { managerId: 1, userId })).menuList
      ?.split(",")
      .map(Number);
  const { menuRoles = [] } = await admin.call(root, "getMenusByManager", { managerId: 1 });
  const all = menuRoles.map(({ menuId }) => menuId);
  const { roleId = 0 } = await saveRole("Everything");
  // The role now holds every entry of the module, including those that a reporter's user type
  // cannot use.
  await grant(roleId, all);
  await assign(roleId, "112");
  const member = await service.as("reporter.k");
  expect(await pagesOf(member)).toContain("helpdesk");
  for (const page of ["inbox", "category", "manageInviteCode", "reports"])
    expect(await pagesOf(member)).not.toContain(page);
  expect(await ofUser(112)).not.toContain(inviteCodes);

  // Taking the usable entries of a folder away leaves the others to a later administrator.
  await permit(112, [65, inviteCodes]);
  // 502 was ticked as well, but does not count for a reporter, so 65 alone is reported.
  expect(await ofUser(112)).toEqual([65]);
  expect(await pagesOf(member)).toEqual(["voxtrel"]);
  await service.db.update(account).set({ isAdmin: true, userTypeId: 3 }).where(eq(account.id, 112));
  // The role's entry was there all along and begins to work once the user type fits.
  expect(await pagesOf(member)).toContain("manageInviteCode");
  await service.db.update(account).set({ isAdmin: false, userTypeId: 1 }).where(eq(account.id, 112));
});

test("a client keeps an administrator who holds both role pages, and nobody changes the own permissions", async () => {
  const { roleId, menus } = await roleNamed("Administrator");
  const operator = await service.as("admin");
  // The calls are awaited one after another. Each must be refused without a trace, or the next
  // would start from a changed role.
  const answers = [
    await grant(
      roleId,
      menus.filter((id) => id !== 523),
    ),
    await saveRole("Administrator", roleId, "N"),
    await assign(roleId, "", "118"),
    await operator.call(root, "assignUserPermissions", { assignedMenus: "522", managerId: 1, userId: 118 }),
    await permit(118, menus),
    await assign((await roleNamed("Manager")).roleId, "118"),
  ];
  expect(answers.map(({ responseCode }) => responseCode)).toEqual(answers.map(() => 400));
  // Separates the two reasons for a refusal. Dropping 523, switching the role off and leaving 118
  // with 522 alone would each cost the client its last full administrator. The other three fail
  // because 118 acts on the own account.
  const isLast = answers.map(({ messageKey }) => messageKey === "people_lastAdministrator");
  expect(isLast).toEqual([true, true, false, true, false, false]);
  expect(await roleNamed("Administrator")).toMatchObject({ active: "Y", menus });
  expect(await holdersOf(roleId)).toEqual([118]);
});

test("moving everybody leaves out the own record, and no role is taken from all at once", async () => {
  const { roleId = 0 } = await saveRole("Visitors");
  const all =
    (await admin.call(root, "loadUsers", { clientId: 12 })).users?.map(({ userId }) => userId) ?? [];
  // The request succeeds for the others and reports the one account it left alone, 118.
  expect(await assign(roleId, all.join("~"))).toMatchObject({ responseCode: 100, keptUsers: 1 });
  expect((await holdersOf(roleId))?.sort()).toEqual(all.filter((id) => id !== 118).sort());
  // 118 is in the list but holds nothing, so those leaving are exactly all the holders, which is
  // refused.
  expect((await assign(roleId, "", all.join("~"))).responseCode).toBe(203);
  expect(await holdersOf(roleId)).toHaveLength(all.length - 1);
  // One remaining holder is enough for the same mass removal to pass.
  expect((await assign(roleId, "112", all.filter((id) => id !== 112).join("~"))).responseCode).toBe(100);
  expect(await holdersOf(roleId)).toEqual([112]);
  // Taking the role from its sole holder is allowed.
  expect((await assign(roleId, "", "112")).responseCode).toBe(100);
});

test("inactive people are not listed, and do not count among those who keep a role", async () => {
  const { roleId = 0 } = await saveRole("Leavers");
  await assign(roleId, "111~112~115");
  const set = (active: boolean) => service.db.update(account).set({ active }).where(eq(account.id, 115));
  // Registered before the change, so that 115 becomes active again even if an expectation fails.
  onTestFinished(async () => void (await set(true)));
  await set(false);
  expect((await holdersOf(roleId))?.toSorted()).toEqual([111, 112]);
  expect(await roleNamed("Leavers")).toMatchObject({ holders: 2 });
  // 115 still has the role but is inactive, so 111 and 112 count as all its holders.
  expect((await assign(roleId, "", "111~112")).responseCode).toBe(203);
});

test("roles, people and menus that are not the client's are unknown", async () => {
  // Client 11 is read through the operator to get a role id that really exists. The 404 answers
  // below then show that the client matters, not just a missing id.
  const foreign = await roleNamed("Reporter", await service.as("admin"), 11);
  const own = await roleNamed("Team Lead");
  const answers = [
    await admin.call(root, "manageRole", { clientId: 11 }),
    await admin.call(root, "loadUsers", { clientId: 11 }),
    await admin.call(root, "getRoles", { clientId: 11, userId: 0 }),
    await admin.call(root, "loadUsers", { clientId: 12, roleId: foreign.roleId, holds: "Y" }),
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
