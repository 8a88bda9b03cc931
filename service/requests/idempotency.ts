import { and, eq, lt, sql } from "drizzle-orm";
import type { FastifyRequest } from "fastify";
import type { Db } from "../core/database";
import { daysAgo } from "../core/days";
import { nameKey } from "../core/text";
import { account } from "../tables/people";
import { doneRequest } from "../tables/sign-in";
import type { Call } from "./endpoints";

function keyOf({ headers }: Pick<FastifyRequest, "headers">): string | undefined {
  const idempotencyKey = headers["idempotency-key"];
  if (typeof idempotencyKey === "string" && idempotencyKey.length <= 100) return idempotencyKey || undefined;
}

/**
 * Whether this request is a retry of one that succeeded, by its idempotency key. Call it first in the transaction,
 * so that the key is stored together with the change.
 */
export async function wasDone(
  tx: Db,
  { caller, request }: Pick<Call<unknown>, "caller" | "request">,
): Promise<boolean> {
  const idempotencyKey = keyOf(request);
  if (!idempotencyKey) return false;
  const kept = await tx
    .insert(doneRequest)
    .values({ accountId: caller.userId, idempotencyKey })
    .onConflictDoNothing()
    .returning({ at: doneRequest.at });
  return kept.length === 0;
}

/** As `wasDone`, before the transaction: a retry must not be refused for what its first try has used up. */
export async function wasDoneBefore(db: Db, { caller, request }: Pick<Call<unknown>, "caller" | "request">) {
  const idempotencyKey = keyOf(request);
  if (!idempotencyKey) return false;
  const isThis = and(
    eq(doneRequest.accountId, caller.userId),
    eq(doneRequest.idempotencyKey, idempotencyKey),
  );
  return (await db.$count(doneRequest, isThis)) > 0;
}

/** Whether this very request has made an account: its answer was lost, and the address would now count as taken. */
export async function registeredBefore(db: Db, request: FastifyRequest, address: string): Promise<boolean> {
  const idempotencyKey = keyOf(request);
  if (!idempotencyKey) return false;
  const found = await db
    .select({ accountId: account.id })
    .from(doneRequest)
    .innerJoin(account, eq(account.id, doneRequest.accountId))
    .where(
      and(
        eq(doneRequest.idempotencyKey, idempotencyKey),
        eq(sql`lower(${account.emailId})`, nameKey(address)),
      ),
    );
  return found.length > 0;
}

/** Call it in the transaction that makes the account. */
export async function noteRegistration(tx: Db, request: FastifyRequest, accountId: number) {
  const idempotencyKey = keyOf(request);
  if (idempotencyKey)
    await tx.insert(doneRequest).values({ accountId, idempotencyKey }).onConflictDoNothing();
}

export async function deleteOldIdempotencyKeys(db: Db) {
  await db.delete(doneRequest).where(lt(doneRequest.at, daysAgo(1)));
}
