import { setTimeout as pause } from "node:timers/promises";
import { and, eq, isNull, lt, sql } from "drizzle-orm";
import type { FastifyReply, FastifyRequest } from "fastify";
import type { Db } from "../core/database";
import { daysAgo } from "../core/days";
import { doneRequest } from "../tables/sign-in";

const renewedEvery = 5000;

/**
 * The process that was at work has ended: it would have renewed its claim. A frozen one loses its transaction after 15
 * seconds.
 */
const isGivenUp = and(isNull(doneRequest.answer), lt(doneRequest.at, sql`now() - interval '20 seconds'`));

type Key = Pick<typeof doneRequest.$inferSelect, "accountId" | "idempotencyKey">;

function keyOf({ headers, caller }: FastifyRequest): Key | undefined {
  const idempotencyKey = headers["idempotency-key"];
  if (typeof idempotencyKey !== "string" || !idempotencyKey || idempotencyKey.length > 100) return undefined;
  return { accountId: caller?.userId ?? 0, idempotencyKey };
}

const isKey = ({ accountId, idempotencyKey }: Key) =>
  and(eq(doneRequest.accountId, accountId), eq(doneRequest.idempotencyKey, idempotencyKey));
const target = [doneRequest.accountId, doneRequest.idempotencyKey];

/** False while another try is at work, or when one has been answered. */
async function claim(db: Db, key: Key): Promise<boolean> {
  const claimed = await db
    .insert(doneRequest)
    .values(key)
    .onConflictDoUpdate({ target, set: { at: sql`now()` }, setWhere: isGivenUp })
    .returning({ at: doneRequest.at });
  return claimed.length > 0;
}

/** Keeps the answer for a retry. False when another try has been answered. */
async function keepAnswer(db: Db, key: Key, reply: FastifyReply, answer: unknown): Promise<boolean> {
  const { attempt } = Object(reply.request.body);
  // Serialized, it holds nothing beyond the contract.
  const kept = {
    answer: String(reply.serialize(attempt === undefined ? answer : { ...Object(answer), attempt })),
  };
  const rows = await db
    .insert(doneRequest)
    .values({ ...key, ...kept })
    .onConflictDoUpdate({ target, set: kept, setWhere: isNull(doneRequest.answer) })
    .returning({ at: doneRequest.at });
  return rows.length > 0;
}

async function keptAnswer(db: Db, key: Key): Promise<string | null | undefined> {
  const [first] = await db.select({ answer: doneRequest.answer }).from(doneRequest).where(isKey(key));
  return first?.answer;
}

/**
 * The one transaction of a request that must not be done twice, whatever breaks down. It gives the whole answer, which is
 * stored with the change. Of two tries that are at work, the later one is undone.
 */
export const changeOnce = <Answer extends object>(
  { db, request, reply }: { db: Db; request: FastifyRequest; reply: FastifyReply },
  work: (tx: Db) => Promise<Answer>,
): Promise<Answer> =>
  db.transaction(async (tx) => {
    const answer = await work(tx);
    const key = keyOf(request);
    if (key && !(await keepAnswer(tx, key, reply, answer))) throw new Error("Another try has done this.");
    return answer;
  });

/**
 * Does a request once: a retry, which carries the same idempotency key, gets the answer that was lost. What was refused or
 * broke down has not been done. Where the process ends between the change and its answer, only `changeOnce` knows that.
 */
export async function once<Answer>(
  db: Db,
  request: FastifyRequest,
  reply: FastifyReply,
  work: () => Promise<Answer>,
): Promise<Answer> {
  const key = keyOf(request);
  if (!key) return work();
  while (!(await claim(db, key))) {
    const first = await keptAnswer(db, key);
    if (first) return JSON.parse(first);
    await pause(100);
  }
  // A lost database ends the work itself.
  const renew = () =>
    db
      .update(doneRequest)
      .set({ at: sql`now()` })
      .where(isKey(key))
      .catch(() => {});
  const renewal = setInterval(renew, renewedEvery);
  try {
    const answer = await work();
    // It is done, also where this cannot be stored.
    await keepAnswer(db, key, reply, answer).catch(() => {});
    return answer;
  } catch (error) {
    await db.delete(doneRequest).where(and(isKey(key), isNull(doneRequest.answer)));
    // The connection may have broken down right after the commit.
    const first = await keptAnswer(db, key);
    if (first) return JSON.parse(first);
    throw error;
  } finally {
    clearInterval(renewal);
  }
}

export async function deleteOldIdempotencyKeys(db: Db) {
  await db.delete(doneRequest).where(lt(doneRequest.at, daysAgo(1)));
}
