import { desc, eq, inArray, sql } from "drizzle-orm";
import { labelSet } from "../tables/languages";
import type { Db } from "./database";

/** A text of the label files in somebody's language, for what the service itself writes to people. */
export async function screenText(db: Db, languageId: number, key: string, builtIn: string): Promise<string> {
  const rows = await db
    .select({ text: sql<string | null>`${labelSet.labels} ->> ${key}` })
    .from(labelSet)
    .where(inArray(labelSet.languageId, [languageId, 1]))
    .orderBy(desc(eq(labelSet.languageId, languageId)));
  return rows.find((row) => row.text)?.text ?? builtIn;
}
