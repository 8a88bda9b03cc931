import { bigint, boolean, index, integer, jsonb, pgTable, text } from "drizzle-orm/pg-core";
import { createdAt, moment } from "./columns";
import { account, type person } from "./people";

type Account = typeof account.$inferInsert;
type Person = typeof person.$inferInsert;

/** What somebody has filled in who registers. */
export interface Registration {
  clientId: number;
  /** The company of the link, or the chosen one. Without it, the first. */
  projectId?: number | null;
  /** Decides about company and user type in place of that. */
  inviteCode?: string;
  account: { emailId: string } & Pick<
    Account,
    "loginName" | "notificationMobile" | "languageId" | "isStakeholder"
  >;
  person: Pick<
    Person,
    "firstName" | "middleName" | "lastName" | "gender" | "departmentId" | "address1" | "statedCode"
  >;
  /** The chosen superiors, else those of the company. */
  reportsTo?: number[];
}

/**
 * A public form that waits for its mailed link. Until that is opened there is no account, and the address is still free.
 * Several may wait for one mailbox, and each link works.
 */
export const pendingSignUp = pgTable(
  "pending_sign_up",
  {
    /** SHA-256 of the token in the link. */
    tokenHash: text().primaryKey(),
    /** The address in lower case. */
    mailbox: text().notNull(),
    form: jsonb().$type<Registration>().notNull(),
    /** Null where the form asks for no password: the link leads to its choice. */
    passwordHash: text(),
    /** Whom the link has let in. It says the same in another browser. */
    accountId: integer().references(() => account.id),
    /** The link has led to no account, since the address has one: the typed password opens nothing. */
    isRefused: boolean().notNull().default(false),
    expiresAt: moment().notNull(),
  },
  (t) => [index().on(t.mailbox)],
);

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
