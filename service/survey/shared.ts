import { and, asc, eq, isNull, notExists, or } from "drizzle-orm";
import type { Db } from "../core/database";
import { survey, surveyResponse } from "../tables/survey";

export { addSampleSurvey } from "./demo";

interface Asked {
  userId: number;
  projectId: number;
  userTypeCode: string;
}

/** The surveys that are meant for a person, answered or not. */
export const meantFor = ({ projectId, userTypeCode }: Omit<Asked, "userId">) =>
  and(
    eq(survey.projectId, projectId),
    eq(survey.active, true),
    or(isNull(survey.userTypeCode), eq(survey.userTypeCode, userTypeCode)),
  );

/** The survey that a person has not answered yet. */
export async function dueSurvey(db: Db, person: Asked): Promise<number | undefined> {
  const answered = db
    .select()
    .from(surveyResponse)
    .where(and(eq(surveyResponse.surveyId, survey.id), eq(surveyResponse.accountId, person.userId)));
  const [due] = await db
    .select({ id: survey.id })
    .from(survey)
    .where(and(meantFor(person), notExists(answered)))
    .orderBy(asc(survey.id))
    .limit(1);
  return due?.id;
}
