import { eq } from "drizzle-orm";
import type { Db } from "../core/database";
import { account } from "../tables/people";
import { realmDomain } from "../tables/sign-in";

/** The operator's company signs in at a realm of its own, chosen by the mail domain. The domain grants no right. */
export async function isRealmDomain(db: Db, domain = ""): Promise<boolean> {
  const found = await db.select().from(realmDomain).where(eq(realmDomain.domain, domain.toLowerCase()));
  return found.length > 0;
}

export async function hasRealmAddress(db: Db, accountId: number): Promise<boolean> {
  const [found] = await db
    .select({ emailId: account.emailId })
    .from(account)
    .where(eq(account.id, accountId));
  return isRealmDomain(db, found?.emailId?.split("@").at(-1));
}
