import { and, eq, isNotNull } from "drizzle-orm";
import { isMailbox } from "../../contract/contact-rules";
import { wordsOf } from "../../contract/without-accents";
import type { Db } from "../core/database";
import { foldName, isSameName } from "../core/text";
import { arrive, isTheirs } from "../identity/arrivals";
import { accountsNamed, isAt } from "../identity/named-accounts";
import { addressTaken } from "../people/shared";
import { language } from "../tables/languages";
import { account } from "../tables/people";

/** Where the codes of a login name or address go: to an address itself, unless another one has taken its place on record. */
export async function mailboxOf(db: Db, name: string) {
  const found = await accountsNamed(db, name, isNotNull(account.emailId));
  const onRecord = found.map(({ account: { emailId } }) => foldName(String(emailId)));
  const typed = foldName(name);
  if (isMailbox(typed) && (onRecord.length === 0 || onRecord.includes(typed))) return typed;
  return onRecord[0];
}

/** The account that an address belongs to in an organisation. */
export async function accountAt(db: Db, clientId: number, mailbox: string) {
  const [found] = await accountsNamed(db, mailbox, and(eq(account.clientId, clientId), isAt(mailbox)));
  return found?.account;
}

type Account = typeof account.$inferSelect;

/** Whether the owner of a mailbox has an account that works: then she signs in, or recovers its password. */
export const isInUse = ({ provedEmail, passwordHash, firstSignInAt }: Account, mailbox: string) =>
  isSameName(provedEmail ?? "", mailbox) && (passwordHash !== null || firstSignInAt !== null);

/** Whoever registers. */
export interface Registrant {
  emailId: string;
  firstName: string;
  lastName?: string;
}

/** Not even a short form of the first name is enough: Chris and Christina may be mother and daughter. */
export const hasName = ({ userName }: Account, name: string) =>
  wordsOf(name).some((word) => wordsOf(userName).includes(word));

/** Whether the organisation has added this account for somebody who has not come in yet. A family may share the mailbox. */
export const awaits = (found: Account, { emailId, firstName, lastName = "" }: Registrant) =>
  isTheirs(found, emailId) && !isInUse(found, emailId) && hasName(found, firstName.trim() || lastName);

/**
 * The account that awaits whoever registers with a mailbox, once it is proved. None where the address is free. Refuses
 * where there is an account to sign in to, or to recover: that page tells what becomes of earlier reports.
 */
export async function openAdded(tx: Db, clientId: number, registrant: Registrant, isProved = true) {
  const found = await accountAt(tx, clientId, registrant.emailId);
  if (!found) return undefined;
  if (!isProved || !awaits(found, registrant)) throw addressTaken();
  await arrive(tx, found.id, registrant.emailId);
  return found;
}

/** English for an id that names no language. */
export async function knownLanguage(db: Db, languageId = 1): Promise<number> {
  const [found] = await db.select({ id: language.id }).from(language).where(eq(language.id, languageId));
  return found?.id ?? 1;
}
