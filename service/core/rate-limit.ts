import { and, eq, gt, inArray, lte, sql } from "drizzle-orm";
import type { FastifyRequest } from "fastify";
import { rateCounter } from "../tables/rate-limits";
import type { Db } from "./database";
import { Refusal } from "./refusal";
import { hashSecret } from "./secrets";

export interface Limit {
  /** What is counted, such as "invitations". It goes into the log; the key never does. */
  name: string;
  max: number;
  /** The window starts with its first use. */
  minutes: number;
}

export class RateLimited extends Refusal {
  constructor(
    readonly limit: Limit,
    message = "There were too many attempts. Please try again later.",
    messageKey = "refusal_tooManyAttempts",
    messageValues?: Record<string, string>,
  ) {
    super(429, message, { messageKey, messageValues });
  }
}

const logged = new Map<string, number>();

/**
 * Name the sender of strangers only: the IP address of a signed-in person could identify a reporter. Each has one line a
 * minute.
 */
export function logLimit(request: FastifyRequest, { limit }: RateLimited, sender?: string) {
  const key = `${limit.name} ${sender}`;
  if (Date.now() - (logged.get(key) ?? 0) < 60_000) return;
  if (logged.size > 10_000) logged.clear();
  logged.set(key, Date.now());
  request.log.warn({ url: request.routeOptions.url, limit: limit.name, sender }, "A rate limit was reached");
}

const counterOf = ({ name }: Limit, key: string | number) => hashSecret(`${name}\n${key}`);

/**
 * Counts a use against each limit in one statement, and gives the first that it would exceed. Where there are several,
 * call it in a transaction that then ends without a commit: the others have counted.
 */
export async function exceededLimit(
  db: Db,
  key: string | number,
  limits: Limit[],
  amount = 1,
): Promise<Limit | undefined> {
  const tooSmall = limits.find(({ max }) => amount > max);
  if (tooSmall) return tooSmall;
  const counters = limits.map((limit) => ({ limit, keyHash: counterOf(limit, key) }));
  const hasEnded = sql`${rateCounter.resetsAt} <= now()`;
  const used = sql`case when ${hasEnded} then 0 else ${rateCounter.used} end + excluded.used`;
  const fits = counters.map(({ limit, keyHash }) => sql`when ${keyHash} then ${used} <= ${limit.max}`);
  const counted = await db
    .insert(rateCounter)
    .values(
      counters.map(({ limit, keyHash }) => ({
        keyHash,
        used: amount,
        resetsAt: sql`now() + make_interval(mins => ${limit.minutes})`,
      })),
    )
    .onConflictDoUpdate({
      target: rateCounter.keyHash,
      set: {
        used,
        resetsAt: sql`case when ${hasEnded} then excluded.resets_at else ${rateCounter.resetsAt} end`,
      },
      setWhere: sql`case ${rateCounter.keyHash} ${sql.join(fits, sql` `)} end`,
    })
    .returning({ keyHash: rateCounter.keyHash });
  return counters.find((counter) => !counted.some(({ keyHash }) => keyHash === counter.keyHash))?.limit;
}

/** Counts a use, unless that would exceed the limit. Call it outside a transaction: a rollback would undo the count. */
export const tryConsume = async (db: Db, key: string | number, limit: Limit, amount = 1) =>
  !(await exceededLimit(db, key, [limit], amount));

/** The first of these limits that allows no further use. Nothing is counted. */
export async function reachedLimit(
  db: Db,
  key: string | number,
  limits: Limit[],
): Promise<Limit | undefined> {
  const keys = limits.map((limit) => counterOf(limit, key));
  const counters = await db
    .select()
    .from(rateCounter)
    .where(and(inArray(rateCounter.keyHash, keys), gt(rateCounter.resetsAt, sql`now()`)));
  return limits.find((limit, i) => counters.some((one) => one.keyHash === keys[i] && one.used >= limit.max));
}

/** The first full minute in which a limit that was reached allows uses again. */
export async function endOf(db: Db, key: string | number, limit: Limit): Promise<Date> {
  const isThis = eq(rateCounter.keyHash, counterOf(limit, key));
  const [counter] = await db.select({ resetsAt: rateCounter.resetsAt }).from(rateCounter).where(isThis);
  const minute = 60_000;
  return new Date(Math.ceil((counter?.resetsAt.getTime() ?? Date.now()) / minute) * minute);
}

/** As `tryConsume`, but throws the refusal: `await rateLimit(db, caller.userId, { name: "invitations", max: 50, minutes: 60 })`. */
export async function rateLimit(db: Db, key: string | number, limit: Limit): Promise<void> {
  if (!(await tryConsume(db, key, limit))) throw new RateLimited(limit);
}

/**
 * Takes a use back. To count failures only, consume first and refund on success: parallel attempts then all count. Once
 * nothing is left, the window ends too: later failures would otherwise tell when somebody had a success.
 */
export async function refund(db: Db, key: string | number, limit: Limit, amount = 1): Promise<void> {
  await db
    .update(rateCounter)
    .set({
      used: sql`greatest(${rateCounter.used} - ${amount}, 0)`,
      resetsAt: sql`case when ${rateCounter.used} > ${amount} then ${rateCounter.resetsAt} else now() end`,
    })
    .where(eq(rateCounter.keyHash, counterOf(limit, key)));
}

export async function deleteEndedCounters(db: Db) {
  await db.delete(rateCounter).where(lte(rateCounter.resetsAt, sql`now()`));
}
