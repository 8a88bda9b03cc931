import { and, eq, type SQL } from "drizzle-orm";
import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
import { maxMessageLength } from "../../contract/notices/constants";
import type { Caller } from "../core/caller";
import { type Db, isOneOf } from "../core/database";
import type { Handlers } from "../core/endpoints";
import { notFound, Refusal } from "../core/refusal";
import { claimedProject } from "../core/scope";
import { decodedText, oneLine } from "../core/text";
import { project } from "../tables/clients";

/** The handlers of some endpoints of one service root. */
export type HandlersOf<Endpoints> = Handlers<{ root: Endpoints }>["root"];

export interface Place {
  clientId: number;
  projectId: number;
}

/** The organisation and project that a body claims. */
export const placeOf = async (db: Db, caller: Caller, claimed: Place): Promise<Place> => ({
  clientId: caller.clientId,
  projectId: (await claimedProject(db, caller, claimed)).id,
});

export const badInput = (reason: string) => new Refusal(400, reason);

/** Ids joined by ",", each once. "-1" and the empty text name none. */
export function parseIds(joined: string): number[] {
  const ids = joined
    .split(",")
    .map((id) => id.trim())
    .filter((id) => id !== "" && id !== "-1");
  if (ids.some((id) => !/^\d{1,9}$/.test(id))) throw notFound();
  return [...new Set(ids.map(Number))];
}

/** The ids of a list, refused unless each names a row that meets the condition. */
export async function knownIds(
  db: Db,
  table: PgTable & { id: AnyPgColumn },
  joined: string,
  isOwn: SQL | undefined,
) {
  const ids = parseIds(joined);
  if (ids.length > 0 && (await db.$count(table, and(isOneOf(table.id, ids), isOwn))) < ids.length)
    throw notFound();
  return ids;
}

export function decodedMessage(sent: string, maxLength = maxMessageLength): string {
  const message = decodedText(sent);
  if (message.length > maxLength) throw badInput(`A text may have ${maxLength} characters at most.`);
  return message;
}

/** Trimmed, and refused where nothing visible is left. */
export function required(typed: string, reason: string): string {
  if (!oneLine(typed)) throw badInput(reason);
  return typed.trim();
}

/** Changes that check a project's other rows take turns. Rows that only refer to the project do not wait. */
export const lockProject = (tx: Db, projectId: number) =>
  tx.select({ id: project.id }).from(project).where(eq(project.id, projectId)).for("no key update");
