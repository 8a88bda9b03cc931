import { type Static, type TObject, Type } from "@sinclair/typebox";
import { endpoint, Flag, formEndpoint, Id, list, maybe, nullable, Text } from "../endpoint";
import type { LeastRole } from "../pages";
import { AnyText, IdList } from "./fields";

/** `leastRole` is what its page needs, or a folder's least demanding page. */
const menu = Type.Object({
  menuId: Id,
  menuName: AnyText,
  parentMenuId: Id,
  leastRole: Type.Unsafe<LeastRole>(AnyText),
});
/** Missing where anybody may be meant. */
const holderRoles = maybe(list(Type.Unsafe<LeastRole>(AnyText)));
export type OfferedMenu = Static<typeof menu>;
const module = Type.Object({ managerId: Id, managerName: AnyText });
const role = { clientId: Id, clientName: Text(), roleId: Id, roleName: Text(100), active: Text(2) };
const roleRow = Type.Object({
  role: Type.Object(role),
  module: nullable(module),
  menuList: AnyText,
  menu: list(menu),
  /** How many people have it. */
  holders: Id,
  /** The roles of those whom a built-in role is for. */
  holderRoles,
});
export type RoleRow = Static<typeof roleRow>;

export const rolePages = ["manageRole", "manageUserPermission"] as const;
const editsRoles = { pages: ["manageRole"] } as const;
const permits = { pages: ["manageUserPermission"] } as const;
const result = Type.Boolean();
const ticks = { assignedMenus: IdList(), managerId: Id };
export type Ticks = Static<TObject<typeof ticks>>;

export const roles = {
  manageRole: endpoint(editsRoles, { clientId: Id }, { manageRole: list(roleRow) }),
  /** The role id 0 adds one. `active` is "on" or "Y" for an active role. */
  saveOrUpdateRole: formEndpoint(editsRoles, { userId: Id, role: Type.Object(role) }, { result, roleId: Id }),
  assignMenuPermissions: formEndpoint(editsRoles, { userId: Id, roleId: Id, ...ticks }, { result }),
  assignMenuByRole: endpoint(editsRoles, { roleId: Id }, { result }),
  getManagers: endpoint(
    [editsRoles, permits],
    { clientId: Id, userId: Id, isAdmin: Flag },
    { managerList: list(module) },
  ),
  getMenusByManager: endpoint([editsRoles, permits], { managerId: Id }, { menuRoles: list(menu) }),
  getRoles: endpoint(
    permits,
    { clientId: Id, userId: Id },
    { menuRoles: list(Type.Object({ roleId: Id, roleName: AnyText })) },
  ),
  /** Everybody of a client, or the first `limit` of those who match; `total` counts all of them. */
  loadUsers: endpoint(
    permits,
    {
      clientId: Id,
      word: maybe(Text(200)),
      /** With `holds`, only those who have this role ("Y") or do not ("N"). */
      roleId: maybe(Id),
      holds: maybe(Flag),
      limit: maybe(Id),
    },
    { users: list(Type.Object({ userId: Id, userName: AnyText })), total: Id },
  ),
  getAssignedUsersByRole: endpoint(permits, { roleId: Id }, { users: list(Type.Object({ userId: Id })) }),
  /**
   * `assignedUsers` hold the role afterwards, `currentUsers` do not, and `others` tells of everybody whom neither names;
   * without it, they stay as they are. `keptUsers` counts those left as they were.
   */
  assignRolestoCurrentUsers: endpoint(
    permits,
    {
      assignedUsers: IdList(1_000_000),
      currentUsers: IdList(1_000_000),
      others: maybe(Type.Union([Type.Literal("assigned"), Type.Literal("current")])),
      roleId: Id,
      userId: Id,
    },
    { keptUsers: Type.Integer() },
  ),
  getCheckedMenusByUser: endpoint(permits, { managerId: Id, userId: Id }, { menuList: AnyText, holderRoles }),
  assignUserPermissions: formEndpoint(permits, { userId: Id, ...ticks }, {}),
};
