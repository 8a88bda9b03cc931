import { randomUUID } from "node:crypto";
import { eq } from "drizzle-orm";
import { isMailbox } from "../../contract/contact-rules";
import { isQuiteOther } from "../../contract/same-person";
import { type Db, single } from "../core/database";
import { isSameName } from "../core/text";
import { accountMenu, accountRole } from "../tables/menus";
import { account, accountProject, person, reportsTo } from "../tables/people";
import { pushDevice } from "../tables/sign-in";
import { closeSessions } from "./sessions";

type Account = typeof account.$inferSelect;

/** Whether who comes in by a name goes on with this account: they have proved the name before, or nobody has come in yet. */
export const isTheirs = ({ provedEmail, firstSignInAt }: Account, name: string) =>
  provedEmail === null ? firstSignInAt === null : isSameName(provedEmail, name);

/**
 * Colleagues can change the names in somebody's record, and must not read by that what the person has reported. So whoever
 * comes in by a name that somebody else has put in starts anew.
 *
 * The name is a mailbox, or what another identity server or the HR portal calls the person, and has been shown to be
 * theirs. Where the account is not, a new one takes its place, and the old one is closed and keeps its reports. Call it in a
 * transaction, and use the id that it gives.
 */
export async function arrive(tx: Db, accountId: number, name: string): Promise<number> {
  const isThis = eq(account.id, accountId);
  const found = single(await tx.select().from(account).where(isThis).for("update"));
  const arrived = {
    // Quite another name may be a predecessor's.
    formerName: isQuiteOther(found.userName, found.formerName ?? "") ? null : found.formerName,
    ...(isMailbox(name.trim()) && { provedEmail: name.trim() }),
  };
  if (!isTheirs(found, name)) return replaceAccount(tx, found, arrived);
  await tx.update(account).set(arrived).where(isThis);
  return accountId;
}

/** Gives all but the reports to a new account. Without names and a person record, nothing finds the old one. */
async function replaceAccount(tx: Db, old: Account, arrived: Partial<Account>): Promise<number> {
  const names = {
    loginName: `closed ${randomUUID()}`,
    emailId: null,
    formerEmail: null,
    provedEmail: null,
    notificationMobile: null,
  };
  await tx
    .update(account)
    .set({ ...names, passwordHash: null, active: false })
    .where(eq(account.id, old.id));
  await closeSessions(tx, [old.id]);
  await tx.delete(pushDevice).where(eq(pushDevice.accountId, old.id));
  const { id, searchName, createdAt, sessionsClosedAt, ...others } = old;
  const untouched = {
    provedEmail: null,
    firstSignInAt: null,
    picture: null,
    hasSecurityQuestions: false,
    isOperator: false,
    passwordHash: null,
    passwordExpiresAt: null,
    hasLinkPassword: false,
    mustChangePassword: false,
  };
  const made = await tx
    .insert(account)
    .values({ ...others, ...untouched, ...arrived })
    .returning({ id: account.id });
  const accountId = single(made).id;
  for (const table of [accountProject, accountRole, accountMenu, reportsTo, person])
    await tx.update(table).set({ accountId }).where(eq(table.accountId, id));
  await tx.update(reportsTo).set({ managerId: accountId }).where(eq(reportsTo.managerId, id));
  return accountId;
}
