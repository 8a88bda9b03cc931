import { type AnyColumn, type SQL, sql } from "drizzle-orm";
import { type LookupKind, lookupLabel } from "../tables/lookup-lists";

interface LookupTable {
  id: AnyColumn;
  name: AnyColumn;
}

/** With its table's name, which a query on one table leaves out: below, "id" alone would be the label's. */
const qualified = (column: AnyColumn) => sql`${column.table}.${sql.identifier(column.name)}`;

/** What an entry of a list is called: in the wanted language, else in English, else by its base name. */
export function shownLabel(kind: LookupKind, table: LookupTable, languageId: number): SQL<string> {
  return sql<string>`coalesce((
    select ${lookupLabel.text} from ${lookupLabel}
    where ${lookupLabel.kind} = ${kind} and ${lookupLabel.entryId} = ${qualified(table.id)}
      and ${lookupLabel.languageId} in (${languageId}, 1) and ${lookupLabel.text} <> ''
    order by ${lookupLabel.languageId} = ${languageId} desc limit 1), ${qualified(table.name)})`;
}
