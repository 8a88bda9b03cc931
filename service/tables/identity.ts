import { index, jsonb, pgTable, primaryKey, text } from "drizzle-orm/pg-core";
import { moment } from "./columns";

/** The local identity server's sessions, grants and codes. */
export const identityRecord = pgTable(
  "identity_record",
  {
    model: text().notNull(),
    id: text().notNull(),
    payload: jsonb().$type<Record<string, unknown>>().notNull(),
    uid: text(),
    grantId: text(),
    consumedAt: moment(),
    expiresAt: moment(),
  },
  (t) => [
    primaryKey({ columns: [t.model, t.id] }),
    index().on(t.uid),
    index().on(t.grantId),
    index().on(t.expiresAt),
  ],
);

/** Secrets that the service makes for itself on its first start: signing keys, cookie keys. */
export const ownSecret = pgTable("own_secret", {
  name: text().primaryKey(),
  value: jsonb().$type<unknown>().notNull(),
  createdAt: moment().notNull().defaultNow(),
});
