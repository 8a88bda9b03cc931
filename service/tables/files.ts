import { index, integer, jsonb, pgTable, primaryKey, text } from "drizzle-orm/pg-core";
import { client } from "./clients";
import { createdAt, id, moment, owned } from "./columns";
import { account } from "./people";

/** A picture or document. The bytes lie in the data folder under `storedName`. */
export const attachment = pgTable("attachment", {
  id: id(),
  /** Made by the service, never by the sender: "<id>_<readable>_<random>.<kind>". */
  storedName: text().notNull().unique(),
  contentType: text().notNull(),
  size: integer().notNull(),
});

/** An export or report, served for an hour to the person who generated it. */
export const generatedFile = pgTable("generated_file", {
  /** Random: it is the file's address and its name in the data folder. */
  key: text().primaryKey(),
  accountId: owned(() => account.id),
  name: text().notNull(),
  createdAt: createdAt(),
});

/** One uploaded workbook. The counts grow with every batch that is stored. */
export const importJob = pgTable(
  "import_job",
  {
    id: id(),
    clientId: owned(() => client.id),
    accountId: owned(() => account.id),
    /** What is imported, such as "people" or "category". */
    kind: text().notNull(),
    fileName: text().notNull(),
    /** Who is mailed the outcome. */
    recipients: text().array().notNull(),
    state: text().$type<"running" | "done" | "failed">().notNull().default("running"),
    total: integer().notNull(),
    inserted: integer().notNull().default(0),
    updated: integer().notNull().default(0),
    unchanged: integer().notNull().default(0),
    rejected: integer().notNull().default(0),
    createdAt: createdAt(),
    /** Renewed while a process works on it. */
    heartbeatAt: createdAt(),
    finishedAt: moment(),
  },
  (t) => [index().on(t.clientId, t.id)],
);

export type ImportJob = typeof importJob.$inferSelect;
export type ImportStatus = "inserted" | "updated" | "unchanged" | "rejected";

/** What became of one row of a workbook. */
export const importRow = pgTable(
  "import_row",
  {
    jobId: integer()
      .notNull()
      .references(() => importJob.id, { onDelete: "cascade" }),
    rowNumber: integer().notNull(),
    status: text().$type<ImportStatus>().notNull(),
    reason: text(),
    cells: jsonb().$type<Record<string, string>>().notNull(),
  },
  (t) => [primaryKey({ columns: [t.jobId, t.rowNumber] })],
);
