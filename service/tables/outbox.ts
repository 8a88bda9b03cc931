import { sql } from "drizzle-orm";
import { boolean, index, integer, pgTable, text } from "drizzle-orm/pg-core";
import { client } from "./clients";
import { createdAt, id, moment } from "./columns";

export type Channel = "email" | "sms" | "voice" | "push";

/** Messages to people: written by core/outbox.ts, sent by core/mailer.ts. */
export const outbox = pgTable(
  "outbox",
  {
    id: id(),
    channel: text().$type<Channel>().notNull(),
    recipient: text().notNull(),
    subject: text().notNull().default(""),
    body: text().notNull(),
    /** The same mail as HTML, where it has that form too. */
    html: text(),
    createdAt: createdAt(),
    /** When to send it, or try again. Null once it is given up. */
    dueAt: moment().defaultNow(),
    sentAt: moment(),
    attempts: integer().notNull().default(0),
    lastError: text(),
    /** Set for a one-time code or link: it is not sent after this time, and its body is erased once sent. */
    expiresAt: moment(),
    /** Where an answer goes, if not to the service. */
    replyTo: text(),
    /** The organisation that sent it, while the operator has not released that one: it sends few messages a day. */
    limitedClientId: integer().references(() => client.id),
    /** A stranger's form has caused it. Such mails are counted apart from what the organisation itself sends. */
    isOfForm: boolean().notNull().default(false),
    /** It waits behind everything else. */
    isReachOut: boolean().notNull().default(false),
    /** The sessions whose pages have shown a push. */
    takenBy: integer().array().notNull().default([]),
  },
  (t) => [
    index("outbox_waiting")
      .on(t.channel, t.isReachOut, t.expiresAt, t.dueAt, t.id)
      .where(sql`${t.sentAt} is null and ${t.dueAt} is not null`),
    index("outbox_limited").on(t.limitedClientId, t.sentAt).where(sql`${t.limitedClientId} is not null`),
    // Browsers poll for their pushes.
    index("outbox_push").on(t.recipient, t.sentAt).where(sql`${t.channel} = 'push'`),
  ],
);
