import type { Static } from "@sinclair/typebox";
import { asc, eq } from "drizzle-orm";
import type { questionAnswerList } from "../../contract/credentials";
import { typedPlainly } from "../../contract/typed-text";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { hashPassword, matchesHash } from "../identity/passwords";
import { securityAnswer } from "../tables/credentials";
import { account } from "../tables/people";

export type Answers = Static<typeof questionAnswerList>;

/** Stored answers name a question by its id. None asks for what an employer has on file. */
const questionCodes: Record<number, string> = {
  1: "question_firstPet",
  2: "question_childhoodFriend",
  3: "question_childhoodStreet",
  4: "question_firstTeacher",
  5: "question_childhoodBook",
  6: "question_firstHoliday",
};

export async function questionList(db: Db, languageId = 1, ids = Object.keys(questionCodes).map(Number)) {
  const questions = ids.map((questionId) => ({ questionId, questionCode: questionCodes[questionId] ?? "" }));
  const labels: Record<string, string> = {};
  for (const { questionCode } of questions)
    labels[questionCode] = await screenText(db, languageId, questionCode, questionCode);
  return { getSecurityQuestionDto: questions, secQuestionLabels: JSON.stringify(labels) };
}

/** Keyboards differ in how they compose accents, and in their apostrophes, dashes and blanks. */
const asTyped = (answer: string) => answer.trim().normalize("NFC");
const withoutCase = (answer: string) => asTyped(answer).replace(/\s+/g, " ").toLowerCase();
const compared = (answer: string) => withoutCase(typedPlainly(answer));
/** Older answers are stored in one of the older forms. */
const storedForms = (answer: string) => [
  ...new Set([compared(answer), withoutCase(answer), asTyped(answer)]),
];

const pairsOf = ({ questionId1, answer1, questionId2, answer2 }: Answers) => [
  { questionId: questionId1, answer: answer1 },
  { questionId: questionId2, answer: answer2 },
];

/** What `storeAnswers` takes, or the refusal of what is not two different questions with an answer each. */
export function hashAnswers(answers: Answers) {
  const pairs = pairsOf(answers);
  if (answers.questionId1 === answers.questionId2 || pairs.some((pair) => !questionCodes[pair.questionId]))
    throw new Refusal(400, "Please Select Question", { messageKey: "questionRequiredLable" });
  if (pairs.some((pair) => !compared(pair.answer)))
    throw new Refusal(400, "Please enter answer", { messageKey: "answerRequiredLable" });
  return Promise.all(
    pairs.map(async ({ questionId, answer }, position) => ({
      position,
      questionId,
      answerHash: await hashPassword(compared(answer)),
    })),
  );
}

/** Replaces the stored answers. */
export async function storeAnswers(
  tx: Db,
  accountId: number,
  hashed: Awaited<ReturnType<typeof hashAnswers>>,
) {
  await tx.update(account).set({ hasSecurityQuestions: true }).where(eq(account.id, accountId));
  await tx.delete(securityAnswer).where(eq(securityAnswer.accountId, accountId));
  await tx.insert(securityAnswer).values(hashed.map((one) => ({ ...one, accountId })));
}

export const storedAnswers = (db: Db, accountId: number) =>
  db
    .select()
    .from(securityAnswer)
    .where(eq(securityAnswer.accountId, accountId))
    .orderBy(asc(securityAnswer.position));

/** Each stored question needs its own answer. Both are always compared: the time must not tell which was wrong. */
export async function areAnswersRight(db: Db, accountId: number, answers: Answers): Promise<boolean> {
  const given = pairsOf(answers);
  const results = await Promise.all(
    (await storedAnswers(db, accountId)).map(async ({ questionId, answerHash }) => {
      const answer = given.find((pair) => pair.questionId === questionId)?.answer ?? "";
      return (await Promise.all(storedForms(answer).map((form) => matchesHash(answerHash, form)))).includes(
        true,
      );
    }),
  );
  return results.length === 2 && results.every(Boolean);
}
