/*
 * Answers the administration requests about roles, their menus and their holders. Handlers that
 * concern a client, a role or an account first look it up as one the caller administers, and go on
 * with the client id found there. Reads then query directly, while writes run inside
 * `changeRights`, which passes them the transaction to use. Menus are stored for the role and
 * looked up through it, so changing a role needs no update of the people who hold it.
 */
import { and, asc, eq, inArray, sql } from "drizzle-orm";
import type { RequestOf } from "../../contract/endpoint";
import type { people } from "../../contract/people";
import type { RoleRow } from "../../contract/people/roles";
import { type Db, single } from "../core/database";
import { unlessDuplicate } from "../core/records";
import { Refusal } from "../core/refusal";
import { flag, oneLine } from "../core/text";
import { rolesOf } from "../requests/access";
import type { Rank } from "../requests/caller";
import type { Handlers } from "../requests/endpoints";
import { saveForm } from "../requests/forms";
import { ALL, administeredClient, administeredRow } from "../requests/scope";
import { client } from "../tables/clients";
import { accountRole, type BuiltInRole, role, roleMenu } from "../tables/menus";
import { account } from "../tables/people";
import { changeRights } from "./last-administrator";
import { menusInUse, menusOfModule, modules, setOwnMenus, setRoleMenus } from "./menus";
import { userTypeCodeOf } from "./position";
import { assertTouchable } from "./reach";
import { moveUsers, splitOf, usersOf } from "./role-users";

/**
 * Refers to the `accountRole` row of the query around it, so it works only inside one. It keeps
 * the number of holders in line with the lists, which leave out inactive people too.
 */
const isHeldByActive = sql`exists (select from ${account} where ${account.id} = ${accountRole.accountId} and ${account.active})`;

/**
 * Inactive roles are included; a caller that does not want them has to filter.
 */
const rolesIn = (db: Db, clientId: number) =>
  db
    .select({
      clientId: client.id,
      clientName: client.name,
      roleId: role.id,
      roleName: role.name,
      active: role.active,
      builtIn: role.builtIn,
      holders: db.$count(accountRole, and(eq(accountRole.roleId, role.id), isHeldByActive)),
    })
    .from(role)
    .innerJoin(client, eq(client.id, role.clientId))
    .where(eq(role.clientId, clientId))
    .orderBy(asc(role.name));

/** For whom the built-in roles are. */
const ranks: Record<BuiltInRole, Rank> = {
  reporter: { userTypeCode: "ST", isAdmin: false, isStakeholder: false },
  stakeholder: { userTypeCode: "ST", isAdmin: false, isStakeholder: true },
  teamLead: { userTypeCode: "TH", isAdmin: false, isStakeholder: false },
  stakeholderRespondent: { userTypeCode: "TH", isAdmin: false, isStakeholder: true },
  manager: { userTypeCode: "HM", isAdmin: false, isStakeholder: false },
  administrator: { userTypeCode: "HM", isAdmin: true, isStakeholder: false },
};

/**
 * `rolesOf` works with the code of a user type, while the account stores its id.
 */
const rolesOfAccount = ({ userTypeId, ...member }: typeof account.$inferSelect) =>
  rolesOf({ ...member, userTypeCode: userTypeCodeOf(userTypeId) });

/** A role's module is that of its menus. One without menus gets the first, so that some can be ticked. */
async function roleRows(db: Db, clientId: number): Promise<RoleRow[]> {
  const roles = await rolesIn(db, clientId);
  const grants = await db
    .select()
    .from(roleMenu)
    .where(
      inArray(
        roleMenu.roleId,
        roles.map(({ roleId }) => roleId),
      ),
    )
    .orderBy(asc(roleMenu.menuId));
  // Loads each module's menus once for all roles. `Promise.all` keeps the order of the modules, on
  // which the fallback to the first one rests.
  const offers = await Promise.all(
    (await modules(db)).map(async (module) => ({ module, menu: await menusOfModule(db, module.managerId) })),
  );
  return roles.map(({ builtIn, holders, ...found }) => {
    const granted = grants.filter(({ roleId }) => roleId === found.roleId).map(({ menuId }) => menuId);
    // A role with menu 641 gets the first module that offers 641. A single match is enough, so a
    // role with menus of several modules would show the earliest of them.
    const offer =
      offers.find(({ menu }) => menu.some(({ menuId }) => granted.includes(menuId))) ?? single(offers);
    // A role without menus has an empty `menuList`. `holderRoles` is set for built-in roles only,
    // since the holders of other roles can be of different ranks.
    return {
      role: { ...found, active: flag(found.active) },
      menuList: granted.join(),
      ...offer,
      holders,
      holderRoles: builtIn ? rolesOf(ranks[builtIn]) : undefined,
    };
  });
}

type SentRole = RequestOf<typeof people.restAdminWsUrl.saveOrUpdateRole>;

/**
 * Only the name and the active flag are taken from the request; a client name sent along is not
 * stored. "on" and "Y" mean active, and whatever else is sent, such as "N", means inactive.
 */
const roleForm = {
  valuesOf: ({ role: { roleName, active } }: Pick<SentRole, "role">) => ({
    name: oneLine(roleName),
    active: ["on", "Y"].includes(active),
  }),
  // Runs on the cleaned name, so one of spaces alone is refused as well. A missing name passes.
  check({ name }: { name?: string }) {
    if (name === "") throw new Refusal(400, "Please enter a role name.");
  },
};

async function saveRole(tx: Db, clientId: number, body: SentRole): Promise<number> {
  // Left unawaited on purpose: `unlessDuplicate` needs the promise itself to turn a clash of names
  // into a readable refusal.
  const saved = saveForm(tx, role, { id: body.role.roleId, clientId }, body, roleForm);
  return (await unlessDuplicate(saved, { code: 400, message: "A role of this name already exists." })).id;
}

export const roleHandlers = {
  // No single client is chosen with `ALL`, so the list is empty and no client is looked up.
  manageRole: async ({ db, caller, body }) => ({
    manageRole:
      body.clientId === ALL ? [] : await roleRows(db, await administeredClient(db, caller, body.clientId)),
  }),
  // The role is looked up by its id together with the checked client, so an id that belongs to
  // another client is not found.
  saveOrUpdateRole: async ({ db, caller, body }) => {
    const clientId = await administeredClient(db, caller, body.role.clientId);
    return {
      result: true,
      roleId: await changeRights(db, clientId, (tx) => saveRole(tx, clientId, body)),
    };
  },
  // The request names no client, so the one to guard is read from the role.
  assignMenuPermissions: async ({ db, caller, body }) => {
    const { id, clientId } = await administeredRow(db, caller, role, body.roleId);
    await changeRights(db, clientId, (tx) => setRoleMenus(tx, id, body));
    return { result: true };
  },
  // People get their menus from their roles at every request: there is nothing to copy.
  assignMenuByRole: async ({ db, caller, body }) => ({
    result: Boolean(await administeredRow(db, caller, role, body.roleId)),
  }),
  getManagers: async ({ db }) => ({ managerList: await modules(db) }),
  getMenusByManager: async ({ db, body }) => ({ menuRoles: await menusOfModule(db, body.managerId) }),
  // Offers active roles only, unlike `manageRole`, where an inactive one must stay visible to be
  // switched on again.
  getRoles: async ({ db, caller, body }) => {
    const roles = await rolesIn(db, await administeredClient(db, caller, body.clientId));
    return { menuRoles: roles.filter(({ active }) => active) };
  },
  loadUsers: async ({ db, caller, body }) => {
    const clientId = await administeredClient(db, caller, body.clientId);
    // An id of 0 or none skips the lookup and stays falsy, which `usersOf` takes as no filter by
    // role.
    const roleId = body.roleId && (await administeredRow(db, caller, role, body.roleId)).id;
    return usersOf(db, clientId, { ...body, roleId });
  },
  getAssignedUsersByRole: async ({ db, caller, body }) => {
    if (body.roleId === ALL) return { users: [] };
    const { id, clientId } = await administeredRow(db, caller, role, body.roleId);
    return usersOf(db, clientId, { roleId: id, holds: "Y" });
  },
  // The split is made inside the callback, so that everybody who is added to a list is read in the
  // same transaction that moves them.
  assignRolestoCurrentUsers: async ({ db, caller, body }) => {
    const chosen = await administeredRow(db, caller, role, body.roleId);
    return changeRights(db, chosen.clientId, async (tx) =>
      moveUsers(tx, caller, chosen, await splitOf(tx, chosen.clientId, body)),
    );
  },
  getCheckedMenusByUser: async ({ db, caller, body }) => {
    const member = await administeredRow(db, caller, account, body.userId);
    const holderRoles = rolesOfAccount(member);
    // These are the entries in effect for the person, from roles and own differences together, not
    // just those set for the account.
    const held = await menusInUse(db, member.id, body.managerId, holderRoles);
    return { menuList: held.join(), holderRoles };
  },
  assignUserPermissions: async ({ db, caller, body }) => {
    const member = await administeredRow(db, caller, account, body.userId);
    // Comes before `changeRights`, so a refusal, as for the own account, happens before anything
    // is written.
    assertTouchable(caller, member);
    await changeRights(db, member.clientId, (tx) => setOwnMenus(tx, member.id, body, rolesOfAccount(member)));
    return {};
  },
} satisfies Partial<Handlers<typeof people>["restAdminWsUrl"]>;
