import { bigint, boolean, integer, pgTable, text } from "drizzle-orm/pg-core";
import { client, project } from "./clients";
import { createdAt, moment, owned } from "./columns";

/**
 * A stakeholder who was mailed a link. Until it is opened there is no account, and the address is still free. Afterwards
 * the link tells the same to other browsers.
 */
export const pendingSignUp = pgTable("pending_sign_up", {
  /** The address in lower case. */
  mailbox: text().primaryKey(),
  /** SHA-256 of the token in the link. */
  tokenHash: text().notNull().unique(),
  clientId: owned(() => client.id),
  /** The company of the link. Without it, the first. */
  projectId: integer().references(() => project.id),
  emailId: text().notNull(),
  firstName: text().notNull(),
  middleName: text().notNull(),
  lastName: text().notNull(),
  mobile: text(),
  languageId: integer().notNull(),
  passwordHash: text().notNull(),
  expiresAt: moment().notNull(),
  isOpened: boolean().notNull().default(false),
});

/** A company that asks to be enrolled. */
export const enquiry = pgTable("enquiry", {
  /** Random, because whoever knows it may change the row. */
  id: bigint({ mode: "number" }).primaryKey(),
  name: text().notNull(),
  position: text().notNull(),
  email: text().notNull(),
  phone: text().notNull(),
  company: text().notNull(),
  location: text().notNull(),
  createdAt: createdAt(),
});
