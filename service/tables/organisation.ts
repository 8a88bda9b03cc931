import { boolean, index, pgTable, text } from "drizzle-orm/pg-core";
import { id, owned } from "./columns";

export const client = pgTable("client", {
  id: id(),
  name: text().notNull().unique(),
  code: text().notNull().unique(),
  logo: text(),
  /** How members come in: S, I, C or E. */
  regType: text().notNull().default("I"),
  asksSecurityQuestions: boolean().notNull().default(false),
  active: boolean().notNull().default(true),
});

/** Shown as "company" where people switch between the projects of their organisation. */
export const project = pgTable(
  "project",
  {
    id: id(),
    clientId: owned(() => client.id),
    name: text().notNull(),
    timeZone: text().notNull().default("Europe/London"),
    asksOneTimeCode: boolean().notNull().default(false),
    hasSurvey: boolean().notNull().default(false),
    allowsEscalation: boolean().notNull().default(true),
    active: boolean().notNull().default(true),
  },
  (t) => [index().on(t.clientId)],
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
