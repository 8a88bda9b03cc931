import { and, eq } from "drizzle-orm";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { closeSessions } from "../identity/sessions";
import { changeOwn, type Own } from "../requests/scope";
import { securityAnswer } from "../tables/credentials";
import { department } from "../tables/lookup-lists";
import { accountRole } from "../tables/menus";
import { account, accountProject } from "../tables/people";
import { setCompanies } from "./companies";
import { type Member, memberOfAccount } from "./load-members";
import { builtInRoleOf, builtInRoles, hasAdministrator, type UserTypeCode, userTypeIds } from "./members";
import { replaceSuperiors } from "./superiors";

const unknownEntry = () =>
  new Refusal(203, "Please select grade and department.", {
    messageKey: "userlist_classgradeselectvalidatoin",
  });

export function userTypeCodeOf(id: number): UserTypeCode {
  const [code] = Object.entries(userTypeIds).find(([, known]) => known === id) ?? [];
  if (!code) throw unknownEntry();
  return code as UserTypeCode;
}

/** An inactive department stays with its people, and takes no new ones. */
export async function assertDepartment(db: Db, clientId: number, id: number, members: Member[] = []) {
  const [found] = await db
    .select()
    .from(department)
    .where(and(eq(department.id, id), eq(department.clientId, clientId)));
  const isTheirs = members.length > 0 && members.every(({ departmentId }) => departmentId === id);
  if (!found || !(found.active || isTheirs)) throw unknownEntry();
}

/**
 * Only a manager can be an administrator, and neither an employee nor an administrator is a stakeholder, who reads praise
 * alone. The built-in role follows, and other roles stay. True for somebody who has to choose a new password, and whom the
 * caller mails the link.
 */
export async function setUserType(
  tx: Db,
  member: Member,
  code: UserTypeCode,
  { isAdmin: hasFlag = member.isAdmin, isStakeholder: joined = member.isStakeholder && code !== "ST" } = {},
) {
  const isAdmin = hasFlag && code === "HM";
  const isStakeholder = joined && !isAdmin;
  const flags = { isAdmin, isStakeholder };
  if (
    member.userTypeId === userTypeIds[code] &&
    member.isAdmin === isAdmin &&
    member.isStakeholder === isStakeholder
  )
    return false;
  const changed = await changeOwn(tx, account, member, { userTypeId: userTypeIds[code], ...flags });
  const isRaised = userTypeIds[code] > member.userTypeId || (isAdmin && !member.isAdmin);
  // Whoever merely opened a link may not have typed the password, and now gets rights over others.
  const choosesAnew = isRaised && changed.hasLinkPassword;
  if (choosesAnew) {
    const noPassword = { passwordHash: null, hasLinkPassword: false, hasSecurityQuestions: false };
    await changeOwn(tx, account, member, noPassword);
    await tx.delete(securityAnswer).where(eq(securityAnswer.accountId, member.id));
  }
  // Whoever has proved no address does so at the next sign-in, and has no more rights until then.
  if (choosesAnew || (isRaised && !member.provedEmail)) await closeSessions(tx, [member.id]);
  const roleId = await builtInRoles(tx, [member.clientId]);
  const before = roleId(member.clientId, builtInRoleOf(userTypeCodeOf(member.userTypeId), member));
  const after = roleId(member.clientId, builtInRoleOf(code, flags));
  if (before === after) return choosesAnew;
  await tx
    .delete(accountRole)
    .where(and(eq(accountRole.accountId, member.id), eq(accountRole.roleId, before)));
  await tx.insert(accountRole).values({ accountId: member.id, roleId: after }).onConflictDoNothing();
  return choosesAnew;
}

/**
 * Company, superiors and user type come together from whoever invites somebody, and replace the earlier ones. With less than
 * was entered nothing changes. True where it did.
 */
export async function takePosition(
  tx: Db,
  { id, clientId }: Own,
  projectId: number,
  code: UserTypeCode,
  superiorIds: number[],
) {
  const member = await memberOfAccount(tx, id);
  const isThere = eq(accountProject.projectId, projectId);
  const isHeld = (await tx.$count(accountProject, and(eq(accountProject.accountId, id), isThere))) > 0;
  const isSameType = member.userTypeId === userTypeIds[code] && !member.isStakeholder;
  if (member.userTypeId > userTypeIds[code] || (isSameType && isHeld)) return false;
  const isFirstManager = code === "HM" && !(await hasAdministrator(tx, clientId));
  await setUserType(tx, member, code, {
    isAdmin: member.isAdmin || isFirstManager,
    isStakeholder: false,
  });
  await setCompanies(tx, member, [projectId]);
  await replaceSuperiors(tx, [id], superiorIds);
  return true;
}
