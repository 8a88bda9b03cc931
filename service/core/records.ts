import { eq } from "drizzle-orm";
import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
import { brokenUniqueConstraint, type Db } from "./database";
import { notFound, Refusal } from "./refusal";
import { oneLine } from "./text";

type Table = PgTable & { id: AnyPgColumn };

/** The distinct ids of a text in which "," or "~" joins them. "-1" and an empty entry name none. */
export function parseIds(joined: string | null | undefined): number[] {
  const ids = (joined ?? "")
    .split(/[,~]/)
    .map((id) => id.trim())
    .filter((id) => id !== "" && id !== "-1");
  if (!ids.every((id) => /^\d+$/.test(id) && Number(id) < 2 ** 31)) throw notFound();
  return [...new Set(ids.map(Number))];
}

export const maxNameLength = 200;

/** A record's name as it is stored, or the refusal of an empty or too long one. */
export function checkedName(typed: string, { maxLength = maxNameLength, code = 400 } = {}): string {
  const name = oneLine(typed);
  if (!name || name.length > maxLength) throw new Refusal(code, `A name needs 1 to ${maxLength} characters.`);
  return name;
}

/** Refuses a name that is empty or too long; `oneLine` has trimmed it. */
export function checkName(name: string | undefined, options?: Parameters<typeof checkedName>[1]) {
  if (name !== undefined) checkedName(name, options);
}

/** Turns a broken unique index into a refusal. */
export async function unlessDuplicate<T>(
  write: PromiseLike<T>,
  { code = 204, message = "This name exists already." } = {},
): Promise<T> {
  try {
    return await write;
  } catch (error) {
    throw brokenUniqueConstraint(error) ? new Refusal(code, message) : error;
  }
}

/** The condition of a list's filter: "Y" asks for the active rows, anything else for all. */
export const activeFilter = (table: { active: AnyPgColumn }, wanted: string | number | undefined) =>
  wanted === "Y" ? eq(table.active, true) : undefined;

/** Makes the changes below a row take turns, until the transaction ends. Inserts that refer to it do not wait. */
export const lockRow = (tx: Db, table: Table, id: number) =>
  tx.select({ id: table.id }).from(table).where(eq(table.id, id)).for("no key update");
