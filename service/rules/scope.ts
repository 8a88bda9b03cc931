import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
import type { Call } from "../requests/endpoints";
import { ownRow, projectFor } from "../requests/scope";

type ProjectTable = PgTable & { id: AnyPgColumn; clientId: AnyPgColumn; projectId: AnyPgColumn };
export type Asker = Pick<Call<unknown>, "db" | "caller">;

/** A row of a project that the caller reaches. */
export async function reachedRow<T extends ProjectTable>({ db, caller }: Asker, table: T, id: number) {
  const row = await ownRow(db, table, id, caller.clientId);
  await projectFor(db, caller, row.projectId as number);
  return row;
}
