import { and, eq, isNotNull } from "drizzle-orm";
import { isMailbox } from "../../contract/contact-rules";
import type { Db } from "../core/database";
import { foldName, isSameName } from "../core/text";
import { accountsNamed } from "../identity/named-accounts";
import { language } from "../tables/languages";
import { account } from "../tables/people";

/** Where the codes of a login name or address go: to an address itself, unless an active account has another one on record. */
export async function mailboxOf(db: Db, name: string) {
  const found = await accountsNamed(db, name, and(eq(account.active, true), isNotNull(account.emailId)));
  const onRecord = found.map(({ account: { emailId } }) => foldName(String(emailId)));
  const typed = foldName(name);
  if (isMailbox(typed) && (onRecord.length === 0 || onRecord.includes(typed))) return typed;
  return onRecord[0];
}

type Account = typeof account.$inferSelect;

/** Whether the owner of a mailbox has an account that works: then she signs in, or recovers its password. */
export const isInUse = ({ provedEmail, passwordHash, firstSignInAt }: Account, mailbox: string) =>
  isSameName(provedEmail ?? "", mailbox) && (passwordHash !== null || firstSignInAt !== null);

/** English for an id that names no language. */
export async function knownLanguage(db: Db, languageId = 1): Promise<number> {
  const [found] = await db.select({ id: language.id }).from(language).where(eq(language.id, languageId));
  return found?.id ?? 1;
}
