import { and, type SQL } from "drizzle-orm";
import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
import { type Db, isOneOf } from "../core/database";
import { parseIds } from "../core/records";
import { badInput, notFound } from "../core/refusal";
import { oneLine } from "../core/text";
import type { Caller } from "../requests/caller";
import { claimedProject } from "../requests/scope";

export interface Place {
  clientId: number;
  projectId: number;
}

/** The organisation and project that a body claims. */
export const placeOf = async (db: Db, caller: Caller, claimed: Place): Promise<Place> => ({
  clientId: caller.clientId,
  projectId: (await claimedProject(db, caller, claimed)).id,
});

/** The ids of a list in ascending order, refused unless each names a row that meets the condition. */
export async function knownIds(
  db: Db,
  table: PgTable & { id: AnyPgColumn },
  joined: string,
  isOwn: SQL | undefined,
) {
  const ids = parseIds(joined).sort((a, b) => a - b);
  if (ids.length > 0 && (await db.$count(table, and(isOneOf(table.id, ids), isOwn))) < ids.length)
    throw notFound();
  return ids;
}

/** Trimmed, and refused where nothing visible is left. */
export function required(typed: string, reason: string): string {
  if (!oneLine(typed)) throw badInput(reason);
  return typed.trim();
}
