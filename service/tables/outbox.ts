import { sql } from "drizzle-orm";
import { index, integer, pgTable, text } from "drizzle-orm/pg-core";
import { createdAt, id, moment } from "./columns";

/** Mails, text messages and pushes to be sent. Written with the change that causes them. */
export const outbox = pgTable(
  "outbox",
  {
    id: id(),
    channel: text().$type<"email" | "sms" | "push">().notNull(),
    recipient: text().notNull(),
    subject: text().notNull().default(""),
    body: text().notNull(),
    createdAt: createdAt(),
    sentAt: moment(),
    attempts: integer().notNull().default(0),
    lastError: text(),
    /** Of a code or a link: it is not sent any more then, and its text does not outlast the sending. */
    expiresAt: moment(),
  },
  (t) => [
    index().on(t.channel, t.sentAt),
    // Browsers ask for theirs again and again.
    index("outbox_push").on(t.recipient).where(sql`${t.channel} = 'push' and ${t.sentAt} is null`),
  ],
);
