/*
 * Lists and edits the codes with which people register in a project, and settles which managers
 * they report to. superiorsIn is the single source for that: inviteCodesOf shows its names beside
 * the codes, and adoptEarlierMembers uses its first entry to decide whether a new manager takes
 * over members who have nobody. Uses are counted on the code's own row, so editInviteCode compares
 * the new limit with them inside the update and not beforehand.
 */
import { and, asc, eq, lte, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { parseDay, sentDay, todayIn } from "../core/days";
import { notFound, Refusal } from "../core/refusal";
import { flag } from "../core/text";
import { userTypeIds } from "../people/shared";
import { userTypeName } from "../reference/user-types";
import type { Caller } from "../requests/caller";
import { inviteCode, type project } from "../tables/clients";
import { account, accountProject, reportsTo, userType } from "../tables/people";
import { administeredProject } from "./settings";

/**
 * Just the columns needed here, so a full project row fits as well.
 */
type Project = Pick<typeof project.$inferSelect, "id" | "clientId" | "isSingleReporting">;

/** Whom the people report to who register in a project: its first manager, or all of them. */
export async function superiorsIn(db: Db, { id, clientId, isSingleReporting }: Project) {
  // By the index of the client's managers: the project may have very many members.
  const isManager = and(eq(account.clientId, clientId), eq(account.userTypeId, userTypeIds.HM));
  // Inactive managers are left out. The order by id decides who is first, which matters for single
  // reporting and for adoptEarlierMembers.
  const managers = await db
    .select({ id: account.id, name: account.userName })
    .from(accountProject)
    .innerJoin(account, eq(account.id, accountProject.accountId))
    .where(and(eq(accountProject.projectId, id), isManager, eq(account.active, true)))
    .orderBy(asc(account.id));
  return isSingleReporting ? managers.slice(0, 1) : managers;
}

/** Those who registered before their project had a manager report to the first one who comes. */
export async function adoptEarlierMembers(tx: Db, ofProject: Project, managerId: number) {
  // The manager must already be linked to the project in this transaction, or she is not found
  // here. With managers 7 and 12, a call for 12 ends at once because 7 is first.
  const [first] = await superiorsIn(tx, ofProject);
  if (first?.id !== managerId) return;
  // Members who report to somebody already are skipped, so existing links stay and a second call
  // adds nothing. Managers themselves are not given a superior.
  await tx.execute(sql`
    insert into ${reportsTo} (account_id, manager_id)
    select id, ${managerId} from ${account}
    where client_id = ${ofProject.clientId} and project_id = ${ofProject.id} and user_type_id <> ${userTypeIds.HM}
      and not exists (select from ${reportsTo} where account_id = account.id)`);
}

export async function inviteCodesOf(db: Db, ofProject: Project, languageId: number) {
  // The managers belong to the project, not to a code, so one text serves every row. It is empty
  // while the project has no active manager.
  const superiors = (await superiorsIn(db, ofProject)).map(({ name }) => name).join(", ");
  const rows = await db
    .select({ code: inviteCode, userType: userTypeName(languageId) })
    .from(inviteCode)
    .innerJoin(userType, eq(userType.code, inviteCode.userTypeCode))
    .where(eq(inviteCode.projectId, ofProject.id))
    .orderBy(asc(inviteCode.id));
  // A used-up code is shown as inactive although its stored flag is still on: with a limit of 100,
  // the 100th use turns it off here.
  return rows.map(({ code, userType }) => ({
    inviteCodeId: code.id,
    userType,
    inviteCode: code.code,
    reportTo: superiors,
    limit: code.maxUses,
    usedLimit: code.uses,
    issueDate: sentDay(code.issuedOn),
    expiryDate: sentDay(code.expiresOn),
    active: flag(code.active && code.uses < code.maxUses),
  }));
}

export async function editInviteCode(db: Db, caller: Caller, id: number, limit: string, date: string) {
  // The request names only the code, so its project has to be read from the row before the
  // caller's right to it can be checked.
  const [code] = await db.select().from(inviteCode).where(eq(inviteCode.id, id));
  if (!code) throw notFound();
  const { timeZone } = await administeredProject(db, caller, code.projectId);
  // "-1" means that the limit was not sent. Zero passes this check, but the update accepts it only
  // for a code that has never been used.
  if (limit !== "-1" && !/^\d{1,6}$/.test(limit))
    throw new Refusal(400, "The limit must be a whole number of at most 999999.");
  const expiresOn = date ? parseDay(date) : undefined;
  if (date && !expiresOn) throw new Refusal(400, "This date does not exist.");
  // A date that has already passed may be sent back unchanged, so the limit of an expired code can
  // still be edited. Today is taken in the project's time zone.
  if (expiresOn && expiresOn !== code.expiresOn && expiresOn < todayIn(timeZone))
    throw new Refusal(400, "Expiry Date cannot be less than current date");
  // Somebody may register or edit meanwhile, so what was not sent is read in the update itself.
  const maxUses = limit === "-1" ? sql`${inviteCode.maxUses}` : Number(limit);
  // The condition and the change are one statement, so a registration in between cannot push the
  // uses above the new limit. With 40 uses, a limit of 30 matches no row. An undefined expiresOn
  // is left out by drizzle, which keeps the stored date.
  const changed = await db
    .update(inviteCode)
    .set({ maxUses, expiresOn })
    .where(and(eq(inviteCode.id, id), lte(inviteCode.uses, maxUses)))
    .returning({ id: inviteCode.id });
  if (changed.length === 0)
    throw new Refusal(400, "Register Limit cannot be less than Used limit", {
      messageKey: "inviteCode_limitTooLow",
    });
}
