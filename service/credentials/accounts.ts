import { and, eq, isNotNull } from "drizzle-orm";
import { isMailbox } from "../../contract/contact-rules";
import type { Db } from "../core/database";
import { foldName, isSameName } from "../core/text";
import { arrive } from "../identity/arrivals";
import { accountsNamed, isAt } from "../identity/named-accounts";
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

/** The account of an organisation that belongs to a mailbox, by its address on record or its proved one. */
export async function accountAt(db: Db, clientId: number, mailbox: string) {
  const [found] = await accountsNamed(db, mailbox, and(eq(account.clientId, clientId), isAt(mailbox)));
  return found?.account;
}

type Account = typeof account.$inferSelect;

/** Whether the owner of a mailbox has an account that works: then she signs in, or recovers its password. */
export const isInUse = ({ provedEmail, passwordHash, firstSignInAt }: Account, mailbox: string) =>
  isSameName(provedEmail ?? "", mailbox) && (passwordHash !== null || firstSignInAt !== null);

/** Whether an administrator has put another address on record, and its owner may get another account than the one that has reported. */
export const mayStartAnew = ({ provedEmail, emailId, formerEmail }: Account) =>
  formerEmail !== null && !isSameName(provedEmail ?? "", emailId ?? "");

/** The id of the account that whoever has proved this mailbox opens in an organisation, if it is not in use yet. */
export async function openAdded(tx: Db, clientId: number, mailbox: string) {
  const found = await accountAt(tx, clientId, mailbox);
  return found && !isInUse(found, mailbox) ? arrive(tx, found.id, mailbox) : undefined;
}

/** English for an id that names no language. */
export async function knownLanguage(db: Db, languageId = 1): Promise<number> {
  const [found] = await db.select({ id: language.id }).from(language).where(eq(language.id, languageId));
  return found?.id ?? 1;
}
