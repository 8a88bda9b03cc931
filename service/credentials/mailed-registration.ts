import { and, eq, sql } from "drizzle-orm";
import type { Config } from "../core/config";
import { type Db, single } from "../core/database";
import { rateLimit } from "../core/rate-limit";
import { nameKey } from "../core/text";
import { accountsNamed, countsFor, foldedName } from "../identity/named-accounts";
import { hashPassword } from "../identity/passwords";
import { account, person } from "../tables/people";
import { assertCanMail, nameMails, postMail } from "./mails";
import { mailExpiredPassword, randomPassword } from "./passwords";

type Made = { accountId: number; personId: number };

/**
 * Registers somebody who gets the first password by mail. Where the address has registered in this organisation before,
 * the answer is the same, and only the mailbox is told: strangers would see whether its owner has been there.
 */
export async function registerByMail(
  tx: Db,
  config: Config,
  { clientId, address }: { clientId: number; address: string },
  create: () => Promise<Made>,
): Promise<Made> {
  assertCanMail(config);
  // Of two requests at once, the second finds what the first has made.
  await tx.execute(sql`select pg_advisory_xact_lock(${clientId}::int, hashtext(${nameKey(address)}))`);
  const isHere = and(eq(account.clientId, clientId), countsFor.ownerOrInvited);
  const [before] = await accountsNamed(tx, address, isHere);
  if (!before) {
    const made = await create();
    await mailExpiredPassword(tx, config, made.accountId);
    return made;
  }
  const { id: accountId, languageId } = before.account;
  await rateLimit(tx, await foldedName(tx, address), nameMails);
  // Takes as long as a new password.
  await hashPassword(randomPassword());
  // The address signs in too. The login name may be whatever somebody wants to have mailed.
  await postMail(tx, "loginName", { from: null, to: address, languageId, values: { name: address } });
  const record = await tx.select({ personId: person.id }).from(person).where(eq(person.accountId, accountId));
  return { accountId, ...single(record) };
}

/** Whether the owner of an address has an account in an organisation. Ask it only for somebody who has proved the address. */
export const hasAccountIn = async (tx: Db, clientId: number, address: string) =>
  (await accountsNamed(tx, address, and(eq(account.clientId, clientId), countsFor.owner))).length > 0;
