import { eq } from "drizzle-orm";
import { isMailbox } from "../../contract/contact-rules";
import type { Db } from "../core/database";
import { accountsNamed, countsFor } from "../identity/named-accounts";
import { language } from "../tables/languages";
import type { account } from "../tables/people";

export const foldName = (name: string) => name.trim().toLowerCase();

/** Where a first password goes, or the one that replaces a forgotten one. */
export function recoveryMailbox({ emailId, confirmedEmail }: typeof account.$inferSelect) {
  const mailbox = foldName(confirmedEmail ?? emailId ?? "");
  return isMailbox(mailbox) ? mailbox : undefined;
}

/** The account whose password a login name or address recovers, once its mailbox is proved. */
export async function recoverableAccount(db: Db, name: string, linkedId = 0) {
  const [found] = await accountsNamed(db, name, countsFor.recovery(linkedId), linkedId);
  return found;
}

/** English for an id that names no language. */
export async function knownLanguage(db: Db, languageId = 1): Promise<number> {
  const [found] = await db.select({ id: language.id }).from(language).where(eq(language.id, languageId));
  return found?.id ?? 1;
}
