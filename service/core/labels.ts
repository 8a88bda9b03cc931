import { type AnyColumn, type SQL, sql } from "drizzle-orm";
import { type LookupKind, lookupLabel } from "../tables/lookups";

interface LookupTable {
  id: AnyColumn;
  name: AnyColumn;
}

/** What an entry of a list is called: in the wanted language, else in English, else by its base name. */
export function shownLabel(kind: LookupKind, table: LookupTable, languageId: number): SQL<string> {
  return sql<string>`coalesce((
    select ${lookupLabel.text} from ${lookupLabel}
    where ${lookupLabel.kind} = ${kind} and ${lookupLabel.entryId} = ${table.id}
      and ${lookupLabel.languageId} in (${languageId}, 1) and ${lookupLabel.text} <> ''
    order by ${lookupLabel.languageId} = ${languageId} desc limit 1), ${table.name})`;
}
