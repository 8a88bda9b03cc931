import { eq } from "drizzle-orm";
import { type Db, single } from "../core/database";
import {
  type OptionKind,
  survey,
  surveyColumn,
  surveyOption,
  surveyQuestion,
  surveySection,
  surveyText,
} from "../tables/survey";
import texts from "./demo-texts.json";

type Question = [code: string, type: typeof surveyQuestion.$inferInsert.type, options: OptionKind[]];

/** An option with a text of its own stands last, and only one question is a table: the form relies on both. */
const sections: [code: string, questions: Question[]][] = [
  [
    "workplace",
    [
      ["name", "textbox", ["autoPopulate"]],
      ["safety", "radiobutton", ["radiobutton", "radiobutton", "radiobutton"]],
      ["place", "radiobutton", ["radiobutton", "radiobutton", "radiobutton", "radiobutton/textBox"]],
    ],
  ],
  [
    "experience",
    [
      ["frequency", "table", []],
      ["help", "checkbox", ["checkbox", "checkbox", "checkbox", "checkbox/textArea"]],
      ["change", "textbox", ["textbox"]],
    ],
  ],
];

async function addTable(db: Db, questionId: number) {
  for (const position of [1, 2, 3]) {
    const [column] = await db
      .insert(surveyColumn)
      .values({ questionId, code: `surveySubQuestion${position}`, position })
      .returning();
    const cell = { questionId, kind: "radiobutton", columnId: column?.id } as const;
    await db.insert(surveyOption).values([1, 2, 3].map((row) => ({ ...cell, row, position: row })));
  }
}

/** `fixedId` gives the ids of the survey, its sections and its questions; without it they are generated. */
async function addQuestionnaire(db: Db, projectId: number, fixedId?: (n: number) => number) {
  const { id: surveyId } = single(
    await db
      .insert(survey)
      .values({ id: fixedId?.(1), projectId })
      .returning(),
  );
  for (const [languageId, ofLanguage] of Object.entries(texts))
    await db.insert(surveyText).values({ surveyId, languageId: Number(languageId), texts: ofLanguage });
  let number = 0;
  for (const [position, [code, questions]] of sections.entries()) {
    const section = { id: fixedId?.(position + 1), surveyId, code, position };
    const { id: sectionId } = single(await db.insert(surveySection).values(section).returning());
    for (const [questionCode, type, options] of questions) {
      number++;
      const question = { id: fixedId?.(number), sectionId, code: questionCode, type, number };
      const { id: questionId } = single(await db.insert(surveyQuestion).values(question).returning());
      if (type === "table") await addTable(db, questionId);
      else
        await db
          .insert(surveyOption)
          .values(options.map((kind, i) => ({ questionId, kind, position: i + 1 })));
    }
  }
}

/** The questionnaire of the training centre. */
export const addSurvey = (db: Db) => addQuestionnaire(db, 24, (n) => n);

/** No screen writes surveys, so in the demo a project that has none gets a copy of the training centre's. */
export async function addSampleSurvey(tx: Db, projectId: number) {
  if ((await tx.$count(survey, eq(survey.projectId, projectId))) === 0) await addQuestionnaire(tx, projectId);
}
