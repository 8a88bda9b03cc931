import { type AnyColumn, type SQL, sql } from "drizzle-orm";
import { type LookupKind, lookupLabel } from "../tables/lookup-lists";

interface LookupTable {
  id: AnyColumn;
}

const label = (text: AnyColumn, name: string, kind: LookupKind, { id }: LookupTable, languageId: number) =>
  // With the table's name, which a query on one table leaves out: "id" alone would be the label's.
  sql<string>`coalesce((
    select ${text} from ${lookupLabel}
    where ${lookupLabel.kind} = ${kind} and ${lookupLabel.entryId} = ${id.table}.id
      and ${lookupLabel.languageId} in (${languageId}, 1) and ${lookupLabel.text} <> ''
    order by ${lookupLabel.languageId} = ${languageId} desc limit 1), ${id.table}.${sql.identifier(name)})`;

/** What an entry of a list is called: in the wanted language, else in English, else by its base name. */
export const shownLabel = (kind: LookupKind, table: LookupTable, languageId: number): SQL<string> =>
  label(lookupLabel.text, "name", kind, table, languageId);

/** The same as it is stored for searches. */
export const searchedLabel = (kind: LookupKind, table: LookupTable, languageId: number): SQL<string> =>
  label(lookupLabel.searchText, "search_name", kind, table, languageId);
