import { eq, sql } from "drizzle-orm";
import { isSameFullName } from "../../contract/same-person";
import type { Config } from "../core/config";
import { validMailbox } from "../core/contact";
import { type Db, single } from "../core/database";
import { isSameName } from "../core/text";
import { ownRow } from "../requests/scope";
import { accountMenu, accountRole, role } from "../tables/menus";
import { account, reportsTo } from "../tables/people";
import { enter } from "./add-person";
import { addressLocked, assertMayGive, changedEntry, changePerson, type EditedPerson } from "./change-person";
import { setCompanies } from "./companies";
import { knownMembers, type Member } from "./load-members";
import { builtInRoleOf, fullName } from "./members";
import { assertDepartment, userTypeCodeOf } from "./position";
import { opensWiderInbox, type Reach } from "./reach";
import { setActive } from "./status";
import { replaceSuperiors, setSuperiors } from "./superiors";

type Account = typeof account.$inferSelect;
type Stored = Awaited<ReturnType<typeof changedEntry>>["stored"];

/** What goes with the place, whoever holds it. */
const placeOf = ({ firstName, lastName, gender, departmentId, emailId, userTypeId, isAdmin }: Stored) => ({
  firstName,
  lastName,
  gender,
  departmentId,
  emailId,
  userTypeId,
  isAdmin,
});

/** What stays under the same name. The telephone number does not: codes go there, and a stranger may have entered it. */
function personalOf({ middleName, dateOfBirth, address1, address2, city, state, zip, ...stored }: Stored) {
  const { homePhone, workPhone, language, alternateLanguage, referenceNumber } = stored;
  return {
    middleName,
    dateOfBirth,
    address1,
    address2,
    city,
    state,
    zip,
    homePhone,
    workPhone,
    language,
    alternateLanguage,
    referenceNumber,
  };
}

/** Whether an account is older than the wrong name or address, by which nobody has come in: it stays its owner's. */
function isOlder(owner: Account, entered: Stored) {
  const { firstSignInAt, userName, formerName, emailId, formerEmail, provedEmail } = owner;
  const isAt = (address: string | null) => isSameName(address ?? "", entered.emailId);
  const isNamed = (name: string | null) => isSameFullName(name ?? "", fullName(entered));
  const isUntried = isAt(emailId) || !isSameName(provedEmail ?? "", emailId ?? "");
  const isBack = isNamed(formerName) && (isAt(emailId) || isAt(formerEmail));
  return firstSignInAt !== null && isUntried && ((isNamed(userName) && provedEmail !== null) || isBack);
}

/** Gives somebody the roles and menu entries that an account has beside those of its user type. */
async function copyRights(tx: Db, from: Member, accountId: number) {
  const ofUserType = builtInRoleOf(userTypeCodeOf(from.userTypeId), from);
  await tx
    .insert(accountRole)
    .select(
      sql`select ${accountId}::int, role_id from ${accountRole} join ${role} on role.id = role_id
        where account_id = ${from.id} and built_in is distinct from ${ofUserType}`,
    )
    .onConflictDoNothing();
  await tx
    .insert(accountMenu)
    .select(sql`select ${accountId}::int, menu_id, granted from ${accountMenu} where account_id = ${from.id}`)
    .onConflictDoNothing();
}

/**
 * Whoever is entered over somebody else takes the place with an account of their own. The earlier person keeps the other one,
 * which is inactive from now on, with all that it has reported.
 */
export async function replacePerson(tx: Db, config: Config, reach: Reach, edited: EditedPerson) {
  const { member, stored, changes } = await changedEntry(tx, reach, edited);
  const { id, clientId } = member;
  const owner = await ownRow(tx, account, id, clientId);
  const entry = { ...stored, ...changes } as Stored;
  if (isOlder(owner, entry)) return changePerson(tx, config, reach, member, changes);
  assertMayGive(reach, member.userTypeId, entry.userTypeId);
  if (await opensWiderInbox(tx, reach, id)) throw addressLocked();
  if (changes.emailId !== undefined) validMailbox(changes.emailId);
  if (changes.departmentId !== undefined)
    await assertDepartment(tx, clientId, changes.departmentId ?? 0, [member]);

  const earlier = single(await knownMembers(tx, reach, [id]));
  await setActive(tx, [earlier], false);
  const isRenamed = !isSameFullName(owner.userName, fullName(entry));
  const entered = {
    ...placeOf(stored),
    middleName: "",
    notificationMobile: "",
    ...(!isRenamed && personalOf(stored)),
    ...changes,
    active: edited.active === "Y",
    superiorIds: [],
  };
  const place = {
    projectId: earlier.projectId,
    languageId: isRenamed ? reach.caller.languageId : owner.languageId,
    isStakeholder: changes.userTypeId === undefined && owner.isStakeholder && !entry.isAdmin,
  };
  const made = await enter(tx, config, reach, entered, place, id);
  await setCompanies(tx, { ...earlier, id: made.accountId }, [earlier.projectId, ...earlier.projectIds]);
  await tx.update(reportsTo).set({ managerId: made.accountId }).where(eq(reportsTo.managerId, id));
  await replaceSuperiors(tx, [made.accountId], stored.superiorIds);
  if (changes.superiorIds) await setSuperiors(tx, clientId, [made.accountId], changes.superiorIds);
  if (!isRenamed) await copyRights(tx, earlier, made.accountId);
  return made;
}
