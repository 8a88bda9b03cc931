import { integer, jsonb, pgTable, text } from "drizzle-orm/pg-core";
import { id } from "./columns";

export const language = pgTable("language", {
  id: id(),
  name: text().notNull(),
  alias: text().notNull(),
  /** The language code of its label file. */
  code: text().notNull(),
  iconName: text().notNull(),
  mobileIcon: text().notNull(),
  loginText: text().notNull(),
  position: integer().notNull(),
});

/** The screen texts of one language, as its label file holds them. */
export const labelSet = pgTable("label_set", {
  languageId: integer()
    .primaryKey()
    .references(() => language.id),
  labels: jsonb().$type<Record<string, unknown>>().notNull(),
  /** Digest of the shipped label file. Only a changed file replaces the set, with its edits. */
  fileHash: text().notNull(),
});
