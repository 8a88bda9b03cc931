import { boolean, index, integer, pgTable, primaryKey, text } from "drizzle-orm/pg-core";
import { createdAt, moment } from "./columns";
import { account } from "./people";

/** One request for a code by mail. */
export const mailboxChallenge = pgTable(
  "mailbox_challenge",
  {
    transactionId: text().primaryKey(),
    /** Where the code went, in lower case; empty where the name has no address. */
    mailbox: text().notNull(),
    createdAt: createdAt(),
  },
  (t) => [index().on(t.createdAt)],
);

/** A browser has typed in the code that went to this mailbox. */
export const mailboxProof = pgTable("mailbox_proof", {
  /** SHA-256 of the secret in the cookie. */
  secretHash: text().primaryKey(),
  mailbox: text().notNull(),
  /** It has allowed what it can allow. The next sign-in of this browser still asks for no other code. */
  isSpent: boolean().notNull().default(false),
  answerTriesLeft: integer().notNull().default(5),
  expiresAt: moment().notNull(),
});

/** Two for an account, or none. */
export const securityAnswer = pgTable(
  "security_answer",
  {
    accountId: integer()
      .notNull()
      .references(() => account.id, { onDelete: "cascade" }),
    position: integer().notNull(),
    questionId: integer().notNull(),
    /** Argon2 of the answer, as credentials/questions.ts compares it. */
    answerHash: text().notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.position] })],
);
