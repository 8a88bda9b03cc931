import { eq } from "drizzle-orm";
import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
import { maxEntries } from "../../contract/limits";
import type { Db } from "./database";
import { Refusal } from "./refusal";

type ListTable = PgTable & { clientId: AnyPgColumn };

/** How many more entries fit into a client's list. */
export const roomIn = async (db: Db, table: ListTable, clientId: number) =>
  maxEntries - (await db.$count(table as PgTable, eq(table.clientId, clientId)));

/** Call it before an entry is added. */
export async function assertRoom(db: Db, table: ListTable, clientId: number) {
  if ((await roomIn(db, table, clientId)) > 0) return;
  throw new Refusal(
    400,
    "This list is full: it holds {count} entries, including inactive ones. Please rename one that nobody needs.",
    { messageKey: "refusal_listFull", messageValues: { count: maxEntries } },
  );
}
