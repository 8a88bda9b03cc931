import { eq } from "drizzle-orm";
import type { AnyPgColumn } from "drizzle-orm/pg-core";
import { maxEntries } from "../../contract/limits";
import type { Db } from "./database";
import { Refusal } from "./refusal";

/** How many more entries fit into a list. The column names its owner: an organisation, or one of its companies. */
export const roomIn = async (db: Db, column: AnyPgColumn, ownerId: number) =>
  maxEntries - (await db.$count(column.table, eq(column, ownerId)));

/** Call it before an entry is added. */
export async function assertRoom(db: Db, column: AnyPgColumn, ownerId: number) {
  if ((await roomIn(db, column, ownerId)) > 0) return;
  throw new Refusal(
    400,
    "This list is full: it holds {count} entries, including inactive ones. Please rename one that nobody needs.",
    { messageKey: "refusal_listFull", messageValues: { count: maxEntries } },
  );
}
