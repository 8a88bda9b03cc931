import { boolean, index, integer, jsonb, pgTable, primaryKey, text, uniqueIndex } from "drizzle-orm/pg-core";
import { project } from "./clients";
import { id, moment, owned } from "./columns";
import { language } from "./languages";
import { account, userType } from "./people";

/** Questions that the members of a project answer once, after signing in. */
export const survey = pgTable(
  "survey",
  {
    id: id(),
    projectId: owned(() => project.id),
    /** Asks only these people; null asks everybody. */
    userTypeCode: text().references(() => userType.code),
    active: boolean().notNull().default(true),
  },
  (t) => [index().on(t.projectId)],
);

export const surveySection = pgTable(
  "survey_section",
  {
    id: id(),
    surveyId: owned(() => survey.id),
    code: text().notNull(),
    position: integer().notNull(),
  },
  (t) => [index().on(t.surveyId)],
);

export const surveyQuestion = pgTable(
  "survey_question",
  {
    id: id(),
    sectionId: owned(() => surveySection.id),
    code: text().notNull(),
    type: text().$type<"textbox" | "radiobutton" | "checkbox" | "table">().notNull(),
    /** Counted over the whole survey. */
    number: integer().notNull(),
  },
  (t) => [index().on(t.sectionId)],
);

export type OptionKind =
  "textbox" | "autoPopulate" | "radiobutton" | "checkbox" | "radiobutton/textBox" | "checkbox/textArea";

/** A table's column: its cells are the options that name it. */
export const surveyColumn = pgTable(
  "survey_column",
  {
    id: id(),
    questionId: owned(() => surveyQuestion.id),
    code: text().notNull(),
    position: integer().notNull(),
  },
  (t) => [index().on(t.questionId)],
);

export const surveyOption = pgTable(
  "survey_option",
  {
    id: id(),
    questionId: owned(() => surveyQuestion.id),
    kind: text().$type<OptionKind>().notNull(),
    position: integer().notNull(),
    /** Of a table's cell; rows count from 1. */
    columnId: integer().references(() => surveyColumn.id),
    row: integer(),
  },
  (t) => [index().on(t.questionId)],
);

/** What the survey says in one language, by the codes of its parts. */
export const surveyText = pgTable(
  "survey_text",
  {
    surveyId: owned(() => survey.id),
    languageId: owned(() => language.id),
    texts: jsonb().$type<Record<string, unknown>>().notNull(),
  },
  (t) => [primaryKey({ columns: [t.surveyId, t.languageId] })],
);

/** One person's answers to one survey: with it, the survey is no longer due. */
export const surveyResponse = pgTable(
  "survey_response",
  {
    id: id(),
    surveyId: owned(() => survey.id),
    accountId: owned(() => account.id),
    languageId: integer().notNull(),
    savedAt: moment().notNull().defaultNow(),
  },
  (t) => [uniqueIndex().on(t.accountId, t.surveyId)],
);

/** A text, a chosen option, or both; one row for each option that was chosen. */
export const surveyAnswer = pgTable(
  "survey_answer",
  {
    id: id(),
    responseId: owned(() => surveyResponse.id),
    questionId: owned(() => surveyQuestion.id),
    optionId: integer().references(() => surveyOption.id),
    text: text(),
  },
  (t) => [index().on(t.responseId)],
);
