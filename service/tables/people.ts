import { sql } from "drizzle-orm";
import { boolean, date, index, integer, pgTable, primaryKey, text, uniqueIndex } from "drizzle-orm/pg-core";
import { client, project } from "./clients";
import { createdAt, folded, foldedCopy, id, lettersOf, moment, owned, pairsIndex } from "./columns";
import { department } from "./lookup-lists";

export const userType = pgTable("user_type", {
  id: id(),
  /** ST employee or reporter, TH team lead, HM manager. */
  code: text().notNull().unique(),
  name: text().notNull(),
});

/** The rows of `user_type`. */
export const userTypeIds = { ST: 1, TH: 2, HM: 3 } as const;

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
    /** On record: codes and mails go here. */
    emailId: text(),
    /** What was on record before: the organisation's own list may still name the person so. */
    formerEmail: text(),
    /** What the name was before, since such a list may also be older than a marriage. */
    formerName: text(),
    /** The address whose mail the owner has shown to read. See identity/arrivals.ts. */
    provedEmail: text(),
    /** Null: nobody has come in yet. */
    firstSignInAt: moment(),
    notificationMobile: text(),
    picture: text(),
    isAdmin: boolean().notNull().default(false),
    /** Runs the whole service. No request sets it. */
    isOperator: boolean().notNull().default(false),
    isSupervisor: boolean().notNull().default(false),
    isStakeholder: boolean().notNull().default(false),
    singleSignOn: boolean().notNull().default(false),
    languageId: integer().notNull().default(1),
    active: boolean().notNull().default(true),
    /** Argon2. Null: this person has no password yet, or signs in elsewhere. */
    passwordHash: text(),
    passwordExpiresAt: moment(),
    /** Typed into a public form, whose mailed link the owner has merely opened: the password may be somebody else's. */
    hasLinkPassword: boolean().notNull().default(false),
    mustChangePassword: boolean().notNull().default(false),
    hasSecurityQuestions: boolean().notNull().default(false),
    /** A token from a sign-in before this opens no session. */
    sessionsClosedAt: moment(),
    /** The organisation's directory refuses this person; its code picks the message. */
    directoryRefusal: text(),
    createdAt: createdAt(),
  },
  (t) => [
    // Several accounts may have one address: see identity/named-accounts.ts.
    uniqueIndex("account_login")
      .on(sql`lower(${t.loginName})`)
      .where(sql`position('@' in ${t.loginName}) = 0`),
    index("account_login_name").on(sql`lower(${t.loginName})`),
    index("account_email").on(sql`lower(${t.emailId})`),
    index("account_former_email").on(sql`lower(${t.formerEmail})`).where(sql`${t.formerEmail} is not null`),
    index("account_proved_email").on(sql`lower(${t.provedEmail})`),
    index().on(t.clientId, t.userTypeId),
    index().on(t.clientId, t.searchName),
    index("account_letters").on(t.clientId, lettersOf(t.searchName)),
    index().on(t.projectId, t.active),
    index("account_administrators").on(t.clientId).where(sql`${t.isAdmin}`),
    index("account_address_words").using("gin", sql`lower(${t.emailId}) gin_trgm_ops`),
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

/** Who reports to whom: a manager also works on these people's inboxes. */
export const reportsTo = pgTable(
  "reports_to",
  {
    managerId: owned(() => account.id),
    accountId: owned(() => account.id),
  },
  (t) => [primaryKey({ columns: [t.managerId, t.accountId] }), index().on(t.accountId)],
);

/** A person record: a member, or without an account a customer or somebody tracked. */
export const person = pgTable(
  "person",
  {
    id: id(),
    clientId: owned(() => client.id),
    projectId: owned(() => project.id),
    accountId: integer().references(() => account.id),
    firstName: text().notNull(),
    middleName: text().notNull().default(""),
    lastName: text().notNull(),
    gender: text().$type<"M" | "F">(),
    dateOfBirth: date(),
    departmentId: integer().references(() => department.id),
    employeeCode: text(),
    /** As the person has stated it when registering. An import goes by the organisation's own code alone. */
    statedCode: text(),
    address1: text().notNull().default(""),
    address2: text().notNull().default(""),
    city: text().notNull().default(""),
    state: text().notNull().default(""),
    zip: text().notNull().default(""),
    homePhone: text().notNull().default(""),
    workPhone: text().notNull().default(""),
    /** As free text; the language of the screens is the account's. */
    language: text().notNull().default(""),
    alternateLanguage: text().notNull().default(""),
    referenceNumber: text().notNull().default(""),
    notificationType: text().notNull().default(""),
    /** These three are for people without an account: a member's stand in `account` alone. */
    email: text(),
    cellPhone: text(),
    active: boolean().notNull().default(true),
    searchFirstName: foldedCopy("first_name"),
    searchLastName: foldedCopy("last_name"),
    searchEmail: foldedCopy("email"),
    searchCity: foldedCopy("city"),
    /** The digits of each phone number, with a blank between the numbers. */
    searchPhones: text()
      .notNull()
      .generatedAlwaysAs(
        sql`translate(regexp_replace(home_phone || '|' || work_phone || '|' || coalesce(cell_phone, ''), '[^0-9|]', '', 'g'), '|', ' ')`,
      ),
  },
  (t) => [
    index().on(t.accountId),
    index().on(t.projectId),
    index("member_names")
      .on(t.projectId, t.searchLastName, t.searchFirstName, t.id)
      .where(sql`${t.accountId} is not null`),
    uniqueIndex("member_code")
      .on(t.clientId, sql`lower(${t.employeeCode})`)
      .where(sql`${t.accountId} is not null and ${t.employeeCode} <> ''`),
    ...Object.entries({
      person_first_name_words: t.searchFirstName,
      person_last_name_words: t.searchLastName,
      person_email_words: t.searchEmail,
      person_phone_digits: t.searchPhones,
    }).map(([name, column]) =>
      index(name).using("gin", column.op("gin_trgm_ops")).where(sql`account_id is null`),
    ),
    pairsIndex("person_first_name_pairs", t.searchFirstName),
    pairsIndex("person_last_name_pairs", t.searchLastName),
    pairsIndex("person_email_pairs", t.searchEmail),
  ],
);
