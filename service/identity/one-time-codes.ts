import { randomInt } from "node:crypto";
import { and, count, desc, eq, gt, lt, sql } from "drizzle-orm";
import { codeMinutes } from "../../contract/code-step";
import type { Db } from "../core/database";
import { oneTimeCode } from "../tables/sign-in";
import { hashPassword, matchesHash } from "./passwords";

const maxAttempts = 5;
/** Per owner within `minutesCounted`; bounds both guesses and messages. */
const maxCodes = 10;
const minutesCounted = 60;

const minutesFromNow = (minutes: number) => new Date(Date.now() + minutes * 60_000);

interface Issued {
  code: string;
  expiresAt: Date;
}

/**
 * Makes a new code, and sends it in the same transaction; false when this owner has asked for too many. An owner begins with
 * its kind, so that a typed name never counts for an account.
 */
export async function issueCode(
  db: Db,
  { owner, purpose, digits }: { owner: string; purpose: string; digits: number },
  send: (tx: Db, issued: Issued) => Promise<void>,
): Promise<boolean> {
  const code = String(randomInt(10 ** digits)).padStart(digits, "0");
  // Others wait for an open transaction, and hashing takes long.
  const codeHash = await hashPassword(code);
  return db.transaction(async (tx) => {
    // One at a time for an owner, or requests sent together would not see each other.
    await tx.execute(sql`select pg_advisory_xact_lock(hashtext(${owner}))`);
    const since = minutesFromNow(-minutesCounted);
    await tx.delete(oneTimeCode).where(and(eq(oneTimeCode.owner, owner), lt(oneTimeCode.createdAt, since)));
    const [recent] = await tx
      .select({ count: count() })
      .from(oneTimeCode)
      .where(eq(oneTimeCode.owner, owner));
    if (recent && recent.count >= maxCodes) return false;
    const expiresAt = minutesFromNow(codeMinutes);
    await tx.insert(oneTimeCode).values({ owner, purpose, codeHash, attemptsLeft: maxAttempts, expiresAt });
    await send(tx, { code, expiresAt });
    return true;
  });
}

/**
 * "over" when there is no code to try: none was sent, it has expired, or it was tried too often. A right one counts again: it
 * belongs to one session or browser, whose first answer may have been lost.
 */
export async function redeemCode(
  db: Db,
  purpose: string,
  typed: string,
): Promise<"right" | "wrong" | "over"> {
  const newest = db
    .select({ id: oneTimeCode.id })
    .from(oneTimeCode)
    .where(eq(oneTimeCode.purpose, purpose))
    .orderBy(desc(oneTimeCode.id))
    .limit(1);
  const isOpen = gt(oneTimeCode.expiresAt, new Date());
  // Counted before the check, so that parallel guesses all count.
  const [tried] = await db
    .update(oneTimeCode)
    .set({ attemptsLeft: sql`${oneTimeCode.attemptsLeft} - 1` })
    .where(and(eq(oneTimeCode.id, newest), isOpen, gt(oneTimeCode.attemptsLeft, 0)))
    .returning();
  if (!tried) return "over";
  // Japanese keyboards type digits of another width.
  if (await matchesHash(tried.codeHash, typed.normalize("NFKC").replace(/\D/g, ""))) return "right";
  return tried.attemptsLeft > 0 ? "wrong" : "over";
}

/** Their owners may be addresses that strangers typed. */
export async function deleteOldCodes(db: Db) {
  await db.delete(oneTimeCode).where(lt(oneTimeCode.createdAt, minutesFromNow(-minutesCounted)));
}
