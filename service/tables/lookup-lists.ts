import { sql } from "drizzle-orm";
import { boolean, index, integer, pgTable, text, uniqueIndex } from "drizzle-orm/pg-core";
import { client } from "./clients";
import { foldedCopy, id, moment, owned } from "./columns";
import { language } from "./languages";

/** What every list of an administrator has in common. */
const entry = () => ({
  id: id(),
  clientId: owned(() => client.id),
  /** The base name. It is a key that stored answers refer to: editing changes labels only. */
  name: text().notNull(),
  active: boolean().notNull().default(true),
  updatedAt: moment().$onUpdate(() => new Date()),
});

/** With a name in each language: see `lookupLabel`. */
const translated = () => ({ ...entry(), searchName: foldedCopy("name") });

export const category = pgTable(
  "category",
  { ...translated(), type: text().$type<"Positive" | "Negative">().notNull() },
  (t) => [index().on(t.clientId)],
);

export const incidentLocation = pgTable("incident_location", translated(), (t) => [index().on(t.clientId)]);

export const reportAction = pgTable(
  "report_action",
  { ...translated(), closes: boolean().notNull().default(false), sequence: integer() },
  (t) => [index().on(t.clientId)],
);

export const department = pgTable("department", translated(), (t) => [index().on(t.clientId)]);

export type LookupKind = "category" | "location" | "action" | "department";

/** An entry's name in one language. Shown: the wanted language, else English, else the base name. */
export const lookupLabel = pgTable(
  "lookup_label",
  {
    id: id(),
    kind: text().$type<LookupKind>().notNull(),
    entryId: integer().notNull(),
    languageId: owned(() => language.id),
    text: text().notNull(),
    searchText: foldedCopy("text"),
  },
  (t) => [
    uniqueIndex().on(t.kind, t.entryId, t.languageId),
    // For the names that another entry may not have.
    index("lookup_label_search").using("hash", t.searchText),
  ],
);

export const riskType = pgTable("risk_type", entry(), (t) => [
  uniqueIndex("risk_type_name").on(t.clientId, sql`lower(${t.name})`),
]);

/** `actionId` is a key into the catalogue in lookup-lists/resolution-actions.ts. */
export const resolutionOption = pgTable(
  "resolution_option",
  { ...entry(), actionId: integer().notNull() },
  (t) => [uniqueIndex("resolution_option_name").on(t.clientId, sql`lower(${t.name})`)],
);
