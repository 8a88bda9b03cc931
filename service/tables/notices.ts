import {
  type AnyPgColumn,
  boolean,
  date,
  doublePrecision,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
} from "drizzle-orm/pg-core";
import { client, project } from "./clients";
import { createdAt, id, owned } from "./columns";
import { riskType } from "./lookup-lists";
import { account } from "./people";

export interface EscalationStep {
  contactMethodId: number;
  /** These three are free text, possibly empty. */
  order: string;
  maxAttempts: string;
  intervalDays: string;
}

export const escalationMethod = pgTable(
  "escalation_method",
  {
    id: id(),
    clientId: owned(() => client.id),
    name: text().notNull(),
    steps: jsonb().$type<EscalationStep[]>().notNull(),
    active: boolean().notNull().default(true),
  },
  (t) => [index().on(t.clientId)],
);

export interface TemplateText {
  subject: string;
  markup: string;
}

/** No request writes these. */
export const mailTemplate = pgTable("mail_template", {
  id: id(),
  /** Null: every organisation has it. */
  clientId: integer().references(() => client.id),
  name: text().notNull(),
  /** By language id. */
  texts: jsonb().$type<Record<number, TemplateText>>().notNull(),
});

const ids = () => integer().array().notNull().default([]);

/** Texts, and the rules that select who gets them. */
export const notificationEvent = pgTable(
  "notification_event",
  {
    id: id(),
    clientId: owned(() => client.id),
    projectId: owned(() => project.id),
    name: text().notNull(),
    riskTypeId: owned(() => riskType.id),
    escalationMethodId: integer().references(() => escalationMethod.id),
    mailTemplateId: integer().references(() => mailTemplate.id),
    smsText: text().notNull().default(""),
    emailText: text().notNull().default(""),
    voiceText: text().notNull().default(""),
    segmentIds: ids(),
    ruleIds: ids(),
    excludeRuleIds: ids(),
    resolutionIds: ids(),
    surveyIds: ids(),
    percentage: doublePrecision().notNull().default(100),
    isClamoro: boolean().notNull().default(false),
    alertTypeId: text().notNull().default("1"),
    criteriaOperator: text().notNull().default("="),
    criteriaValue: integer().notNull().default(1),
    active: boolean().notNull().default(true),
    savedAt: createdAt(),
  },
  (t) => [index().on(t.projectId)],
);

/** An answer that an event's text message or call offers. Follow-ups name a parent. */
export const eventOption = pgTable(
  "event_option",
  {
    id: id(),
    channel: text().$type<"sms" | "voice">().notNull(),
    projectId: owned(() => project.id),
    /** Null while its author is still entering the event. */
    eventId: integer().references(() => notificationEvent.id),
    authorId: owned(() => account.id),
    parentId: integer().references((): AnyPgColumn => eventOption.id, { onDelete: "cascade" }),
    name: text().notNull(),
    prefix: text().notNull().default(""),
    postfix: text().notNull().default(""),
  },
  (t) => [index().on(t.projectId, t.eventId), index().on(t.parentId)],
);

/** All recipients get the same key, so a click tells nothing about who made it. */
export const trackedLink = pgTable(
  "tracked_link",
  {
    key: text().primaryKey(),
    projectId: owned(() => project.id),
    url: text().notNull(),
    lastSentAt: createdAt(),
  },
  (t) => [uniqueIndex().on(t.projectId, t.url)],
);

export const linkClicks = pgTable(
  "link_clicks",
  {
    key: text()
      .notNull()
      .references(() => trackedLink.key),
    /** In the project's time zone. */
    day: date().notNull(),
    platform: text().notNull(),
    referrer: text().notNull(),
    count: integer().notNull(),
  },
  (t) => [primaryKey({ columns: [t.key, t.day, t.platform, t.referrer] })],
);
