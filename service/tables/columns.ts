import { type SQL, type SQLWrapper, sql } from "drizzle-orm";
import { type AnyPgColumn, index, integer, text, timestamp } from "drizzle-orm/pg-core";

/** Ids below 1000 are reserved for entries that screens know by number, such as menus and languages. */
export const id = () => integer().primaryKey().generatedByDefaultAsIdentity({ startWith: 1000 });

export const moment = () => timestamp({ withTimezone: true });
export const createdAt = () => moment().notNull().defaultNow();

/**
 * How texts are compared when people search: "Şahin" is found by "sahin". The function was made by a migration: a
 * stored column holds what an earlier form of it gave.
 */
export const folded = (words: SQLWrapper | string): SQL<string> => sql`fold_words(${words})`;

/** The stored `folded` form of another column, named as in the database. Empty where that one is null. */
export const foldedCopy = (column: string) =>
  text()
    .notNull()
    .generatedAlwaysAs(folded(sql.raw(`coalesce(${column}, '')`)));

/** "Li" as "LLii". A trigram index needs three letters; one on this form also finds two. */
export const doubled = (words: SQLWrapper): SQL<string> => sql`regexp_replace(${words}, '.', '\\&\\&', 'g')`;

/** A folded name without blanks and marks: nobody reads "Ada Quinn." as another name than "Ada Quinn". */
export const lettersOf = (name: SQLWrapper): SQL<string> =>
  sql`regexp_replace(${name}, '[\\x01-\\x2f\\x3a-\\x40\\x5b-\\x60\\x7b-\\x7f]+', '', 'g')`;

/** The signs outside ASCII. In scripts without blanks, two of them are a whole word. */
export const beyondAscii = (words: SQLWrapper): SQL<string> =>
  sql`regexp_replace(${words}, '[\\x01-\\x7f]+', ' ', 'g')`;

/** For `containsShort`. It must not be partial, or PostgreSQL has no statistics that tell when to use it. */
export const pairsIndex = (name: string, column: SQLWrapper) =>
  index(name).using("gin", sql`${doubled(column)} gin_trgm_ops`);

/** A required foreign key. */
export const owned = (to: () => AnyPgColumn) => integer().notNull().references(to);
