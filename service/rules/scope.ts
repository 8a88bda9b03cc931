import { eq } from "drizzle-orm";
import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
import { brokenUniqueConstraint, type Db } from "../core/database";
import type { Call } from "../core/endpoints";
import { Refusal } from "../core/refusal";
import { ownRow, projectFor } from "../core/scope";
import { oneLine } from "../core/text";

type ProjectTable = PgTable & { id: AnyPgColumn; clientId: AnyPgColumn; projectId: AnyPgColumn };
export type Asker = Pick<Call<unknown>, "db" | "caller">;

/** A row of a project that the caller reaches. */
export async function reachedRow<T extends ProjectTable>({ db, caller }: Asker, table: T, id: number) {
  const row = await ownRow(db, table, id, caller.clientId);
  await projectFor(db, caller, row.projectId as number);
  return row;
}

export const maxNameLength = 200;

export function checkedName(sent: string): string {
  const name = oneLine(sent);
  if (!name || name.length > maxNameLength)
    throw new Refusal(400, `A name needs 1 to ${maxNameLength} characters.`);
  return name;
}

/** Turns a broken unique index into a refusal. */
export async function unlessDuplicate<T>(write: PromiseLike<T>, message = "This name exists already.") {
  try {
    return await write;
  } catch (error) {
    throw brokenUniqueConstraint(error) ? new Refusal(204, message) : error;
  }
}

/** A status request carries the flag that the page shows, so a repeated one changes nothing more. */
export async function switchFrom(db: Db, table: PgTable & { id: AnyPgColumn }, id: number, shown: "Y" | "N") {
  await db
    .update(table)
    .set({ active: shown === "N" })
    .where(eq(table.id, id));
  return {};
}
