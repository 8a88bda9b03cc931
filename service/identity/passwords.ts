import { hash, verify } from "@node-rs/argon2";
import { and, desc, eq, gt, isNotNull, sql } from "drizzle-orm";
import type { FastifyRequest } from "fastify";
import { type Db, databaseTime } from "../core/database";
import { limiter } from "../core/limiter";
import { type Limit, refund, tryConsume } from "../core/rate-limit";
import { networkOfSender } from "../core/sender";
import { countedName, nameKey, plainName } from "../core/text";
import { account } from "../tables/people";
import { pendingSignUp } from "../tables/sign-up";
import { accountsNamed, type NamedAccount } from "./named-accounts";

/** Wrong passwords, for a name from one sender. A right one changes nothing about them: others would notice the sign-in. */
const attempts = { name: "wrong passwords", max: 5, minutes: 15 };

/** For a name from all senders together. */
const attemptsAnywhere = { name: "wrong passwords from everywhere", max: 200, minutes: 60 };

/** Hashing shares the thread pool with file access, so a flood of sign-ins must not take all of it. */
const limited = limiter(3);

export const hashPassword = (password: string) => limited(() => hash(password));

/** False also for a hash that cannot be read. */
export const matchesHash = (passwordHash: string, password: string) =>
  limited(() => verify(passwordHash, password)).catch(() => false);

/** One account of a person who has the same password in several organisations. */
export interface AccountChoice {
  accountId: number;
  clientId: number;
  clientName: string;
}

export const choiceOf = ({ account, client }: NamedAccount): AccountChoice => ({
  accountId: account.id,
  clientId: client.id,
  clientName: client.name,
});

type PasswordResult =
  | { outcome: "right"; accountId: number; checkedAt: Date }
  | { outcome: "several"; choices: AccountChoice[]; checkedAt: Date }
  | { outcome: "wrong" | "locked" | "inactive" | "awaitsLink" };

/** Waits for a change of the password that is under way. */
async function hasPasswordHash(db: Db, { account: { id, passwordHash } }: NamedAccount) {
  const isSame = and(eq(account.id, id), eq(account.passwordHash, String(passwordHash)));
  return (await db.select({ id: account.id }).from(account).where(isSame).for("share")).length > 0;
}

/** The password that was typed last into a form which waits for its mailed link. */
async function pendingPasswordHash(db: Db, name: string) {
  const isOfName = and(
    eq(pendingSignUp.mailbox, nameKey(plainName(name))),
    eq(pendingSignUp.isRefused, false),
  );
  const [pending] = await db
    .select({ passwordHash: pendingSignUp.passwordHash })
    .from(pendingSignUp)
    .where(and(isOfName, isNotNull(pendingSignUp.passwordHash), gt(pendingSignUp.expiresAt, sql`now()`)))
    .orderBy(desc(pendingSignUp.expiresAt))
    .limit(1);
  return pending?.passwordHash;
}

const dummyHash = hash("nobody's password");

const countersOf = (request: FastifyRequest, name: string): [key: string, limit: Limit][] => [
  [`${networkOfSender(request)} ${name}`, attempts],
  [name, attemptsAnywhere],
];

/** Counts a try before the check, so that parallel guesses all count. Nothing where the name is locked. */
async function takeTry(db: Db, request: FastifyRequest, typed: string) {
  const counters = countersOf(request, countedName(typed));
  for (const [key, limit] of counters) if (!(await tryConsume(db, key, limit))) return undefined;
  return async () => {
    for (const [key, limit] of counters) await refund(db, key, limit);
  };
}

/** After a new password, the tries with the forgotten one no longer count. */
export async function forgetTries(db: Db, request: FastifyRequest, names: (string | null)[]) {
  for (const name of new Set(names.map((one) => countedName(one ?? ""))))
    for (const [key, limit] of countersOf(request, name)) await refund(db, key, limit, limit.max);
}

/**
 * Checks a password that a request brings. The right one always opens its own account; `wanted` says which, where it fits
 * several.
 */
export async function checkPassword(
  db: Db,
  request: FastifyRequest,
  loginName: string,
  typed: string,
  wanted: { accountId?: number; clientId?: number } = {},
): Promise<PasswordResult> {
  const giveBack = await takeTry(db, request, loginName);
  if (!giveBack) return { outcome: "locked" };
  // No password holds a blank, and one is easily pasted along.
  const password = typed.trim();
  const found = await accountsNamed(db, loginName, isNotNull(account.passwordHash));
  const verified: NamedAccount[] = [];
  for (const one of found)
    if (await matchesHash(String(one.account.passwordHash), password)) verified.push(one);
  // Before the second look: a password that is replaced from now on opens no session.
  const checkedAt = await databaseTime(db);
  const fitting: NamedAccount[] = [];
  for (const one of verified) if (await hasPasswordHash(db, one)) fitting.push(one);
  if (fitting.length === 0) {
    // An unknown name takes as long as a known one.
    if (found.length === 0) await matchesHash(await dummyHash, password);
    const awaited = await pendingPasswordHash(db, loginName);
    return { outcome: awaited && (await matchesHash(awaited, password)) ? "awaitsLink" : "wrong" };
  }
  await giveBack();
  const open = fitting.filter(({ account, client }) => account.active && client.active);
  const choices = open.filter((one, i) => open.findIndex(({ client }) => client.id === one.client.id) === i);
  const [only, ...others] = choices;
  if (!only) return { outcome: "inactive" };
  const chosen =
    open.find(({ account }) => account.id === wanted.accountId) ??
    choices.find(({ client }) => client.id === wanted.clientId) ??
    (others.length === 0 ? only : undefined);
  if (chosen) return { outcome: "right", accountId: chosen.account.id, checkedAt };
  return { outcome: "several", checkedAt, choices: choices.map(choiceOf) };
}
