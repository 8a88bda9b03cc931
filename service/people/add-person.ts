import { and, eq, inArray, isNull } from "drizzle-orm";
import type { Config } from "../core/config";
import { validMailbox, validPhone } from "../core/contact";
import { type Db, single } from "../core/database";
import { notAllowed, Refusal } from "../core/refusal";
import { isSameName } from "../core/text";
import { accountMenu, accountRole, role } from "../tables/menus";
import { type account, reportsTo } from "../tables/people";
import { changePerson, type EditedPerson, type Entry, entryOf } from "./change-person";
import { setCompanies } from "./companies";
import { filledIn } from "./fields";
import { knownMembers } from "./load-members";
import { matchPerson } from "./matching";
import { createMember, userTypeIds } from "./members";
import { assertDepartment, userTypeCodeOf } from "./position";
import { assertTouchable, isManager, projectIn, type Reach } from "./reach";
import { setSuperiors } from "./superiors";
import { accountFor } from "./ways-in";

/** Whoever comes back has what the form says, and nothing else of an earlier job. */
async function endEarlierJob(tx: Db, accountId: number) {
  await tx.delete(reportsTo).where(eq(reportsTo.managerId, accountId));
  await tx.delete(accountMenu).where(eq(accountMenu.accountId, accountId));
  const added = tx.select({ id: role.id }).from(role).where(isNull(role.builtIn));
  await tx
    .delete(accountRole)
    .where(and(eq(accountRole.accountId, accountId), inArray(accountRole.roleId, added)));
}

interface Place {
  projectId: number;
  languageId?: number;
  isStakeholder?: boolean;
}

/** Whoever has left, or has come as a stakeholder, goes on with the same account, as what the form says. */
async function takeIn(
  tx: Db,
  config: Config,
  reach: Reach,
  entered: Entry,
  { projectId }: Place,
  found: typeof account.$inferSelect,
) {
  const { caller, clientId } = reach;
  const member = single(await knownMembers(tx, reach, [found.id]));
  assertTouchable(caller, member);
  if (!found.active) await endEarlierJob(tx, found.id);
  // What was left empty in the form leaves the record as it is.
  const changes = { ...filledIn(entered), isAdmin: entered.isAdmin, active: entered.active };
  const changed = await changePerson(tx, config, { caller, clientId }, member, changes, false);
  await setCompanies(tx, member, [projectId]);
  return changed;
}

async function createPerson(tx: Db, { clientId }: Reach, entered: Entry, place: Place) {
  const { emailId, notificationMobile, userTypeId, isAdmin, active, superiorIds, ...person } = entered;
  const { projectId, ...more } = place;
  const made = await createMember(tx, {
    clientId,
    projectIds: [projectId],
    userTypeCode: userTypeCodeOf(userTypeId),
    account: {
      ...more,
      loginName: emailId,
      emailId,
      active,
      notificationMobile: validPhone(notificationMobile),
      isAdmin: isAdmin && userTypeId === userTypeIds.HM,
    },
    person,
  });
  await setSuperiors(tx, clientId, [made.accountId], superiorIds);
  return made;
}

/** Whoever is entered gets the mail, also with a password that works. */
export async function enter(
  tx: Db,
  config: Config,
  reach: Reach,
  entered: Entry,
  place: Place,
  /** The account of somebody else, whatever its names. */
  exceptId?: number,
) {
  const match = await matchPerson(tx, reach.clientId, { ...entered, address: entered.emailId });
  const found = accountFor("adding", match);
  if (found instanceof Refusal) throw found;
  // A closed account opens again only at the address that its owner has proved.
  const mayOpen = found?.active || isSameName(found?.provedEmail ?? "", entered.emailId);
  const made =
    found && found.id !== exceptId && mayOpen
      ? await takeIn(tx, config, reach, entered, place, found)
      : await createPerson(tx, reach, entered, place);
  return { ...made, needsPassword: true };
}

export async function addPerson(
  tx: Db,
  config: Config,
  reach: Reach,
  claimedProject: number,
  poi: EditedPerson,
) {
  if (!isManager(reach.caller)) throw notAllowed();
  validMailbox(poi.email);
  await assertDepartment(tx, reach.clientId, poi.classId);
  const { id: projectId } = await projectIn(tx, reach, claimedProject);
  return enter(tx, config, reach, entryOf(poi), { projectId, languageId: poi.languageId });
}
