import { desc, eq, inArray, sql } from "drizzle-orm";
import { labelSet } from "../tables/languages";
import type { Db } from "./database";
import { withValues } from "./text";

/**
 * A translated label for mails and messages, falling back to English and then to `builtIn`. `values` fill its
 * "{name}"s. A list of keys leads into a nested label.
 */
export async function screenText(
  db: Db,
  languageId: number,
  key: string | string[],
  builtIn: string,
  values: Record<string, string | number> = {},
): Promise<string> {
  const path = [key].flat().map((step) => sql`${step}::text`);
  const rows = await db
    .select({ text: sql<string | null>`${labelSet.labels} #>> array[${sql.join(path, sql`, `)}]` })
    .from(labelSet)
    .where(inArray(labelSet.languageId, [languageId, 1]))
    .orderBy(desc(eq(labelSet.languageId, languageId)));
  const text = rows.find((row) => row.text)?.text ?? builtIn;
  return withValues(text, values);
}

/** Several labels by their keys, in one request. */
export async function screenTexts<Name extends string>(
  db: Db,
  languageId: number,
  texts: Record<Name, [key: string, builtIn: string]>,
): Promise<Record<Name, string>> {
  const wanted = Object.entries<[string, string]>(texts);
  const columns = wanted.map(([, [key]]) => sql`${sql.identifier(key)} text`);
  const rows = await db
    .select({ found: sql<Record<string, string | null>>`to_jsonb(found)` })
    .from(labelSet)
    .innerJoin(sql`jsonb_to_record(${labelSet.labels}) as found(${sql.join(columns, sql`, `)})`, sql`true`)
    .where(inArray(labelSet.languageId, [languageId, 1]))
    .orderBy(desc(eq(labelSet.languageId, languageId)));
  const textOf = (key: string) => rows.find(({ found }) => found[key])?.found[key];
  return Object.fromEntries(wanted.map(([name, [key, builtIn]]) => [name, textOf(key) ?? builtIn])) as Record<
    Name,
    string
  >;
}
