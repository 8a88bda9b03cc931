import { type SQL, type SQLWrapper, sql } from "drizzle-orm";
import { type AnyPgColumn, integer, text, timestamp } from "drizzle-orm/pg-core";

/** Ids below 1000 are kept for entries that screens know by number, such as menus and languages. */
export const id = () => integer().primaryKey().generatedByDefaultAsIdentity({ startWith: 1000 });

export const moment = () => timestamp({ withTimezone: true });
export const createdAt = () => moment().notNull().defaultNow();

const accented = "ÀÁÂÃÄÅÇÈÉÊËÌÍÎÏÑÒÓÔÕÖØÙÚÛÜÝàáâãäåçèéêëìíîïñòóôõöøùúûüýÿ";
const plain = "aaaaaaceeeeiiiinoooooouuuuyaaaaaaceeeeiiiinoooooouuuuyy";

/** How texts are compared when people search: "Café" is found by "cafe". The same on every server, whatever its locale. */
export const folded = (words: SQLWrapper | string): SQL<string> =>
  sql`lower(translate(${words}, ${sql.raw(`'${accented}', '${plain}'`)}))`;

/** The stored `folded` form of another column, named as in the database. Empty where that one is null. */
export const foldedCopy = (column: string) =>
  text()
    .notNull()
    .generatedAlwaysAs(folded(sql.raw(`coalesce(${column}, '')`)));

/** A required foreign key. */
export const owned = (to: () => AnyPgColumn) => integer().notNull().references(to);
