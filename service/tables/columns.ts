import { type SQL, type SQLWrapper, sql } from "drizzle-orm";
import { type AnyPgColumn, integer, timestamp } from "drizzle-orm/pg-core";

/** Ids below 1000 are kept for entries that screens know by number, such as menus and languages. */
export const id = () => integer().primaryKey().generatedByDefaultAsIdentity({ startWith: 1000 });

export const moment = () => timestamp({ withTimezone: true });
export const createdAt = () => moment().notNull().defaultNow();

const accented = "ÀÁÂÃÄÅÇÈÉÊËÌÍÎÏÑÒÓÔÕÖØÙÚÛÜÝàáâãäåçèéêëìíîïñòóôõöøùúûüýÿ";
const plain = "aaaaaaceeeeiiiinoooooouuuuyaaaaaaceeeeiiiinoooooouuuuyy";

/** How texts are compared when people search: "Café" is found by "cafe". The same on every server, whatever its locale. */
export const folded = (text: SQLWrapper | string): SQL<string> =>
  sql`lower(translate(${text}, ${sql.raw(`'${accented}', '${plain}'`)}))`;

/** The id of the entry that this one belongs to. */
export const owned = (to: () => AnyPgColumn) => integer().notNull().references(to);
