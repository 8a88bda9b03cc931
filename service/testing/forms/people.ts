/*
 * Builds the cases for saving people, a user's own details, roles and menu permissions. Each load
 * fetches the stored record and turns it into a save body, and theirs and own make separate
 * changes to it. Menus and superiors travel as comma-joined ids, so small helpers take one id out
 * or put one in and leave the others alone.
 */
import { unshownFields } from "../../../contract/member-rules";
import { single } from "../../core/database";
import { anyCriteria } from "../people";
import type { Person } from "../service";
import { formCase } from "./form-case";

const root = "restAdminWsUrl";

/**
 * Matches by the start of the name, so "Reporter" still finds the role once own has renamed it to
 * "Reporters".
 */
async function roleNamed(who: Person, name: string) {
  const { manageRole = [] } = await who.call(root, "manageRole", { clientId: 11 });
  return single(manageRole.filter(({ role }) => role.roleName.startsWith(name)));
}

const [reportIncident, messages] = [65, 386];
/** With one menu entry less. */
const without = <Body extends { assignedMenus: string }>(body: Body, removed: number) => {
  // Compares whole ids, so removing 65 from "65,165,386" leaves "165,386". An id that is not in
  // the list changes nothing.
  const left = body.assignedMenus.split(",").filter((id) => id !== String(removed));
  return { ...body, assignedMenus: left.join() };
};

type Edited = { poi: { reportToStr: string | null } };
const withSuperior = <Body extends Edited>(body: Body, id: number) => {
  // Splitting an empty string gives one empty entry, which the filter drops, so null or "" with
  // 103 becomes "103" without a stray comma. The sort compares text, not numbers: 103 comes before
  // 99.
  const reportToStr = [...(body.poi.reportToStr ?? "").split(",").filter(Boolean), id].sort().join();
  return { ...body, poi: { ...body.poi, reportToStr } };
};

/**
 * Has no cellPhone, which theirs changes, so the two edits of a person meet only in reportToStr.
 */
const otherPerson = {
  gender: "M",
  dob: "02/28/1990",
  email: "eriksen@norvale.example",
  homePhone: "+12025550144",
  workPhone: "+12025550145",
  classId: "1008",
  grade: "2",
};

export const peopleForms = [
  formCase("restConfigurationWsUrl", "savePoi", {
    async load(who) {
      const scope = { userId: who.userId, clientId: -1, projectId: -1 };
      const criteria = { ...anyCriteria, active: "-1", searchWord: "%eriksen%" };
      const { poi: [listed] = [] } = await who.call("restConfigurationWsUrl", "getPois", criteria);
      // The search only supplies the id. The full record needs this second call, with 0 if nobody
      // was found.
      const asked = { ...scope, languageId: 1, poiID: listed?.poiId ?? 0 };
      const { poi = [] } = await who.call("restConfigurationWsUrl", "getPoiDetailsByPoiId", asked);
      const { reportToId: reportToStr, poiId, active, firstName, lastName, ...record } = single(poi);
      const { middleName, gender, address1, email, cellPhone, classId, grade, isAdmin } = record;
      const unshown = Object.fromEntries(unshownFields.map((field) => [field, record[field]]));
      const names = { poiId, active, firstName, middleName, lastName, gender };
      const more = { address1, email, cellPhone, classId, grade, isAdmin, loginTypeId: "", reportToStr };
      // Later spreads win: a field that is also in names or more takes its value from there, and
      // age is blank even if the record has one.
      return { ...scope, poi: { ...unshown, age: "", ...names, ...more } };
    },
    theirs: (body) => withSuperior({ ...body, poi: { ...body.poi, cellPhone: "+12025550143" } }, 103),
    own: (body) => withSuperior({ ...body, poi: { ...body.poi, ...otherPerson } }, 105),
  }),
  // What the office has changed meanwhile stays with a new picture.
  formCase(root, "updateUserDetails", {
    loginName: "reporter",
    async load(who) {
      const { user } = await who.call(root, "loadUserDetailsById", { userId: who.userId, languageId: 1 });
      // The defaults here replace undefined only. A stored null passes through them and becomes ""
      // in the line below.
      const { emailId = "", notificationMobile = "" } = user ?? {};
      return { userId: who.userId, emailId: emailId ?? "", notificationMobile: notificationMobile ?? "" };
    },
    theirs: (body) => ({ ...body, notificationMobile: "+12025550143" }),
    own: (body) => body,
  }),
  formCase(root, "assignMenuPermissions", {
    async load(who) {
      const { role, menuList } = await roleNamed(who, "Team Lead");
      return { userId: who.userId, roleId: role.roleId, managerId: 1, assignedMenus: menuList };
    },
    theirs: (body) => without(body, reportIncident),
    own: (body) => without(body, messages),
  }),
  formCase(root, "assignUserPermissions", {
    async load(who) {
      // Reads and later saves the menus of user 103, not those of the caller.
      const { menuList = "" } = await who.call(root, "getCheckedMenusByUser", { managerId: 1, userId: 103 });
      return { userId: 103, managerId: 1, assignedMenus: menuList };
    },
    theirs: (body) => without(body, reportIncident),
    own: (body) => without(body, messages),
  }),
  formCase(root, "saveOrUpdateRole", {
    load: async (who) => ({ userId: who.userId, role: (await roleNamed(who, "Reporter")).role }),
    theirs: ({ role, ...body }) => ({ ...body, role: { ...role, active: "N" } }),
    own: ({ role, ...body }) => ({ ...body, role: { ...role, roleName: "Reporters" } }),
  }),
];
