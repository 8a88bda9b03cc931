import { integer, pgTable, text } from "drizzle-orm/pg-core";
import { createdAt, id, owned } from "./columns";
import { account } from "./people";

/** A picture or document. The bytes lie in the data folder under `storedName`. */
export const attachment = pgTable("attachment", {
  id: id(),
  /** Made by the service, never by the sender: "<id>_<readable>_<random>.<kind>". */
  storedName: text().notNull().unique(),
  originalName: text().notNull(),
  contentType: text().notNull(),
  size: integer().notNull(),
  createdAt: createdAt(),
});

/** An export or report. It is served to its maker alone, for an hour. */
export const generatedFile = pgTable("generated_file", {
  /** Random: it is the file's address and its name in the data folder. */
  key: text().primaryKey(),
  accountId: owned(() => account.id),
  name: text().notNull(),
  createdAt: createdAt(),
});
