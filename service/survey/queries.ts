/*
 * Reads a survey's options and texts, tells whether a caller belongs to its audience, and stores
 * answers. The functions share no state; each works on the database handle it is given, and only
 * saving opens a transaction.
 */
import { and, asc, desc, eq, inArray, sql } from "drizzle-orm";
import { type Db, single } from "../core/database";
import type { Caller } from "../requests/caller";
import {
  survey,
  surveyAnswer,
  surveyColumn,
  surveyOption,
  surveyQuestion,
  surveyResponse,
  surveySection,
  surveyText,
} from "../tables/survey";
import { meantFor } from "./shared";

/** All questions with their options in the order in which they are shown. */
export const optionsOf = (db: Db, surveyId: number) =>
  db
    .select({ section: surveySection, question: surveyQuestion, option: surveyOption, column: surveyColumn })
    .from(surveySection)
    .innerJoin(surveyQuestion, eq(surveyQuestion.sectionId, surveySection.id))
    .innerJoin(surveyOption, eq(surveyOption.questionId, surveyQuestion.id))
    .leftJoin(surveyColumn, eq(surveyColumn.id, surveyOption.columnId))
    .where(eq(surveySection.surveyId, surveyId))
    .orderBy(
      asc(surveySection.position),
      asc(surveyQuestion.number),
      asc(surveyColumn.position),
      asc(surveyOption.position),
    );
export type DefinedOption = Awaited<ReturnType<typeof optionsOf>>[number];

/** In the wanted language, else in English. */
export async function textsOf(db: Db, surveyId: number, languageId: number): Promise<string> {
  // Both languages may match. Descending order puts true first, so for language 3 its row precedes
  // that of language 1, and the limit drops the latter.
  const [found] = await db
    .select({ texts: sql<string>`${surveyText.texts}::text` })
    .from(surveyText)
    .where(and(eq(surveyText.surveyId, surveyId), inArray(surveyText.languageId, [languageId, 1])))
    .orderBy(desc(eq(surveyText.languageId, languageId)))
    .limit(1);
  return found?.texts ?? "{}";
}

export async function isMeantFor(db: Db, surveyId: number, caller: Caller): Promise<boolean> {
  // An answered survey still counts, since `meantFor` looks only at project, active flag and user
  // type.
  const found = await db
    .select({ id: survey.id })
    .from(survey)
    .where(and(eq(survey.id, surveyId), meantFor(caller)));
  return found.length > 0;
}

type Answer = Omit<typeof surveyAnswer.$inferInsert, "responseId">;

/** Saving again replaces the answers, so a retry after a lost reply succeeds. */
export async function saveResponse(
  db: Db,
  response: Pick<typeof surveyResponse.$inferInsert, "surveyId" | "accountId" | "languageId">,
  answers: Answer[],
) {
  // If inserting fails, the deletion is rolled back too and the earlier answers remain.
  await db.transaction(async (tx) => {
    // A conflict updates the existing row instead of skipping it, so an id is returned either way.
    const stored = await tx
      .insert(surveyResponse)
      .values(response)
      .onConflictDoUpdate({
        target: [surveyResponse.accountId, surveyResponse.surveyId],
        set: { languageId: response.languageId, savedAt: new Date() },
      })
      .returning({ id: surveyResponse.id });
    const saved = single(stored);
    // Must precede the insert, or it would delete the new answers as well.
    await tx.delete(surveyAnswer).where(eq(surveyAnswer.responseId, saved.id));
    // Drizzle rejects an empty list of values; without answers, just the response row stays.
    if (answers.length > 0)
      await tx.insert(surveyAnswer).values(answers.map((a) => ({ ...a, responseId: saved.id })));
  });
}
