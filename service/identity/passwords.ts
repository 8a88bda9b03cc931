import { hash, verify } from "@node-rs/argon2";
import { and, eq, isNull, lte, or, sql } from "drizzle-orm";
import { hashSecret } from "../core/caller";
import type { Db } from "../core/database";
import { limiter } from "../core/limiter";
import { tryConsume } from "../core/rate-limit";
import { account } from "../tables/people";
import { knownBrowser } from "../tables/sign-in";

const mostAttempts = 5;
const lockMinutes = 15;
const unknownNames = { name: "passwords for an unknown name", max: mostAttempts, minutes: lockMinutes };

/** Each takes a thread for a moment, and files need threads too: whoever tries passwords by the thousand slows nobody down. */
const limited = limiter(3);

export const hashPassword = (password: string) => limited(() => hash(password));

/** False also for a hash that cannot be read. */
export const isPassword = (passwordHash: string, password: string) =>
  limited(() => verify(passwordHash, password)).catch(() => false);

/** What a sign-in with a wrong name costs too, so that the time taken does not tell who exists. */
const nobody = hash("nobody's password");

type PasswordResult = { outcome: "right"; accountId: number } | { outcome: "wrong" | "locked" | "inactive" };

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

type Counter = { table: typeof account | typeof knownBrowser; id: number };

/** The tries of an account, or those of a browser in which its owner has signed in before. */
async function counterOf(db: Db, accountId: number, browser = ""): Promise<Counter> {
  const [known] = await db
    .select({ id: knownBrowser.id })
    .from(knownBrowser)
    .where(and(eq(knownBrowser.accountId, accountId), eq(knownBrowser.secretHash, hashSecret(browser))));
  return known ? { table: knownBrowser, id: known.id } : { table: account, id: accountId };
}

/** Takes one of the tries, if there is one left. */
async function takeTry(db: Db, { table, id }: Counter): Promise<boolean> {
  const tries = sql`${table.failedAttempts} + 1`;
  const isLast = sql`${tries} >= ${mostAttempts}`;
  const taken = await db
    .update(table as typeof account)
    .set({
      failedAttempts: sql`case when ${isLast} then 0 else ${tries} end`,
      lockedUntil: sql`case when ${isLast} then now() + make_interval(mins => ${lockMinutes}) end`,
    })
    .where(and(eq(table.id, id), or(isNull(table.lockedUntil), lte(table.lockedUntil, sql`now()`))))
    .returning({ id: table.id });
  return taken.length > 0;
}

const giveTriesBack = (db: Db, { table, id }: Counter) =>
  db
    .update(table as typeof account)
    .set({ failedAttempts: 0, lockedUntil: null })
    .where(eq(table.id, id));

/**
 * Checks a password. Whoever knows a name can use up the tries of its account: the own browser, which sends the
 * secret that `rememberBrowser` gave it, has tries of its own, so that nobody can lock others out.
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
    await isPassword(await nobody, password);
    return { outcome: "wrong" };
  }
  const counter = await counterOf(db, found.id, browser);
  // The try is taken before it is judged: guesses that arrive together all count.
  if (!(await takeTry(db, counter))) return { outcome: "locked" };
  if (!(await isPassword(found.passwordHash, password))) return { outcome: "wrong" };
  await giveTriesBack(db, counter);
  return found.active ? { outcome: "right", accountId: found.id } : { outcome: "inactive" };
}
