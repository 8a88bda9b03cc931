import { and, eq, inArray, isNull } from "drizzle-orm";
import { unshownFields } from "../../contract/member-rules";
import { isSameFullName } from "../../contract/without-accents";
import type { Config } from "../core/config";
import { validMailbox, validPhone } from "../core/contact";
import { type Db, single } from "../core/database";
import { parseIds } from "../core/records";
import { notAllowed, Refusal } from "../core/refusal";
import { accountMenu, accountRole, role } from "../tables/menus";
import { type account, reportsTo } from "../tables/people";
import {
  addressLocked,
  changePerson,
  type EditedPerson,
  entryOf,
  isManager,
  personFields,
} from "./change-person";
import { assertDepartment, membersToChange, setActive, setSuperiors, userTypeCodeOf } from "./changes";
import { setCompanies } from "./companies";
import { filledIn } from "./fields";
import { membersWith } from "./import/known";
import { matchPerson } from "./matching";
import { createMember, fullName, userTypeIds } from "./members";
import { assertTouchable, opensWiderInbox, projectIn, type Reach } from "./reach";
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

/** Whoever has left, or has come as a stakeholder, goes on with the same account, as what the form says. */
async function takeIn(
  tx: Db,
  config: Config,
  reach: Reach,
  projectId: number,
  poi: EditedPerson,
  found: typeof account.$inferSelect,
) {
  const { caller, clientId } = reach;
  const member = single(await membersWith(tx, reach, [found.id]));
  assertTouchable(caller, member);
  if (!found.active) await endEarlierJob(tx, found.id);
  const entered = entryOf(poi);
  // What was left empty in the form leaves the record as it is.
  const changes = { ...filledIn(entered), isAdmin: entered.isAdmin, active: entered.active };
  const changed = await changePerson(tx, config, { caller, clientId }, member, changes, false);
  await setCompanies(tx, member, [projectId]);
  // Whoever is added gets the mail, also with a password that works.
  return { ...changed, needsPassword: true };
}

export async function addPerson(
  tx: Db,
  config: Config,
  reach: Reach,
  claimedProject: number,
  poi: EditedPerson,
  /** The account of somebody else, whatever its names. */
  exceptId?: number,
) {
  if (!isManager(reach)) throw notAllowed();
  validMailbox(poi.email);
  await assertDepartment(tx, reach.clientId, poi.classId);
  const projectId = (await projectIn(tx, reach, claimedProject)).id;
  const match = await matchPerson(tx, reach.clientId, { ...poi, address: poi.email });
  const found = accountFor("adding", match);
  if (found instanceof Refusal) throw found;
  if (found && found.id !== exceptId) return takeIn(tx, config, reach, projectId, poi, found);
  return { ...(await createPerson(tx, reach, projectId, poi)), needsPassword: true };
}

async function createPerson(tx: Db, reach: Reach, projectId: number, poi: EditedPerson) {
  const made = await createMember(tx, {
    clientId: reach.clientId,
    projectIds: [projectId],
    userTypeCode: userTypeCodeOf(poi.grade),
    account: {
      loginName: poi.email,
      emailId: poi.email,
      notificationMobile: validPhone(poi.cellPhone),
      isAdmin: poi.isAdmin && poi.grade === userTypeIds.HM,
      active: poi.active === "Y",
      languageId: poi.languageId,
    },
    person: personFields(poi),
  });
  await setSuperiors(tx, reach.clientId, [made.accountId], parseIds(poi.reportToStr));
  return made;
}

/**
 * Whoever is entered over somebody else takes the place with an account of their own. The earlier person keeps the other one,
 * which is inactive from now on, with all that it has reported.
 */
export async function replacePerson(tx: Db, config: Config, reach: Reach, poi: EditedPerson) {
  const { id } = single(await membersToChange(tx, reach, [poi.poiId]));
  if (await opensWiderInbox(tx, reach, id)) throw addressLocked();
  const earlier = single(await membersWith(tx, reach, [id]));
  await setActive(tx, [earlier], false);
  // What was not typed anew is the earlier person's. Under the same name, that is the number to which codes go.
  const isRenamed = !isSameFullName(earlier.userName, fullName(poi));
  const personal = ["cellPhone", ...(isRenamed ? ([...unshownFields, "address1"] as const) : [])] as const;
  const left = personal.filter((field) => poi[field] === poi.loaded?.[field]);
  const entered = {
    ...{ ...poi, ...Object.fromEntries(left.map((field) => [field, ""])) },
    ...{ poiId: 0, languageId: reach.caller.languageId, reportToStr: null, loaded: undefined },
  };
  const made = await addPerson(tx, config, reach, earlier.projectId, entered, id);
  await setCompanies(tx, { ...earlier, id: made.accountId }, [earlier.projectId, ...earlier.projectIds]);
  await tx.update(reportsTo).set({ managerId: made.accountId }).where(eq(reportsTo.managerId, id));
  await setSuperiors(tx, reach.clientId, [made.accountId], parseIds(poi.reportToStr));
  return made;
}
