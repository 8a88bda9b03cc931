import { lt } from "drizzle-orm";
import type { Db } from "../core/database";
import { daysAgo } from "../core/days";
import { doneRequest } from "../tables/sign-in";
import type { Call } from "./endpoints";

/**
 * Whether this request is a retry of one that succeeded, by its idempotency key. Call it first in the transaction,
 * so that the key is stored together with the change.
 */
export async function wasDone(
  tx: Db,
  { caller, request }: Pick<Call<unknown>, "caller" | "request">,
): Promise<boolean> {
  const idempotencyKey = request.headers["idempotency-key"];
  if (typeof idempotencyKey !== "string" || !idempotencyKey || idempotencyKey.length > 100) return false;
  const kept = await tx
    .insert(doneRequest)
    .values({ accountId: caller.userId, idempotencyKey })
    .onConflictDoNothing()
    .returning({ at: doneRequest.at });
  return kept.length === 0;
}

export async function deleteOldIdempotencyKeys(db: Db) {
  await db.delete(doneRequest).where(lt(doneRequest.at, daysAgo(1)));
}
