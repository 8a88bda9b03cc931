import { and, eq, inArray, isNotNull, ne, or, sql } from "drizzle-orm";
import type { Config } from "../core/config";
import { type Db, intArray } from "../core/database";
import { canSend } from "../core/outbox";
import { notFound, Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { hasUnprovedAddress, isInvited } from "../identity/named-accounts";
import { closeSessions } from "../identity/sessions";
import { sendNotice } from "../notices/shared";
import { securityAnswer } from "../tables/credentials";
import { department } from "../tables/lookup-lists";
import { accountRole } from "../tables/menus";
import { account, person, reportsTo } from "../tables/people";
import { pushDevice } from "../tables/sign-in";
import { ofItsAccount } from "./list";
import { builtInRoleOf, builtInRoles, type UserTypeCode, userTypeIds } from "./members";
import { isSuperiorIn } from "./pick-lists";
import { assertTouchable, isReached, type Reach } from "./reach";

export const memberColumns = {
  id: account.id,
  personId: person.id,
  clientId: account.clientId,
  userTypeId: account.userTypeId,
  isAdmin: account.isAdmin,
  isOperator: account.isOperator,
  isStakeholder: account.isStakeholder,
  emailId: account.emailId,
  notificationMobile: account.notificationMobile,
  isSelfRegistered: account.isSelfRegistered,
  hasUnprovedAddress,
  departmentId: person.departmentId,
};

/** The people of these record ids. One that is out of reach refuses them all. */
export async function membersOf(db: Db, reach: Reach, poiIds: number[]) {
  const found = await db
    .select(memberColumns)
    .from(person)
    .innerJoin(account, ofItsAccount)
    .where(and(inArray(person.id, poiIds), isReached(reach)));
  if (found.length === 0 || found.length < poiIds.length) throw notFound();
  return found;
}
export type Member = Awaited<ReturnType<typeof membersOf>>[number];

export async function membersToChange(db: Db, reach: Reach, poiIds: number[]) {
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
  const isKept = members.length > 0 && members.every(({ departmentId }) => departmentId === id);
  if (!found || !(found.active || isKept)) throw unknownEntry();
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

/** For an account that a stranger may have signed up for: password, security questions and number count no more. */
const startsAnew = {
  passwordHash: null,
  passwordExpiresAt: null,
  hasSecurityQuestions: false,
  hasOthersMobile: true,
};

/**
 * Somebody who came by themselves is the organisation's own now. Where nobody has been in, a stranger may have chosen the
 * login name, and the HR portal would neither find it nor go on without the first password.
 */
export async function adopt(tx: Db, id: number) {
  const isThis = eq(account.id, id);
  await tx.update(account).set({ isSelfRegistered: false, hasOwnEmail: false }).where(isThis);
  await tx
    .update(account)
    .set({ loginName: sql`${account.emailId}`, hasChosenName: false, ...startsAnew })
    .where(and(isThis, isInvited));
}

/** What to store of a number that somebody else types. */
export const changedMobile = (
  { notificationMobile }: Pick<Member, "notificationMobile">,
  typed: string | null,
) => (typed === notificationMobile ? {} : { notificationMobile: typed, hasOthersMobile: true });

export async function replaceSuperiors(tx: Db, accountIds: number[], superiorIds: number[]) {
  await tx.delete(reportsTo).where(inArray(reportsTo.accountId, accountIds));
  await tx
    .insert(reportsTo)
    .select(
      sql`select * from unnest(${intArray(superiorIds)}) manager, unnest(${intArray(accountIds)}) member`,
    );
}

/** Checks and replaces whom these people report to. A superior who has become inactive since may stay. */
export async function setSuperiors(tx: Db, clientId: number, accountIds: number[], superiorIds: number[]) {
  const subordinates = tx.$count(
    reportsTo,
    and(eq(reportsTo.managerId, account.id), inArray(reportsTo.accountId, accountIds)),
  );
  const isAllowed = or(isSuperiorIn(clientId), eq(subordinates, accountIds.length));
  if ((await tx.$count(account, and(inArray(account.id, superiorIds), isAllowed))) < superiorIds.length)
    throw new Refusal(400, "People report to active team leads and managers of their own organisation.");
  if (await makesCircle(tx, accountIds, superiorIds))
    throw new Refusal(400, "Nobody can report to themselves, or to somebody who reports to them.");
  await replaceSuperiors(tx, accountIds, superiorIds);
}

/**
 * Members choose their own name and address, so one could wait under those of a future manager. A service without
 * mail can prove no address, and has to take the administrator's word.
 */
export function assertPromotable(config: Config, member: Member, code: UserTypeCode, isAdmin = false) {
  const isRaised = userTypeIds[code] > member.userTypeId || (isAdmin && !member.isAdmin);
  if (isRaised && member.hasUnprovedAddress && canSend(config, "email"))
    throw new Refusal(
      400,
      `${member.emailId} was typed by the user and is not proved yet. Ask them to confirm it in their profile, then change their rights.`,
    );
}

/**
 * Only a manager can be an administrator, and an employee is no stakeholder. The built-in role follows, and other roles
 * stay. True for a stakeholder who is given more, and whom the caller mails how to choose a password anew: a stranger may
 * have signed up with the address, and its owner only opened the link.
 */
export async function setUserType(
  tx: Db,
  member: Member,
  code: UserTypeCode,
  { isAdmin: hasFlag = member.isAdmin, isStakeholder = member.isStakeholder && code !== "ST" } = {},
) {
  const isAdmin = hasFlag && code === "HM";
  const flags = { isAdmin, isStakeholder };
  if (
    member.userTypeId === userTypeIds[code] &&
    member.isAdmin === isAdmin &&
    member.isStakeholder === isStakeholder
  )
    return false;
  const isRaised = member.isStakeholder && member.userTypeId === userTypeIds.ST;
  await tx
    .update(account)
    .set({ userTypeId: userTypeIds[code], ...flags, ...(isRaised && startsAnew) })
    .where(eq(account.id, member.id));
  if (isRaised) {
    await adopt(tx, member.id);
    await tx.delete(securityAnswer).where(eq(securityAnswer.accountId, member.id));
    await closeSessions(tx, [member.id]);
  }
  const roleId = await builtInRoles(tx, [member.clientId]);
  const before = roleId(member.clientId, builtInRoleOf(userTypeCodeOf(member.userTypeId), member));
  const after = roleId(member.clientId, builtInRoleOf(code, flags));
  if (before === after) return isRaised;
  await tx
    .delete(accountRole)
    .where(and(eq(accountRole.accountId, member.id), eq(accountRole.roleId, before)));
  await tx.insert(accountRole).values({ accountId: member.id, roleId: after }).onConflictDoNothing();
  return isRaised;
}

/**
 * While nobody else in a company can report, an anonymous report there can only be from whoever is left. So nobody is
 * kept from it unnoticed. Somebody who has never been in has missed nothing.
 */
export async function tellOfPause(tx: Db, accountIds: number[]) {
  const { clientId, languageId } = account;
  const isTold = and(inArray(account.id, accountIds), isNotNull(account.confirmedEmail));
  for (const group of await tx.selectDistinct({ clientId, languageId }).from(account).where(isTold)) {
    const title = await screenText(tx, group.languageId, "people_paused", "Your account was switched off");
    const text = await screenText(tx, group.languageId, "people_pausedText", title);
    const audience = and(isTold, eq(clientId, group.clientId), eq(languageId, group.languageId));
    await sendNotice(tx, { clientId: group.clientId, title, text }, audience);
  }
}

/** The sessions are closed for good, or they would revive with the account. Concerns stay. */
export async function setActive(tx: Db, accountIds: number[], active: boolean) {
  const changed = await tx
    .update(account)
    .set({ active })
    .where(and(inArray(account.id, accountIds), ne(account.active, active)))
    .returning({ id: account.id });
  if (active)
    return tellOfPause(
      tx,
      changed.map(({ id }) => id),
    );
  await closeSessions(tx, accountIds);
  await tx.delete(pushDevice).where(inArray(pushDevice.accountId, accountIds));
}
