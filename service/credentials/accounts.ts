import { and, asc, desc, eq, isNull, ne, or, sql } from "drizzle-orm";
import { isMailbox } from "../../contract/contact-rules";
import type { Db } from "../core/database";
import { nameKey } from "../core/text";
import { client } from "../tables/clients";
import { language } from "../tables/languages";
import { account, accountName } from "../tables/people";

export const foldName = (name: string) => name.trim().toLowerCase();

/** Where a first password goes, or the one that replaces a forgotten one. */
export function recoveryMailbox({ emailId, confirmedEmail }: typeof account.$inferSelect) {
  const mailbox = foldName(confirmedEmail ?? emailId ?? "");
  return isMailbox(mailbox) ? mailbox : undefined;
}

/**
 * The account whose password a login name or address recovers, once its mailbox is proved. Without a proved address
 * that is somebody whom an administrator has added and who has never been in: by the link that names the account, or
 * where the operator has released the organisation, which strangers cannot add other people's addresses to.
 */
export async function recoverableAccount(db: Db, name: string, invitedId = 0) {
  const key = nameKey(name);
  const isInvited = and(
    isNull(account.confirmedEmail),
    eq(account.hasUnprovedAddress, false),
    or(accountName.isProved, sql`lower(${account.emailId}) = ${key}`),
    or(client.isReleased, eq(account.id, invitedId)),
  );
  const [found] = await db
    .select({ account, client })
    .from(accountName)
    .innerJoin(account, eq(account.id, accountName.accountId))
    .innerJoin(client, eq(client.id, account.clientId))
    .where(
      and(
        eq(accountName.name, key),
        or(and(accountName.isProved, ne(account.confirmedEmail, "")), isInvited),
      ),
    )
    .orderBy(desc(accountName.isProved), desc(eq(account.id, invitedId)), asc(account.id))
    .limit(1);
  return found;
}

/** English for an id that names no language. */
export async function knownLanguage(db: Db, languageId = 1): Promise<number> {
  const [found] = await db.select({ id: language.id }).from(language).where(eq(language.id, languageId));
  return found?.id ?? 1;
}
