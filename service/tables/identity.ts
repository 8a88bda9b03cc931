import { index, integer, jsonb, pgTable, primaryKey, text } from "drizzle-orm/pg-core";
import { moment, owned } from "./columns";
import { account } from "./people";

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
});

/** A session at another identity server. Ours with the same access token goes on as long as it does. */
export const externalSession = pgTable("external_session", {
  /** SHA-256 of the access token that the page has. */
  tokenHash: text().primaryKey(),
  realm: text().notNull(),
  /** Encrypted. */
  refreshToken: text().notNull(),
  /** How long an access token lives there. */
  tokenSeconds: integer().notNull(),
  /** When the identity server last confirmed the session. */
  confirmedAt: moment().notNull(),
  /** The first request after this asks it again. */
  renewAt: moment().notNull(),
  /** Until then, one process is asking for all. */
  askedUntil: moment(),
});

/** Who has signed in as whom at another identity server: names and addresses change there and here. */
export const externalIdentity = pgTable(
  "external_identity",
  {
    /** The realm and its own id of the person. */
    subject: text().primaryKey(),
    accountId: owned(() => account.id),
  },
  (t) => [index().on(t.accountId)],
);
