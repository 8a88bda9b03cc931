import { lt } from "drizzle-orm";
import { doneRequest } from "../tables/sign-in";
import type { Db } from "./database";
import type { Call } from "./endpoints";

/**
 * Whether this was done before, and only the answer got lost: pages send the same again under the same key. To be
 * asked first in the transaction that does it, so that the key is kept with what was done, or neither.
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
  await db.delete(doneRequest).where(lt(doneRequest.at, new Date(Date.now() - 24 * 3600_000)));
}
