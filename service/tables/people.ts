import { sql } from "drizzle-orm";
import { boolean, index, integer, pgTable, primaryKey, text, uniqueIndex } from "drizzle-orm/pg-core";
import { createdAt, folded, id, moment, owned } from "./columns";
import { client, project } from "./organisation";

export const userType = pgTable("user_type", {
  id: id(),
  /** ST employee or reporter, TH team lead, HM manager. */
  code: text().notNull().unique(),
  name: text().notNull(),
});

export const account = pgTable(
  "account",
  {
    id: id(),
    clientId: owned(() => client.id),
    /** The person's own project; see accountProject for all that are open to it. */
    projectId: owned(() => project.id),
    userTypeId: owned(() => userType.id),
    loginName: text().notNull(),
    userName: text().notNull(),
    searchName: text()
      .notNull()
      .generatedAlwaysAs(folded(sql.raw("user_name"))),
    emailId: text(),
    notificationMobile: text(),
    picture: text(),
    isAdmin: boolean().notNull().default(false),
    isSupervisor: boolean().notNull().default(false),
    isStakeholder: boolean().notNull().default(false),
    singleSignOn: boolean().notNull().default(false),
    languageId: integer().notNull().default(1),
    active: boolean().notNull().default(true),
    /** Argon2. Null: this person signs in elsewhere. */
    passwordHash: text(),
    passwordExpiresAt: moment(),
    mustChangePassword: boolean().notNull().default(false),
    hasSecurityQuestions: boolean().notNull().default(false),
    failedAttempts: integer().notNull().default(0),
    lockedUntil: moment(),
    /** The organisation's directory refuses this person; its code picks the message. */
    directoryRefusal: text(),
    createdAt: createdAt(),
  },
  (t) => [
    uniqueIndex("account_login").on(sql`lower(${t.loginName})`),
    index("account_email").on(sql`lower(${t.emailId})`),
    index().on(t.clientId),
    index().on(t.projectId),
    index("account_words").using("gin", t.searchName.op("gin_trgm_ops")),
  ],
);

/** The projects that are open to a person. The first is the one a sign-in starts in. */
export const accountProject = pgTable(
  "account_project",
  {
    accountId: owned(() => account.id),
    projectId: owned(() => project.id),
    position: integer().notNull().default(0),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.projectId] }), index().on(t.projectId)],
);

/** Whose reports a manager may look after besides the own ones. */
export const reportsTo = pgTable(
  "reports_to",
  {
    managerId: owned(() => account.id),
    accountId: owned(() => account.id),
  },
  (t) => [primaryKey({ columns: [t.managerId, t.accountId] })],
);

/** A person record: a member, a customer or somebody tracked. Members have one a project. */
export const person = pgTable(
  "person",
  {
    id: id(),
    clientId: owned(() => client.id),
    projectId: owned(() => project.id),
    accountId: integer().references(() => account.id),
    firstName: text().notNull(),
    lastName: text().notNull(),
  },
  (t) => [index().on(t.accountId), index().on(t.projectId)],
);
