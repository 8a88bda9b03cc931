import { pgTable, text } from "drizzle-orm/pg-core";

/** One row: the digest of the triggers and migrations as they were last installed. */
export const installedTriggers = pgTable("installed_triggers", { digest: text().primaryKey() });
