import { eq, sql } from "drizzle-orm";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { type Limit, rateLimit } from "../core/rate-limit";
import { foldName, nameKey } from "../core/text";
import { mailCredentials } from "../people/shared";
import { account } from "../tables/people";
import { accountAt } from "./accounts";

/** To one address, whether it has an account or not. */
const registrations: Limit = { name: "registrations by mail", max: 10, minutes: 24 * 60 };

/**
 * Registers somebody who is mailed a link to choose a password. Where the organisation has an account of this address, the
 * answer is the same, and the link leads to that one.
 */
export async function registerByMail(
  db: Db,
  config: Config,
  clientId: number,
  address: string,
  create: (tx: Db) => Promise<{ accountId: number }>,
) {
  await rateLimit(db, foldName(address), registrations);
  await db.transaction(async (tx) => {
    // Of two requests at once, the second finds what the first has made.
    await tx.execute(sql`select pg_advisory_xact_lock(${clientId}::int, hashtext(${nameKey(address)}))`);
    const accountId = (await accountAt(tx, clientId, address))?.id ?? (await create(tx)).accountId;
    await mailCredentials(tx, config, clientId, eq(account.id, accountId), { isStrangers: true });
  });
}
