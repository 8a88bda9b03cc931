import { eq } from "drizzle-orm";
import { isMailbox } from "../../contract/contact-rules";
import type { Db } from "../core/database";
import { nameKey } from "../core/text";
import { client } from "../tables/clients";
import { language } from "../tables/languages";
import { account, accountName } from "../tables/people";

export const foldName = (name: string) => name.trim().toLowerCase();

/** By login name or address. */
export async function accountNamed(db: Db, name: string) {
  const [found] = await db
    .select({ account, client })
    .from(accountName)
    .innerJoin(account, eq(account.id, accountName.accountId))
    .innerJoin(client, eq(client.id, account.clientId))
    .where(eq(accountName.name, nameKey(name)));
  return found;
}

/** Nothing while the address is not the one that the owner confirmed: an administrator may have put in their own. */
export function recoveryMailbox({ emailId, confirmedEmail }: typeof account.$inferSelect) {
  const mailbox = foldName(emailId ?? "");
  return isMailbox(mailbox) && foldName(confirmedEmail ?? mailbox) === mailbox ? mailbox : undefined;
}

/** English for an id that names no language. */
export async function knownLanguage(db: Db, languageId = 1): Promise<number> {
  const [found] = await db.select({ id: language.id }).from(language).where(eq(language.id, languageId));
  return found?.id ?? 1;
}
