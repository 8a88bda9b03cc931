import { hash, verify } from "@node-rs/argon2";
import { and, eq, gt, sql } from "drizzle-orm";
import type { FastifyRequest } from "fastify";
import { type Db, databaseTime, isOneOf } from "../core/database";
import { hashSecret } from "../core/hash";
import { limiter } from "../core/limiter";
import { type Limit, refund, tryConsume } from "../core/rate-limit";
import { networkOfSender } from "../core/sender";
import { nameKey } from "../core/text";
import { account } from "../tables/people";
import { knownBrowser } from "../tables/sign-in";
import { pendingSignUp } from "../tables/sign-up";
import { browserOf } from "./known-browsers";
import { accountsNamed, countsFor, foldedName } from "./named-accounts";
import { confirmAddress } from "./proved-address";

/**
 * Wrong passwords, for a name from one sender. A right one does not start them anew, or others could tell from their
 * own tries whether the owner has signed in.
 */
const attempts = { name: "wrong passwords", max: 5, minutes: 15 };

/** For a name from all senders that it does not know, so that many machines cannot guess on and on. */
const attemptsAnywhere = { name: "wrong passwords from everywhere", max: 200, minutes: 60 };

/** Hashing shares the thread pool with file access, so a flood of sign-ins must not take all of it. */
const limited = limiter(3);

export const hashPassword = (password: string) => limited(() => hash(password));

/** False also for a hash that cannot be read. */
export const isPassword = (passwordHash: string, password: string) =>
  limited(() => verify(passwordHash, password)).catch(() => false);

/** As many passwords are verified for every name, or the response time would tell who has one. */
const [triedAccounts, triedClaims] = [3, 2];
const dummyHash = hash("nobody's password");

type PasswordResult =
  | { outcome: "right"; accountId: number; checkedAt: Date }
  | { outcome: "wrong" | "locked" | "inactive" | "awaitsLink" };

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
    .where(
      and(
        eq(pendingSignUp.mailbox, nameKey(name)),
        eq(pendingSignUp.isOpened, false),
        gt(pendingSignUp.expiresAt, sql`now()`),
      ),
    );
  return pending?.passwordHash;
}

type Account = typeof account.$inferSelect;

interface Counter {
  key: string;
  limit: Limit;
}

/**
 * Counts a try before the check, so that parallel guesses all count. Once a name is locked, a browser in which this person
 * has signed in before has tries of its own, so that no stranger keeps the owner out of it; a new password gives it new
 * ones. Only the right password shows this: at a shared computer, others would see who has been there.
 */
async function takeTry(db: Db, request: FastifyRequest, typed: string, accounts: Account[]) {
  const used: Counter[] = [];
  const take = async (key: string, limit: Limit) => {
    const isLeft = await tryConsume(db, key, limit);
    if (isLeft) used.push({ key, limit });
    return isLeft;
  };
  const isKnown = and(
    isOneOf(
      knownBrowser.accountId,
      accounts.map(({ id }) => id),
    ),
    eq(knownBrowser.secretHash, hashSecret(browserOf(request) ?? "")),
  );
  const [known] = await db.select().from(knownBrowser).where(isKnown).limit(1);
  const passwordHash = accounts.find(({ id }) => id === known?.accountId)?.passwordHash;
  const name = await foldedName(db, typed);
  const isLocked = !(
    (await take(`${networkOfSender(request)} ${name}`, attempts)) && (await take(name, attemptsAnywhere))
  );
  const mayOpen = !isLocked || (known && (await take(`known browser ${known.id} ${passwordHash}`, attempts)));
  return { isLocked, mayOpen, used };
}

/**
 * Claims are counted apart, the oldest first: by their own password, whoever makes some would see when somebody else
 * comes, or keep the owner out.
 */
async function accountsToTry(db: Db, loginName: string): Promise<(Account | undefined)[]> {
  const owned = await accountsNamed(db, loginName, countsFor.password);
  const claims = await accountsNamed(db, loginName, countsFor.claimedPassword);
  claims.sort((a, b) => a.account.id - b.account.id);
  return [
    ...Array.from({ length: triedAccounts }, (_, i) => owned[i]?.account),
    ...Array.from({ length: triedClaims }, (_, i) => claims[i]?.account),
  ];
}

/** Checks a password that a request brings. */
export async function checkPassword(
  db: Db,
  request: FastifyRequest,
  loginName: string,
  typed: string,
): Promise<PasswordResult> {
  // No password holds a blank, and one is easily pasted along.
  const password = typed.trim();
  const tried = await accountsToTry(db, loginName);
  const accounts = tried.flatMap((found) => found ?? []);
  const { isLocked, mayOpen, used } = await takeTry(db, request, loginName, accounts);
  for (const found of tried) {
    const isRight = await isPassword((mayOpen && found?.passwordHash) || (await dummyHash), password);
    if (!mayOpen || !found?.passwordHash || !isRight) continue;
    const { id, passwordHash } = found;
    const checkedAt = await databaseTime(db);
    // Verifying is slow, and the password may have been replaced meanwhile.
    if (!(await hasPasswordHash(db, id, passwordHash))) return { outcome: "wrong" };
    const { confirmedEmail, passwordMailedTo } = found;
    if (confirmedEmail === null && passwordMailedTo)
      await db.transaction((tx) => confirmAddress(tx, id, passwordMailedTo));
    for (const { key, limit } of used) await refund(db, key, limit);
    return found.active ? { outcome: "right", accountId: id, checkedAt } : { outcome: "inactive" };
  }
  // Also where there is an account, or whoever signs up with another's address could tell.
  const awaited = await pendingPasswordHash(db, loginName);
  const isAwaited = await isPassword(awaited || (await dummyHash), password);
  if (isLocked) return { outcome: "locked" };
  return { outcome: awaited && isAwaited ? "awaitsLink" : "wrong" };
}
