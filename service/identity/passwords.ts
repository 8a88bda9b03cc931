import { hash, verify } from "@node-rs/argon2";
import { and, eq, gt, isNull, lte, or, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { hashSecret } from "../core/hash";
import { limiter } from "../core/limiter";
import { tryConsume } from "../core/rate-limit";
import { nameKey } from "../core/text";
import { account } from "../tables/people";
import { knownBrowser } from "../tables/sign-in";
import { pendingSignUp } from "../tables/sign-up";

const maxAttempts = 5;
const lockMinutes = 15;
const unknownNames = { name: "passwords for an unknown name", max: maxAttempts, minutes: lockMinutes };

/** Hashing shares the thread pool with file access, so a flood of sign-ins must not take all of it. */
const limited = limiter(3);

export const hashPassword = (password: string) => limited(() => hash(password));

/** False also for a hash that cannot be read. */
export const isPassword = (passwordHash: string, password: string) =>
  limited(() => verify(passwordHash, password)).catch(() => false);

/** Verified for unknown names, so that the response time does not reveal which names exist. */
const dummyHash = hash("nobody's password");

type PasswordResult =
  | { outcome: "right"; accountId: number; checkedAt: Date }
  | { outcome: "wrong" | "locked" | "inactive" | "awaitsLink" };

/** By login name, or by an e-mail address that belongs to one person only. */
async function findAccount(db: Db, name: string) {
  const isLoginName = sql<boolean>`lower(${account.loginName}) = ${nameKey(name)}`;
  const found = await db
    .select({ account, isLoginName })
    .from(account)
    .where(or(isLoginName, eq(sql`lower(${account.emailId})`, nameKey(name))))
    .limit(3);
  return (found.find((one) => one.isLoginName) ?? (found.length === 1 ? found[0] : undefined))?.account;
}

/** Waits for a change of the password that is under way. */
async function hasPasswordHash(db: Db, accountId: number, passwordHash: string) {
  const isSame = and(eq(account.id, accountId), eq(account.passwordHash, passwordHash));
  return (await db.select({ id: account.id }).from(account).where(isSame).for("share")).length > 0;
}

/** Of somebody who has signed up, and not opened the mailed link yet. */
async function pendingPasswordHash(db: Db, name: string) {
  const [pending] = await db
    .select({ passwordHash: pendingSignUp.passwordHash })
    .from(pendingSignUp)
    .where(and(eq(pendingSignUp.mailbox, nameKey(name)), gt(pendingSignUp.expiresAt, sql`now()`)));
  return pending?.passwordHash;
}

type Counter = { table: typeof account | typeof knownBrowser; id: number };

/** The attempt counter of a known browser, else that of the account. */
async function counterOf(db: Db, accountId: number, browser = ""): Promise<Counter> {
  const [known] = await db
    .select({ id: knownBrowser.id })
    .from(knownBrowser)
    .where(and(eq(knownBrowser.accountId, accountId), eq(knownBrowser.secretHash, hashSecret(browser))));
  return known ? { table: knownBrowser, id: known.id } : { table: account, id: accountId };
}

/** Counts an attempt; false when locked. */
async function countAttempt(db: Db, { table, id }: Counter): Promise<boolean> {
  const attempts = sql`${table.failedAttempts} + 1`;
  const isLast = sql`${attempts} >= ${maxAttempts}`;
  const taken = await db
    .update(table as typeof account)
    .set({
      failedAttempts: sql`case when ${isLast} then 0 else ${attempts} end`,
      lockedUntil: sql`case when ${isLast} then now() + make_interval(mins => ${lockMinutes}) end`,
    })
    .where(and(eq(table.id, id), or(isNull(table.lockedUntil), lte(table.lockedUntil, sql`now()`))))
    .returning({ id: table.id });
  return taken.length > 0;
}

const resetAttempts = (db: Db, { table, id }: Counter) =>
  db
    .update(table as typeof account)
    .set({ failedAttempts: 0, lockedUntil: null })
    .where(eq(table.id, id));

/**
 * Checks a password. A browser known from `rememberBrowser` has its own attempt counter, so a stranger cannot lock
 * the owner out.
 */
export async function checkPassword(
  db: Db,
  loginName: string,
  password: string,
  browser?: string,
): Promise<PasswordResult> {
  const found = await findAccount(db, loginName);
  if (!found?.passwordHash) {
    // Locked like a real name, or the lock would tell which names exist.
    if (!(await tryConsume(db, loginName.trim().toLowerCase(), unknownNames))) return { outcome: "locked" };
    const awaited = found ? undefined : await pendingPasswordHash(db, loginName);
    const isRight = await isPassword(awaited ?? (await dummyHash), password);
    return { outcome: awaited && isRight ? "awaitsLink" : "wrong" };
  }
  const counter = await counterOf(db, found.id, browser);
  // Counted before the check, so that parallel guesses all count.
  if (!(await countAttempt(db, counter))) return { outcome: "locked" };
  if (!(await isPassword(found.passwordHash, password))) return { outcome: "wrong" };
  const checkedAt = new Date();
  // Verifying is slow, and the password may have been replaced meanwhile.
  if (!(await hasPasswordHash(db, found.id, found.passwordHash))) return { outcome: "wrong" };
  await resetAttempts(db, counter);
  return found.active ? { outcome: "right", accountId: found.id, checkedAt } : { outcome: "inactive" };
}
