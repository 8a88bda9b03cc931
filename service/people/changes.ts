import { and, eq, inArray, or, sql } from "drizzle-orm";
import { isQuiteOther } from "../../contract/same-person";
import { type Db, intArray, single } from "../core/database";
import { deleteWaiting } from "../core/outbox";
import { notFound, Refusal } from "../core/refusal";
import { isTaken } from "../identity/named-accounts";
import { closeSessions } from "../identity/sessions";
import { changeOwn, type Own, ownRow } from "../requests/scope";
import { securityAnswer } from "../tables/credentials";
import { department } from "../tables/lookup-lists";
import { accountRole } from "../tables/menus";
import { account, accountProject, person, reportsTo } from "../tables/people";
import { pushDevice } from "../tables/sign-in";
import { setCompanies } from "./companies";
import { ofItsAccount } from "./list";
import { lockAddresses } from "./matching";
import { builtInRoleOf, builtInRoles, hasAdministrator, type UserTypeCode, userTypeIds } from "./members";
import { isSuperiorIn } from "./pick-lists";
import { assertTouchable, isReached, isSeen, type Reach } from "./reach";

export const memberColumns = {
  id: account.id,
  active: account.active,
  userName: account.userName,
  personId: person.id,
  clientId: account.clientId,
  userTypeId: account.userTypeId,
  isAdmin: account.isAdmin,
  isOperator: account.isOperator,
  isStakeholder: account.isStakeholder,
  emailId: account.emailId,
  notificationMobile: account.notificationMobile,
  provedEmail: account.provedEmail,
  departmentId: person.departmentId,
};

/** The people of these record ids. One whom the caller does not see refuses them all. */
export async function membersOf(db: Db, reach: Reach, poiIds: number[]) {
  const found = await db
    .select({ ...memberColumns, isReached: sql<boolean>`${isReached(reach)}` })
    .from(person)
    .innerJoin(account, ofItsAccount)
    .where(and(inArray(person.id, poiIds), isSeen(reach)));
  if (found.length === 0 || found.length < poiIds.length) throw notFound();
  return found;
}
export type Member = Omit<Awaited<ReturnType<typeof membersOf>>[number], "isReached">;

export async function membersToChange(db: Db, reach: Reach, poiIds: number[]) {
  const found = await membersOf(db, reach, poiIds);
  // One of them may be registering, and come out of that with another account.
  await lockAddresses(
    db,
    reach.clientId,
    found.flatMap(({ emailId }) => emailId ?? []),
  );
  const members = await membersOf(db, reach, poiIds);
  for (const member of members) assertTouchable(reach.caller, member);
  return members;
}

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

/** Whether one of these superiors is one of these people, or stands below one. */
export async function makesCircle(db: Db, accountIds: number[], superiorIds: number[]): Promise<boolean> {
  const above = sql`(with recursive above(id) as (
      select unnest(${intArray(superiorIds)})
      union select manager_id from ${reportsTo} join above on account_id = above.id)
    select id from above)`;
  const found = await db
    .select({ id: account.id })
    .from(account)
    .where(and(inArray(account.id, accountIds), sql`${account.id} in ${above}`));
  return found.length > 0;
}

/** Of people and their superiors: those who choose everybody on both sides would make others wait. */
const maxReports = 20_000;

export async function replaceSuperiors(tx: Db, accountIds: number[], superiorIds: number[]) {
  await tx.delete(reportsTo).where(inArray(reportsTo.accountId, accountIds));
  await tx
    .insert(reportsTo)
    .select(
      sql`select * from unnest(${intArray(superiorIds)}) manager, unnest(${intArray(accountIds)}) member`,
    );
}

/**
 * Checks and replaces whom these people report to. A superior who has become inactive since may stay. Whoever steps down may
 * come under a successor who has reported to them.
 */
export async function setSuperiors(
  tx: Db,
  clientId: number,
  accountIds: number[],
  superiorIds: number[],
  { stepsDown = false } = {},
) {
  if (accountIds.length * superiorIds.length > maxReports)
    throw new Refusal(400, "This is too much at once. Please choose fewer users or fewer superiors.", {
      messageKey: "refusal_manySuperiors",
    });
  if (stepsDown)
    await tx
      .delete(reportsTo)
      .where(and(inArray(reportsTo.managerId, accountIds), inArray(reportsTo.accountId, superiorIds)));
  const subordinates = tx.$count(
    reportsTo,
    and(eq(reportsTo.managerId, account.id), inArray(reportsTo.accountId, accountIds)),
  );
  const isAllowed = or(isSuperiorIn(clientId), eq(subordinates, accountIds.length));
  if ((await tx.$count(account, and(inArray(account.id, superiorIds), isAllowed))) < superiorIds.length)
    throw new Refusal(400, "Please choose an active team lead or manager of the same organization.", {
      messageKey: "refusal_superiors",
    });
  if (await makesCircle(tx, accountIds, superiorIds))
    throw new Refusal(400, "Nobody can report to themselves, or to somebody who reports to them.", {
      messageKey: "refusal_circle",
    });
  await replaceSuperiors(tx, accountIds, superiorIds);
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

/** The name before stays known, unless it was put in by mistake and the right one comes back: see `formerName`. */
export async function rename(tx: Db, member: Pick<Member, "id" | "clientId" | "userName">, userName: string) {
  if (userName === member.userName) return;
  const { formerName, passwordExpiresAt } = await ownRow(tx, account, member.id, member.clientId);
  const isOther = isQuiteOther(userName, member.userName);
  await changeOwn(tx, account, member, {
    userName,
    formerName: formerName === userName ? null : member.userName,
    // A mailbox proves somebody under one name: by now, a successor may read it, and a mailed password that waits there.
    ...(isOther && { provedEmail: null, ...(passwordExpiresAt && { passwordHash: null }) }),
  });
  if (isOther) await closeSessions(tx, [member.id]);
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
  const member = single(
    await tx
      .select({ ...memberColumns, projectId: account.projectId })
      .from(person)
      .innerJoin(account, ofItsAccount)
      .where(eq(account.id, id)),
  );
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

/** Who is invited again on becoming active, since the mail that waited was deleted. */
export const isInvitedAgain = ({ active, provedEmail }: Member) => !active && !provedEmail;

/**
 * The sessions of inactive people are closed for good, or they would revive with the account. Concerns stay. Gives those who
 * stay inactive, since their address belongs to somebody else by now.
 */
export async function setActive(tx: Db, members: Member[], active: boolean) {
  const kept: Member[] = [];
  const accountIds = members.map(({ id }) => id);
  if (!active) await deleteWaiting(tx, accountIds);
  for (const member of members) {
    const { id, clientId, emailId } = member;
    if (active && !member.active && emailId && (await isTaken(tx, emailId, clientId, id))) kept.push(member);
    else await changeOwn(tx, account, member, { active });
  }
  if (active) return kept;
  await closeSessions(tx, accountIds);
  await tx.delete(pushDevice).where(inArray(pushDevice.accountId, accountIds));
  return kept;
}
