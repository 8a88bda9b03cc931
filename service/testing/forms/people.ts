import { single } from "../../core/database";
import type { Person } from "../service";
import { formCase } from "./form-case";

const root = "restAdminWsUrl";

async function reporters(who: Person) {
  const { manageRole = [] } = await who.call(root, "manageRole", { clientId: 11 });
  return single(manageRole.filter(({ role }) => role.roleName.startsWith("Reporter")));
}

/** Of the menus, one entry less than before, from the end. */
const without = <Body extends { assignedMenus: string }>(body: Body, place: number) => {
  const removed = body.assignedMenus.split(",").at(place);
  const left = body.assignedMenus.split(",").filter((id) => id !== removed);
  return { ...body, assignedMenus: left.join() };
};

export const peopleForms = [
  // What the office has changed meanwhile stays with a new picture.
  formCase(root, "updateUserDetails", {
    loginName: "reporter",
    async load(who) {
      const { user } = await who.call(root, "loadUserDetailsById", { userId: who.userId, languageId: 1 });
      const { emailId = "", notificationMobile = "" } = user ?? {};
      return { userId: who.userId, emailId: emailId ?? "", notificationMobile: notificationMobile ?? "" };
    },
    theirs: (body) => ({ ...body, notificationMobile: "+12025550143" }),
    own: (body) => body,
  }),
  formCase(root, "assignMenuPermissions", {
    async load(who) {
      const { role, menuList } = await reporters(who);
      return { userId: who.userId, roleId: role.roleId, managerId: 1, assignedMenus: menuList };
    },
    theirs: (body) => without(body, 0),
    own: (body) => without(body, -1),
  }),
  formCase(root, "assignUserPermissions", {
    async load(who) {
      const { menuList = "" } = await who.call(root, "getCheckedMenusByUser", { managerId: 1, userId: 102 });
      return { userId: 102, managerId: 1, assignedMenus: menuList };
    },
    theirs: (body) => without(body, 0),
    own: (body) => without(body, -1),
  }),
  formCase(root, "saveOrUpdateRole", {
    load: async (who) => ({ userId: who.userId, role: (await reporters(who)).role }),
    theirs: ({ role, ...body }) => ({ ...body, role: { ...role, active: "N" } }),
    own: ({ role, ...body }) => ({ ...body, role: { ...role, roleName: "Reporters" } }),
  }),
];
