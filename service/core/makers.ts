import { eq } from "drizzle-orm";
import { account } from "../tables/people";
import { realmDomain } from "../tables/sessions";
import type { Db } from "./database";

/** The makers' own people have a realm of their own to sign in at. They are known by the domain of their address. */
export async function isMakersDomain(db: Db, domain = ""): Promise<boolean> {
  const found = await db.select().from(realmDomain).where(eq(realmDomain.domain, domain.toLowerCase()));
  return found.length > 0;
}

export async function isOneOfMakers(db: Db, accountId: number): Promise<boolean> {
  const [found] = await db
    .select({ emailId: account.emailId })
    .from(account)
    .where(eq(account.id, accountId));
  return isMakersDomain(db, found?.emailId?.split("@").at(-1));
}
