import { eq } from "drizzle-orm";
import type { SentPerson } from "../../contract/people";
import type { Config } from "../core/config";
import { validMailbox, validPhone } from "../core/contact";
import { type Db, single } from "../core/database";
import { parseDay } from "../core/days";
import { changesIn } from "../core/merge";
import { changedFields, parseIds } from "../core/records";
import { notAllowed, Refusal } from "../core/refusal";
import { isTaken } from "../identity/named-accounts";
import { changeOwn } from "../requests/scope";
import { person, reportsTo } from "../tables/people";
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
import { filledIn } from "./fields";
import { fullName, userTypeIds } from "./members";
import { opensWiderInbox, type Reach } from "./reach";

export const isManager = ({ caller }: Reach) => caller.isAdmin || caller.userTypeCode === "HM";

/** The form's own fields are stored as sent; hidden ones only where they are filled in. */
export function personFields(poi: Omit<SentPerson, "loaded">) {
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

export const addressLocked = () =>
  new Refusal(400, "Only an administrator can change this address.", {
    messageKey: "refusal_superiorsAddress",
  });

/** A colleague may have chosen another superior since. */
async function superiorsAfter(tx: Db, accountId: number, { reportToStr, loaded }: SentPerson) {
  const links = await tx.select().from(reportsTo).where(eq(reportsTo.accountId, accountId));
  const stored = { superiorIds: links.map(({ managerId }) => managerId) };
  const edit = {
    sent: { superiorIds: parseIds(reportToStr) },
    loaded: loaded && { superiorIds: parseIds(loaded.reportToStr) },
  };
  return changesIn(stored, edit).superiorIds ?? stored.superiorIds;
}

export async function changePerson(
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
    if (await opensWiderInbox(tx, reach, member.id)) throw addressLocked();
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
    await setSuperiors(tx, reach.clientId, [member.id], await superiorsAfter(tx, member.id, poi));
  if (changed.active) {
    const emailId = changed.email ?? member.emailId;
    const [kept] = await setActive(tx, [{ ...member, emailId }], changed.active === "Y");
    if (kept) throw addressPassedOn(String(emailId));
  }
  return { accountId: member.id, personId: member.personId, needsPassword: needsMail || choosesAnew };
}
