import { setTimeout } from "node:timers/promises";
import { and, eq, isNull, lt, sql } from "drizzle-orm";
import type { FastifyReply, FastifyRequest } from "fastify";
import type { Db } from "../core/database";
import { daysAgo } from "../core/days";
import { doneRequest } from "../tables/sign-in";

/** After this long without an answer, the process that was at work has ended. */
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
    await setTimeout(100);
  }
  const answer = await work().catch(async (error) => {
    await db.delete(doneRequest).where(isThis);
    throw error;
  });
  // Serialized, it holds nothing beyond the contract.
  const sent = String(reply.serialize(answer));
  await db.update(doneRequest).set({ answer: sent }).where(isThis);
  return answer;
}

export async function deleteOldIdempotencyKeys(db: Db) {
  await db.delete(doneRequest).where(lt(doneRequest.at, daysAgo(1)));
}
