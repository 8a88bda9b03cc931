import { bigint, pgTable, text } from "drizzle-orm/pg-core";
import { moment } from "./columns";

/** The counters of core/rate-limit.ts, shared by all processes. */
export const rateCounter = pgTable("rate_counter", {
  /** SHA-256 of the limit's name and the key, so the table lists no addresses or typed names. */
  keyHash: text().primaryKey(),
  used: bigint({ mode: "number" }).notNull(),
  resetsAt: moment().notNull(),
});
