import { setTimeout as pause } from "node:timers/promises";
import { and, eq, isNull, lt, sql } from "drizzle-orm";
import type { PgUpdateSetSource } from "drizzle-orm/pg-core";
import type { FastifyReply, FastifyRequest } from "fastify";
import type { Db } from "../core/database";
import { daysAgo } from "../core/days";
import { doneRequest } from "../tables/sign-in";

const renewedEvery = 20_000;

/** The process that was at work has ended: it would have renewed its claim. */
const isGivenUp = and(isNull(doneRequest.answer), lt(doneRequest.at, sql`now() - interval '1 minute'`));

/**
 * Does a request once: a retry, which carries the same idempotency key, gets the answer that was lost. What was refused or
 * broke down has not been done.
 */
export async function once<Answer>(
  db: Db,
  { headers, caller }: FastifyRequest,
  reply: FastifyReply,
  work: () => Promise<Answer>,
): Promise<Answer> {
  const idempotencyKey = headers["idempotency-key"];
  if (typeof idempotencyKey !== "string" || !idempotencyKey || idempotencyKey.length > 100) return work();
  const key = { accountId: caller?.userId ?? 0, idempotencyKey };
  const isThis = and(
    eq(doneRequest.accountId, key.accountId),
    eq(doneRequest.idempotencyKey, idempotencyKey),
  );
  const change = (values: PgUpdateSetSource<typeof doneRequest>) =>
    db.update(doneRequest).set(values).where(isThis);
  const claim = () =>
    db
      .insert(doneRequest)
      .values(key)
      .onConflictDoUpdate({
        target: [doneRequest.accountId, doneRequest.idempotencyKey],
        set: { at: sql`now()` },
        setWhere: isGivenUp,
      })
      .returning({ at: doneRequest.at });
  while ((await claim()).length === 0) {
    const [first] = await db.select().from(doneRequest).where(isThis);
    if (first?.answer) return JSON.parse(first.answer);
    await pause(100);
  }
  // A lost database ends the work itself.
  const renew = () => change({ at: sql`now()` }).catch(() => {});
  const renewal = setInterval(renew, renewedEvery);
  const answer = await work()
    .catch(async (error) => {
      await db.delete(doneRequest).where(isThis);
      throw error;
    })
    .finally(() => clearInterval(renewal));
  // Serialized, it holds nothing beyond the contract.
  const sent = String(reply.serialize(answer));
  await change({ answer: sent });
  return answer;
}

export async function deleteOldIdempotencyKeys(db: Db) {
  await db.delete(doneRequest).where(lt(doneRequest.at, daysAgo(1)));
}
