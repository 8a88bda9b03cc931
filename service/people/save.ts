import { and, eq, inArray, isNull } from "drizzle-orm";
import { plainAddress } from "../../contract/contact-rules";
import type { SentPerson } from "../../contract/people";
import type { Config } from "../core/config";
import { validMailbox, validPhone } from "../core/contact";
import { type Db, single } from "../core/database";
import { parseDay } from "../core/days";
import { changedFields, parseIds } from "../core/records";
import { notAllowed, Refusal } from "../core/refusal";
import { isTaken } from "../identity/named-accounts";
import { changeOwn } from "../requests/scope";
import { accountMenu, accountRole, role } from "../tables/menus";
import { account, person, reportsTo } from "../tables/people";
import { addressPassedOn, addressTaken, changeContacts } from "./address";
import {
  assertDepartment,
  membersToChange,
  rename,
  setActive,
  setSuperiors,
  setUserType,
  userTypeCodeOf,
} from "./changes";
import { setCompanies } from "./companies";
import { mailCredentials } from "./credentials-mail";
import { faultOf, filledIn } from "./fields";
import { membersWith } from "./import/known";
import { changeRights } from "./last-administrator";
import { matchPerson } from "./matching";
import { createMember, fullName, isCodeConflict, userTypeIds } from "./members";
import { assertTouchable, opensWiderInbox, projectIn, type Reach } from "./reach";
import { accountFor } from "./ways-in";

const isManager = ({ caller }: Reach) => caller.isAdmin || caller.userTypeCode === "HM";

/** The form's own fields are stored as sent; hidden ones only where they are filled in. */
function personFields(poi: Omit<SentPerson, "loaded">) {
  const {
    address2,
    city,
    state,
    zip,
    homePhone,
    workPhone,
    employeeCode,
    middleName = "",
    address1 = "",
  } = poi;
  const shown = {
    firstName: poi.firstName,
    lastName: poi.lastName,
    gender: (poi.gender as "M" | "F") || null,
    departmentId: poi.classId || null,
  };
  if (poi.isAdmin === undefined) return { ...shown, middleName };
  const unshown = filledIn({
    ...{ middleName, address2, city, state, zip, homePhone, workPhone, employeeCode },
    dateOfBirth: parseDay(poi.dob ?? ""),
    language: poi.language,
    alternateLanguage: poi.alternateLanguageName,
    referenceNumber: poi.accountNumber,
  });
  return { ...unshown, ...shown, address1 };
}

/** As the form for a new person starts: what was left empty there leaves the record as it is. */
const untouched = { firstName: "", lastName: "", gender: "", classId: 0, address1: "", cellPhone: "" };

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
  poi: SentPerson,
  found: typeof account.$inferSelect,
) {
  const { caller, clientId } = reach;
  const member = single(await membersWith(tx, reach, [found.id]));
  assertTouchable(caller, member);
  if (!found.active) await endEarlierJob(tx, found.id);
  const entered = { ...poi, poiId: member.personId, loaded: untouched };
  const changed = await changePerson(tx, config, { caller, clientId }, entered, { isStakeholder: false });
  await setCompanies(tx, member, [projectId]);
  // Whoever is added gets the mail, also with a password that works.
  return { ...changed, needsPassword: true };
}

async function addPerson(tx: Db, config: Config, reach: Reach, claimedProject: number, poi: SentPerson) {
  if (!isManager(reach)) throw notAllowed();
  validMailbox(poi.email);
  await assertDepartment(tx, reach.clientId, poi.classId);
  const projectId = (await projectIn(tx, reach, claimedProject)).id;
  const match = await matchPerson(tx, reach.clientId, { ...poi, address: poi.email });
  const found = accountFor("adding", match);
  if (found instanceof Refusal) throw found;
  if (found) return takeIn(tx, config, reach, projectId, poi, found);
  return { ...(await createPerson(tx, reach, projectId, poi)), needsPassword: true };
}

async function createPerson(tx: Db, reach: Reach, projectId: number, poi: SentPerson) {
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

async function changePerson(
  tx: Db,
  config: Config,
  reach: Reach,
  poi: SentPerson,
  { isStakeholder }: { isStakeholder?: boolean } = {},
) {
  const member = single(await membersToChange(tx, reach, [poi.poiId]));
  const loaded = poi.loaded && { ...poi, ...poi.loaded };
  const changed = changedFields<SentPerson>(poi, poi.loaded);
  const grade = changed.grade ?? member.userTypeId;
  // Holding the menu entry must not give access to concerns, by promoting somebody or taking over a responder.
  if (!isManager(reach) && [member.userTypeId, grade].some((id) => id !== userTypeIds.ST)) throw notAllowed();
  if (changed.classId !== undefined) await assertDepartment(tx, reach.clientId, changed.classId, [member]);
  if (changed.email !== undefined && changed.email !== member.emailId) {
    validMailbox(poi.email);
    if (await isTaken(tx, poi.email, reach.clientId, member.id)) throw addressTaken();
    if (await opensWiderInbox(tx, reach, member.id))
      throw new Refusal(400, "Only an administrator can change this address.", {
        messageKey: "refusal_superiorsAddress",
      });
  }
  const mobile =
    changed.cellPhone === undefined
      ? {}
      : { notificationMobile: validPhone(changed.cellPhone, member.notificationMobile) };
  const needsMail = await changeContacts(tx, config, member, { emailId: changed.email, ...mobile });
  const ofPerson = changedFields(personFields(poi), loaded && personFields(loaded));
  if (Object.keys(ofPerson).length > 0) {
    const record = await changeOwn(tx, person, { ...member, id: member.personId }, ofPerson);
    await rename(tx, member, fullName(record));
  }
  const choosesAnew = await setUserType(tx, member, userTypeCodeOf(grade), {
    isAdmin: changed.isAdmin,
    isStakeholder: changed.grade === undefined ? member.isStakeholder : isStakeholder,
  });
  if (changed.reportToStr !== undefined)
    await setSuperiors(tx, reach.clientId, [member.id], parseIds(changed.reportToStr));
  if (changed.active) {
    const emailId = changed.email ?? member.emailId;
    const [kept] = await setActive(tx, [{ ...member, emailId }], changed.active === "Y");
    if (kept) throw addressPassedOn(String(emailId));
  }
  return { accountId: member.id, personId: member.personId, needsPassword: needsMail || choosesAnew };
}

const trimmed = <T extends object>(fields: T) =>
  Object.fromEntries(
    Object.entries(fields).map(([key, value]) => [key, typeof value === "string" ? value.trim() : value]),
  ) as T;

/** Adds the person of id 0 and changes any other. Gives the id of the record, and in how many days a mail goes out. */
export async function savePerson(db: Db, config: Config, reach: Reach, projectId: number, sent: SentPerson) {
  const loaded = sent.loaded && trimmed(sent.loaded);
  const poi = { ...trimmed(sent), email: plainAddress(sent.email), loaded };
  if (poi.isAdmin && !reach.caller.isAdmin) throw notAllowed();
  if (poi.grade !== poi.loaded?.grade) userTypeCodeOf(poi.grade);
  if (poi.loginTypeId && Number(poi.loginTypeId) !== poi.grade)
    throw new Refusal(400, "User Type and Login Type should be same", { messageKey: "people_typesDiffer" });
  const fault = faultOf(poi);
  if (fault) throw new Refusal(400, fault.message, { messageKey: fault.messageKey });
  try {
    return await changeRights(db, reach.clientId, async (tx) => {
      const { accountId, personId, needsPassword } = await (poi.poiId === 0
        ? addPerson(tx, config, reach, projectId, poi)
        : changePerson(tx, config, reach, poi));
      const mailed =
        needsPassword && (await mailCredentials(tx, config, reach.clientId, eq(account.id, accountId)));
      return { poiID: personId, daysToWait: mailed ? mailed.days : 0 };
    });
  } catch (error) {
    if (isCodeConflict(error)) throw new Refusal(200, "EMPCODE");
    throw error;
  }
}
