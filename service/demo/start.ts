import { eq, inArray, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { randomSecret } from "../core/secrets";
import { hashPassword, matchesHash } from "../identity/passwords";
import { closeSessions } from "../identity/sessions";
import { grantEveryPage } from "../reference/granted-menus";
import { subjects } from "../subjects";
import { client } from "../tables/clients";
import { ownSecret } from "../tables/identity";
import { account } from "../tables/people";
import { addOrganisation, demoLogins } from "./organisation";

const name = "demo-password";

const isEmpty = async (db: Db) => (await db.select().from(client).limit(1)).length === 0;

/** Fills an empty database. True when there was nothing yet. */
export async function addDemo(db: Db, password: string): Promise<boolean> {
  if (!(await isEmpty(db))) return false;
  const passwordHash = await hashPassword(password);
  return db.transaction(async (tx) => {
    // The lock of the reference data: of processes that start together, the first adds the demo.
    await tx.execute(sql`select pg_advisory_xact_lock(7131)`);
    if (!(await isEmpty(tx))) return false;
    await tx.insert(ownSecret).values({ name, value: passwordHash });
    await addOrganisation(tx, passwordHash);
    for (const subject of Object.values(subjects)) await subject.demo?.(tx, { passwordHash });
    await grantEveryPage(tx);
    return true;
  });
}

/** Those that are there: the database may be older than some of them, or have begun without the demo. */
export async function presentDemoLogins(db: Db): Promise<string[]> {
  const found = await db
    .select({ loginName: account.loginName })
    .from(account)
    .where(inArray(account.loginName, demoLogins));
  return demoLogins.filter((login) => found.some(({ loginName }) => loginName === login));
}

/**
 * Gives the invented people the password of the present settings, or none: they may have been added with the published
 * one. Who has chosen another keeps it.
 */
export async function setDemoPassword(db: Db, password = randomSecret()) {
  const [known] = await db.select().from(ownSecret).where(eq(ownSecret.name, name));
  if (!known || (await matchesHash(String(known.value), password))) return;
  const passwordHash = await hashPassword(password);
  await db.transaction(async (tx) => {
    const changed = await tx
      .update(account)
      .set({ passwordHash })
      .where(eq(account.passwordHash, String(known.value)))
      .returning({ id: account.id });
    await closeSessions(
      tx,
      changed.map(({ id }) => id),
    );
    await tx.update(ownSecret).set({ value: passwordHash }).where(eq(ownSecret.name, name));
  });
}
