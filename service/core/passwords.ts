import { hash, verify } from "@node-rs/argon2";
import { eq, or, sql } from "drizzle-orm";
import { account } from "../tables/people";
import type { Db } from "./database";
import { turns } from "./turns";

const mostAttempts = 5;
const lockMinutes = 15;

/** Each takes a thread for a moment, and files need threads too: whoever tries passwords by the thousand slows nobody down. */
const inTurn = turns(3);

export const hashPassword = (password: string) => inTurn(() => hash(password));

/** False also for a hash that cannot be read. */
export const isPassword = (passwordHash: string, password: string) =>
  inTurn(() => verify(passwordHash, password)).catch(() => false);

/** What a sign-in with a wrong name costs too, so that the time taken does not tell who exists. */
const nobody = hash("nobody's password");

export type PasswordResult = { outcome: "right" | "wrong" | "locked" | "inactive"; accountId?: number };

/** By login name, or by an e-mail address that belongs to one person only. */
async function findAccount(db: Db, name: string) {
  const typed = name.trim().toLowerCase();
  const found = await db
    .select()
    .from(account)
    .where(or(eq(sql`lower(${account.loginName})`, typed), eq(sql`lower(${account.emailId})`, typed)))
    .limit(3);
  return (
    found.find((a) => a.loginName.toLowerCase() === typed) ?? (found.length === 1 ? found[0] : undefined)
  );
}

/** Checks a password and counts the failed tries. */
export async function checkPassword(db: Db, loginName: string, password: string): Promise<PasswordResult> {
  const found = await findAccount(db, loginName);
  const isRight = await isPassword(found?.passwordHash ?? (await nobody), password);
  if (!found?.passwordHash) return { outcome: "wrong" };
  if (found.lockedUntil && found.lockedUntil > new Date()) return { outcome: "locked" };
  if (!isRight) {
    // Counted in the statement: tries that arrive together all count.
    const attempts = sql`${account.failedAttempts} + 1`;
    await db
      .update(account)
      .set({
        failedAttempts: sql`case when ${attempts} >= ${mostAttempts} then 0 else ${attempts} end`,
        lockedUntil: sql`case when ${attempts} >= ${mostAttempts} then now() + make_interval(mins => ${lockMinutes}) end`,
      })
      .where(eq(account.id, found.id));
    return { outcome: "wrong" };
  }
  if (!found.active) return { outcome: "inactive" };
  await db.update(account).set({ failedAttempts: 0, lockedUntil: null }).where(eq(account.id, found.id));
  return { outcome: "right", accountId: found.id };
}
