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

type Table = PgTable & { id: AnyPgColumn };

/** Refuses distinct ids unless each names a row that meets the condition. */
export async function checkIds(db: Db, table: Table, ids: number[], isOwn: SQL | undefined) {
  if (ids.length > 0 && (await db.$count(table, and(isOneOf(table.id, ids), isOwn))) < ids.length)
    throw notFound();
}

/** The ids of a list in ascending order, refused unless each names a row that meets the condition. */
export async function knownIds(db: Db, table: Table, joined: string, isOwn: SQL | undefined) {
  const ids = parseIds(joined).sort((a, b) => a - b);
  await checkIds(db, table, ids, isOwn);
  return ids;
}

/** Trimmed, and refused where nothing visible is left. */
export function required(typed: string, reason: string): string {
  if (!oneLine(typed)) throw badInput(reason);
  return typed.trim();
}

/** Of a form's changes: a text that was not changed is not there. */
export function checkFilled(typed: string | undefined, reason: string) {
  if (typed !== undefined) required(typed, reason);
}
