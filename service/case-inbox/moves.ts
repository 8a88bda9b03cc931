import { asc, eq, inArray } from "drizzle-orm";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { type ConcernStatus, concern, concernMove } from "../tables/concerns";

/** From which statuses a concern may come into each. */
const ways: Record<ConcernStatus, ConcernStatus[]> = {
  New: ["Junk"],
  Pending: ["New", "Pending", "Closed"],
  Closed: ["New", "Pending"],
  Junk: ["New", "Pending"],
};

export interface Move {
  to: ConcernStatus;
  reason: string;
  comment?: string;
  byId: number;
  /** Where the manager saw them, when that is narrower than what the status allows. */
  from?: ConcernStatus[];
}

/**
 * Takes concerns to another status: all of them or none. Call it inside a transaction, for concerns that the
 * caller may see. One that is already there stays as it is: a second click is no fault.
 */
export async function moveConcerns(tx: Db, ids: number[], move: Move) {
  // Locked in one order, so that two managers who move the same ones wait instead of blocking each other.
  const rows = await tx
    .select({ id: concern.id, status: concern.status })
    .from(concern)
    .where(inArray(concern.id, ids))
    .orderBy(asc(concern.id))
    .for("update");
  const allowed = move.from ?? ways[move.to];
  const moving = rows.filter((row) => row.status !== move.to);
  if (moving.some((row) => !allowed.includes(row.status)))
    throw new Refusal(409, "Somebody else has moved this concern in the meantime. Please refresh the list.");
  if (moving.length === 0) return;
  await tx
    .update(concern)
    .set({ status: move.to, statusChangedAt: new Date() })
    .where(
      inArray(
        concern.id,
        moving.map((row) => row.id),
      ),
    );
  await tx.insert(concernMove).values(
    moving.map(({ id, status }) => ({
      concernId: id,
      from: status,
      to: move.to,
      reason: move.reason,
      comment: move.comment ?? "",
      byId: move.byId,
    })),
  );
}

export const touch = (tx: Db, id: number, change: Partial<typeof concern.$inferInsert>) =>
  tx.update(concern).set(change).where(eq(concern.id, id));
