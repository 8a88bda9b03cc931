import { sql } from "drizzle-orm";
import { boolean, date, index, integer, pgTable, text, uniqueIndex } from "drizzle-orm/pg-core";
import { id, owned } from "./columns";

export const client = pgTable(
  "client",
  {
    id: id(),
    name: text().notNull().unique(),
    code: text().notNull().unique(),
    /** How members come in: S, I, C or E. */
    regType: text().notNull().default("I"),
    /** SFTP: members are imported. INV: they register by invite code. */
    registerType: text().$type<"SFTP" | "INV">().notNull().default("SFTP"),
    /** Two letters, as in ISO 3166. */
    country: text(),
    languageId: integer(),
    asksSecurityQuestions: boolean().notNull().default(false),
    active: boolean().notNull().default(true),
    /** Somebody whom the operator knows. Anybody can found one, so a new one sends few messages and vouches for no address. */
    isReleased: boolean().notNull().default(false),
  },
  (t) => [
    uniqueIndex("client_name_folded").on(sql`lower(${t.name})`),
    uniqueIndex("client_code_folded").on(sql`lower(${t.code})`),
  ],
);

/** Shown as "company" where people switch between the projects of their organisation. */
export const project = pgTable(
  "project",
  {
    id: id(),
    clientId: owned(() => client.id),
    name: text().notNull(),
    code: text(),
    emergencyNumber: text(),
    /** Who registers by invite code reports to the project's first manager; otherwise to all of them. */
    isSingleReporting: boolean().notNull().default(true),
    sendsJunkMail: boolean().notNull().default(true),
    timeZone: text().notNull().default("Europe/London"),
    asksOneTimeCode: boolean().notNull().default(false),
    hasSurvey: boolean().notNull().default(false),
    /** Managers and administrators are mailed when a reporter asks for a higher level. */
    mailsEscalations: boolean("allows_escalation").notNull().default(true),
    active: boolean().notNull().default(true),
  },
  (t) => [
    index().on(t.clientId),
    uniqueIndex("project_code_in_client").on(t.clientId, sql`lower(${t.code})`),
  ],
);

export const projectGroup = pgTable(
  "project_group",
  {
    id: id(),
    projectId: owned(() => project.id),
    name: text().notNull(),
    /** The map page that the dashboard shows for this group. */
    htmlName: text().notNull(),
  },
  (t) => [index().on(t.projectId)],
);

/** Lets a number of people register in a project as one user type. */
export const inviteCode = pgTable(
  "invite_code",
  {
    id: id(),
    projectId: owned(() => project.id),
    /** In upper case. */
    code: text().notNull().unique(),
    userTypeCode: text().$type<"ST" | "TH" | "HM">().notNull(),
    maxUses: integer().notNull(),
    uses: integer().notNull().default(0),
    issuedOn: date().notNull().defaultNow(),
    /** The last valid day, in the project's time zone. */
    expiresOn: date().notNull(),
    active: boolean().notNull().default(true),
  },
  (t) => [index().on(t.projectId)],
);
