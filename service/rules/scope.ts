import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
import type { Call } from "../requests/endpoints";
import { type Own, ownRow, projectFor } from "../requests/scope";

type ProjectTable = PgTable & { id: AnyPgColumn; clientId: AnyPgColumn; projectId: AnyPgColumn };
export type Asker = Pick<Call<unknown>, "db" | "caller">;

/** A row of a project that the caller reaches. */
export async function reachedRow<T extends ProjectTable>({ db, caller }: Asker, table: T, id: number) {
  const row = await ownRow(db, table, id, caller.clientId);
  await projectFor(db, caller, row.projectId as number);
  return row;
}

/** What a save is about: a new row for the id 0, else one of a project that the caller reaches. */
export async function ownToSave(asker: Asker, table: ProjectTable, id: number): Promise<Own> {
  if (id !== 0) await reachedRow(asker, table, id);
  return { id, clientId: asker.caller.clientId };
}
