import { and, eq, sql } from "drizzle-orm";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { type Limit, rateLimit } from "../core/rate-limit";
import { nameKey } from "../core/text";
import { accountsNamed, countsFor, foldedName } from "../identity/named-accounts";
import { account } from "../tables/people";
import { assertCanMail, postMail } from "./mails";
import { mailExpiredPassword, setExpiredPassword } from "./passwords";

/** To one address, whether it has an account or not. */
const registrations: Limit = { name: "registrations by mail", max: 10, minutes: 24 * 60 };

/**
 * Registers somebody who gets the first password by mail. Where the address has registered in this organisation before,
 * the answer is the same, and only the mailbox is told: strangers would see whether its owner has been there.
 */
export async function registerByMail(
  tx: Db,
  config: Config,
  { clientId, address }: { clientId: number; address: string },
  create: () => Promise<{ accountId: number }>,
): Promise<number> {
  assertCanMail(config);
  // Of two requests at once, the second finds what the first has made.
  await tx.execute(sql`select pg_advisory_xact_lock(${clientId}::int, hashtext(${nameKey(address)}))`);
  await rateLimit(tx, await foldedName(tx, address), registrations);
  const isHere = and(eq(account.clientId, clientId), countsFor.ownerOrInvited);
  const [before] = await accountsNamed(tx, address, isHere);
  await tx.execute(sql`savepoint registration`);
  const { accountId } = await create();
  if (!before) {
    await mailExpiredPassword(tx, config, accountId);
    return accountId;
  }
  // Made and undone, so that it takes as long, and is refused for the same reasons.
  await setExpiredPassword(tx, config, accountId);
  await tx.execute(sql`rollback to savepoint registration`);
  await postMail(tx, "loginName", {
    from: clientId,
    isFromStranger: true,
    to: address,
    languageId: before.account.languageId,
    // The address signs in too. The login name may be whatever somebody wants to have mailed.
    values: { name: address },
  });
  return before.account.id;
}

/** Whether the owner of an address has an account in an organisation. Ask it only for somebody who has proved the address. */
export const hasAccountIn = async (tx: Db, clientId: number, address: string) =>
  (await accountsNamed(tx, address, and(eq(account.clientId, clientId), countsFor.owner))).length > 0;
