/*
 * Declares the tables behind rules that select or exclude people, analytics models and the
 * vocabulary of the rule chat. A rule belongs to a group and carries its conditions as a JSON
 * array in its own row. A model belongs to a client and is tied to projects by assignment rows.
 * Chat words form a tree: category, then term, then synonym.
 */
import { sql } from "drizzle-orm";
import { boolean, index, jsonb, numeric, pgTable, text, uniqueIndex } from "drizzle-orm/pg-core";
import { client, project } from "./clients";
import { createdAt, id, owned } from "./columns";
import { module } from "./menus";
import { account } from "./people";

/**
 * A function, so that each table gets column builders of its own instead of sharing them.
 */
const inProject = () => ({ id: id(), clientId: owned(() => client.id), projectId: owned(() => project.id) });
const named = () => ({ name: text().notNull(), active: boolean().notNull().default(true) });

/**
 * The index ignores case and covers inactive rows too: after "Night" is switched off, "night" is
 * still refused in that project.
 */
export const ruleGroup = pgTable("rule_group", { ...inProject(), ...named() }, (t) => [
  uniqueIndex("rule_group_name").on(t.projectId, sql`lower(${t.name})`),
]);

export type Operator = ">" | ">=" | "<" | "<=" | "=" | "begins with" | "contains" | "in" | "TODAY";

/**
 * The order in the array matters, since each connector refers to the following row. The database
 * does not check this shape.
 */
export interface Criterion {
  fieldId: number;
  operator: Operator;
  /** As typed. */
  value: string;
  targetFieldId?: number;
  /** Joins this row to the next. */
  connector: "AND" | "OR";
}

/**
 * Unlike groups, two rules of one project may have the same name.
 */
export const rule = pgTable(
  "rule",
  {
    ...inProject(),
    ...named(),
    groupId: owned(() => ruleGroup.id),
    /** This and `target` are keys of the catalogue in service/rules/sources.ts. */
    source: text().notNull(),
    target: text(),
    weight: numeric({ mode: "number" }).notNull().default(0),
    /** N selects people. Y excludes them, and so does P, which the editor does not open. */
    excludeFlag: text().$type<"N" | "Y" | "P">().notNull().default("N"),
    criteria: jsonb().$type<Criterion[]>().notNull(),
  },
  (t) => [index().on(t.projectId)],
);

export const analyticsModel = pgTable(
  "analytics_model",
  {
    id: id(),
    clientId: owned(() => client.id),
    ...named(),
    moduleId: owned(() => module.id),
    language: text().notNull(),
    /** Only the name: the model itself is never uploaded. */
    fileName: text().notNull(),
    description: text().notNull(),
    accountId: owned(() => account.id),
    createdAt: createdAt(),
  },
  (t) => [index().on(t.clientId)],
);

/**
 * An inactive row still occupies its pair, so assigning the model again means updating that row,
 * not inserting another.
 */
export const modelAssignment = pgTable(
  "model_assignment",
  { ...inProject(), modelId: owned(() => analyticsModel.id), active: boolean().notNull().default(true) },
  (t) => [uniqueIndex("model_assignment_pair").on(t.projectId, t.modelId)],
);

export const chatCategory = pgTable("chat_category", { ...inProject(), ...named() }, (t) => [
  uniqueIndex("chat_category_name").on(t.projectId, sql`lower(${t.name})`),
]);

/** A subject or an action of a rule-chat category. */
export const chatTerm = pgTable(
  "chat_term",
  {
    id: id(),
    categoryId: owned(() => chatCategory.id),
    kind: text().$type<"Subject" | "Action">().notNull(),
    ...named(),
  },
  (t) => [uniqueIndex("chat_term_name").on(t.categoryId, t.kind, sql`lower(${t.name})`)],
);

/**
 * Unique within one term only: the same word may stand under two terms.
 */
export const chatSynonym = pgTable(
  "chat_synonym",
  { id: id(), termId: owned(() => chatTerm.id), ...named() },
  (t) => [uniqueIndex("chat_synonym_name").on(t.termId, sql`lower(${t.name})`)],
);
