import { integer, timestamp } from "drizzle-orm/pg-core";

/** Ids below 1000 are kept for entries that screens know by number, such as menus and languages. */
export const id = () => integer().primaryKey().generatedByDefaultAsIdentity({ startWith: 1000 });

export const moment = () => timestamp({ withTimezone: true });
export const createdAt = () => moment().notNull().defaultNow();
