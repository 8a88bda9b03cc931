import type { Db } from "../core/database";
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

/** The questionnaire of the training centre. */
export async function addSurvey(db: Db) {
  const surveyId = 1;
  await db.insert(survey).values({ id: surveyId, projectId: 24 });
  for (const [languageId, ofLanguage] of Object.entries(texts))
    await db.insert(surveyText).values({ surveyId, languageId: Number(languageId), texts: ofLanguage });
  let number = 0;
  for (const [position, [code, questions]] of sections.entries()) {
    const sectionId = position + 1;
    await db.insert(surveySection).values({ id: sectionId, surveyId, code, position });
    for (const [questionCode, type, options] of questions) {
      number++;
      await db.insert(surveyQuestion).values({ id: number, sectionId, code: questionCode, type, number });
      if (type === "table") await addTable(db, number);
      else
        await db
          .insert(surveyOption)
          .values(options.map((kind, i) => ({ questionId: number, kind, position: i + 1 })));
    }
  }
}
