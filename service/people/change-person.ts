/*
 * Turns an entry sent from a form into changes to somebody's records and applies them. The stored
 * entry is compared with the sent one, and just the differences go on to changePerson, which
 * writes contacts, name, user type, superiors and active state in turn. Some refusals come after
 * earlier writes, so callers must run it in a transaction and let the error escape.
 */
import { eq } from "drizzle-orm";
import type { SentPerson } from "../../contract/people";
import type { Config } from "../core/config";
import { validMailbox, validPhone } from "../core/contact";
import { type Db, single } from "../core/database";
import { parseDay } from "../core/days";
import { parseIds } from "../core/records";
import { notAllowed, Refusal } from "../core/refusal";
import { isTaken } from "../identity/named-accounts";
import { changedBy } from "../requests/forms";
import { changeOwn, ownRow } from "../requests/scope";
import { person, reportsTo } from "../tables/people";
import { addressPassedOn, addressTaken, changeContacts } from "./address";
import { filledIn } from "./fields";
import { membersToChange } from "./load-members";
import { fullName, userTypeIds } from "./members";
import { assertDepartment, setUserType, userTypeCodeOf } from "./position";
import { isManager, opensWiderInbox, type Reach } from "./reach";
import { rename } from "./rename";
import { isInvitedAgain, setActive } from "./status";
import { setSuperiors } from "./superiors";

export interface EditedPerson extends SentPerson {
  /** The same entry as the form got it. */
  loaded?: SentPerson;
  overwrites?: boolean;
}

/** The user type of a reporting stakeholder in forms. */
const stakeholderType = -1;

/** The form's own fields are stored as sent; hidden ones only where they are filled in. */
export function personFields(poi: SentPerson) {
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
    gender: (poi.gender || null) as "M" | "F" | null,
    departmentId: poi.classId || null,
  };
  // An entry without isAdmin gives no address or other hidden fields, so these stay out of the
  // changes instead of being emptied.
  if (poi.isAdmin === undefined) return { ...shown, middleName };
  const unshown = filledIn({
    middleName,
    address2,
    city,
    state,
    zip,
    homePhone,
    workPhone,
    employeeCode,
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

/** An entry in a form, in the columns of its tables. */
export const entryOf = (poi: SentPerson) => ({
  ...personFields(poi),
  emailId: poi.email,
  notificationMobile: poi.cellPhone,
  userTypeId: poi.grade,
  isAdmin: poi.isAdmin,
  active: poi.active === "Y",
  superiorIds: parseIds(poi.reportToStr),
});
export type Entry = ReturnType<typeof entryOf>;
type Changes = Partial<Entry>;
type Member = Awaited<ReturnType<typeof membersToChange>>[number];

/** An entry as it is stored, and what a form changes in it: a colleague may have changed the rest since. */
export async function changedEntry(tx: Db, reach: Reach, edited: EditedPerson) {
  const member = single(await membersToChange(tx, reach, [edited.poiId]));
  const record = await ownRow(tx, person, member.personId, member.clientId);
  const links = await tx.select().from(reportsTo).where(eq(reportsTo.accountId, member.id));
  const { emailId, notificationMobile, userTypeId, isAdmin, active } = member;
  const stored = {
    ...record,
    emailId: emailId ?? "",
    notificationMobile: notificationMobile ?? "",
    userTypeId,
    isAdmin,
    active,
    superiorIds: links.map(({ managerId }) => managerId),
  };
  // A stakeholder of type ST stands in forms as -1. Comparing the sent -1 with the stored ST id
  // would make an untouched grade look like a new one.
  const isReporter = member.isStakeholder && userTypeId === userTypeIds.ST;
  const shown = { ...stored, userTypeId: isReporter ? stakeholderType : userTypeId };
  const changes = changedBy<EditedPerson, Changes>(shown, edited, { valuesOf: entryOf });
  return { member, stored, changes };
}

export async function editPerson(tx: Db, config: Config, reach: Reach, edited: EditedPerson) {
  const { member, changes } = await changedEntry(tx, reach, edited);
  return changePerson(tx, config, reach, member, changes);
}

/** Holding the menu entry must not give access to concerns, by promoting somebody or taking over a responder. */
export function assertMayGive(reach: Reach, ...types: number[]) {
  if (!isManager(reach.caller) && types.some((id) => id !== userTypeIds.ST)) throw notAllowed();
}

export async function changePerson(
  tx: Db,
  config: Config,
  reach: Reach,
  member: Member,
  changes: Changes,
  isStakeholder?: boolean,
) {
  const { emailId, notificationMobile, userTypeId, isAdmin, active, superiorIds, ...ofPerson } = changes;
  const grade = userTypeId ?? member.userTypeId;
  // The type held now counts as well as the new one: without being a manager, a caller can neither
  // promote somebody of type ST nor edit somebody of another type.
  assertMayGive(reach, member.userTypeId, grade);
  // A department emptied in the form arrives as null and is looked up as 0. Passing the member
  // lets an inactive department stay where it is already theirs.
  if (ofPerson.departmentId !== undefined)
    await assertDepartment(tx, reach.clientId, ofPerson.departmentId ?? 0, [member]);
  if (emailId !== undefined && emailId !== member.emailId) {
    validMailbox(emailId);
    if (await isTaken(tx, emailId, reach.clientId, member.id)) throw addressTaken();
    if (await opensWiderInbox(tx, reach, member.id)) throw addressLocked();
  }
  const mobile =
    notificationMobile === undefined
      ? {}
      : { notificationMobile: validPhone(notificationMobile, member.notificationMobile) };
  const needsMail = await changeContacts(tx, config, member, { emailId, ...mobile });
  if (Object.keys(ofPerson).length > 0) {
    // The row is found by the person's id, since member.id is that of the account. The full name
    // comes from the row after the write, because the changes may hold just one part of it.
    const record = await changeOwn(tx, person, { ...member, id: member.personId }, ofPerson);
    await rename(tx, member, fullName(record));
  }
  // Without a new type the stakeholder flag stays. With one, editPerson passes undefined and
  // setUserType decides: a stakeholder for whom ST is chosen stops being one.
  const choosesAnew = await setUserType(tx, member, userTypeCodeOf(grade), {
    isAdmin,
    isStakeholder: userTypeId === undefined ? member.isStakeholder : isStakeholder,
  });
  // If A leads B, steps down and now reports to B, setSuperiors first deletes the link from B to
  // A. Otherwise its check for circles would refuse.
  const stepsDown = grade < member.userTypeId;
  if (superiorIds) await setSuperiors(tx, reach.clientId, [member.id], superiorIds, { stepsDown });
  if (active !== undefined) {
    // The new address has to be the one tested here, since an account stays inactive when somebody
    // else holds its address.
    const address = emailId ?? member.emailId;
    const [kept] = await setActive(tx, [{ ...member, emailId: address }], active);
    if (kept) throw addressPassedOn(String(address));
  }
  // The member was loaded before the writes, so its active flag still tells whether this call
  // reopened the account.
  const isBack = active === true && isInvitedAgain(member);
  return {
    accountId: member.id,
    personId: member.personId,
    needsPassword: needsMail || choosesAnew || isBack,
  };
}
