/*
 * Follows one small survey from flat rows to a form, and from answers on it to messages and
 * encoded texts. The form is built once and shared by the tests, so a change to its rows or labels
 * moves expected values in several of them. Answers are keyed by question id, and the ids also
 * serve as the sequence numbers that the messages name.
 */
import { expect, test } from "vitest";
import type { SignedInUser } from "../../common/signed-in/user";
import { type Answers, choose, encodeAnswers, firstComplaint } from "./answers";
import { buildForm, type ChoiceQuestion, type Row } from "./definition";

/** Rows as the service sends them: section, question, type, and what tells the options apart. */
const row = (section: number, question: number, questionType: string, more: Partial<Row>): Row => ({
  surveyDetailId: 5,
  surveySectionId: section,
  surveySectionCode: `s${section}`,
  surveyQuestionId: question,
  questionCode: `q${question}`,
  questionType,
  questionSeq: question,
  surveyOptionId: null,
  optionType: null,
  surveySubQuestionId: null,
  subQuestionCode: null,
  subOptionType: null,
  surveySubOptionId: null,
  subOptionCode: null,
  ...more,
});
const option = (surveyOptionId: number, optionType: string) => ({ surveyOptionId, optionType });
/**
 * Column ids have to start at 51, since 50 is taken off to get the code: column 51 becomes
 * surveySubQuestion1.
 */
const cell = (column: number, id: number, line: number) => ({
  surveySubQuestionId: column,
  subQuestionCode: `surveySubQuestion${column - 50}`,
  subOptionType: "radiobutton",
  surveySubOptionId: id,
  subOptionCode: `subOption${line}`,
});

const rows = [
  row(2, 11, "textbox", option(31, "textbox")),
  // Of another section, in between: its questions still stand together.
  row(3, 14, "table", cell(51, 61, 1)),
  row(3, 14, "table", cell(51, 62, 2)),
  row(2, 12, "radiobutton", option(35, "radiobutton")),
  row(2, 12, "radiobutton", option(36, "radiobutton/textBox")),
  row(2, 10, "slider", option(30, "slider")),
  row(2, 13, "checkbox", option(40, "checkbox")),
  row(2, 13, "checkbox", option(42, "checkbox")),
  row(2, 13, "checkbox", option(44, "checkbox/textArea")),
  row(3, 14, "table", cell(52, 63, 1)),
  row(3, 14, "table", cell(52, 64, 2)),
];
/**
 * Question 11 has no entry, so its label comes out empty; the tests do not look at it.
 */
const labels = {
  SurveyHeader: "Safety",
  q12: { queLabel: "Where?", option1: "Hall", option2: "Elsewhere" },
  q13: { queLabel: "What?", option1: "Light", option2: "Rules", option3: "Other", otherQueLabel: "Which?" },
  q14: {
    queLabel: "How often?",
    surveySubQuestion1: { queSubLabel: "Never", subOption1: "Insults", subOption2: "Threats" },
    surveySubQuestion2: { queSubLabel: "Often" },
  },
};
/**
 * The cast is enough because no row here is of the autoPopulate type, so the user is not read.
 */
const form = buildForm(rows, labels, { userName: "Noor" } as SignedInUser);
const questions = form?.sections.flatMap((section) => section.questions) ?? [];

test("a form is read from flat rows: sections stay together, and a left-out question keeps its number", () => {
  // Number 3 went to question 10, the slider, which is counted and then dropped.
  expect(questions.map(({ number, id }) => [number, id])).toEqual([
    [1, 11],
    [2, 12],
    [4, 13],
    [5, 14],
  ]);
  // The empty objects match any option but still count, as toMatchObject wants arrays of equal
  // length.
  expect(questions[2]).toMatchObject({
    kind: "many",
    textOptionId: 44,
    options: [{}, { label: "Rules" }, {}],
  });
  // The second row gathers its cells from both columns: 62 from column 51 and 64 from column 52.
  expect(questions[3]).toMatchObject({
    columns: [{ label: "Never" }, { label: "Often" }],
    rows: [{ label: "Insults" }, { label: "Threats", cells: [{ id: 62 }, { id: 64 }] }],
  });
});

/**
 * A complete set of answers. Some ids stand out of form order, 42 before 40 and 64 before 61, to
 * show that encoding sorts them.
 */
const whole: Answers = {
  11: { text: " Main hall ", chosen: [] },
  12: { text: "", chosen: [35] },
  13: { text: " Gym\n and  yard ", chosen: [42, 44, 40] },
  14: { text: "", chosen: [64, 61] },
};

test("answers travel in the order of the form, each in the form of its question", () => {
  // The typed text of question 11 keeps its outer spaces, while the text of option 44 is trimmed
  // and put on one line. Question 12 ends in an empty field because its text option was not
  // chosen.
  expect(encodeAnswers(questions, whole)).toEqual({
    surveyAnswers: "2~11~31~ Main hall |2~12~35~|2~13~40,42|2~13~44~Gym and yard",
    surveySubAnswers: "3~14~51~61|3~14~52~64",
  });
  // With only the text option chosen, the entry for plain options is still there, but empty. A bar
  // inside a text arrives with a backslash before it, so it cannot pass for the bar between
  // entries.
  const onlyOther = { ...whole, 13: { text: "a|b", chosen: [44] } };
  expect(encodeAnswers(questions, onlyOther).surveyAnswers).toContain("|2~13~|2~13~44~a\\|b");
  expect(encodeAnswers([], {})).toEqual({ surveyAnswers: "", surveySubAnswers: "" });
});

// Each case replaces the answer to one question in the complete set, so a message can only come
// from that question. A typed "0" counts as a text; blanks and line breaks alone do not.
test.each([
  [{}, undefined],
  [{ 11: { text: "0", chosen: [] } }, undefined],
  [{ 11: { text: " \n", chosen: [] } }, "You have not entered any text for Question 11"],
  [{ 12: { text: "", chosen: [] } }, "You have not selected any option for Question 12"],
  [{ 12: { text: " ", chosen: [36] } }, "You have not entered any text for Question 12"],
  [{ 13: { text: "", chosen: [40, 44] } }, "You have not entered any text for Question 13"],
  [{ 13: { text: "Gym", chosen: [44] } }, undefined],
  [
    { 14: { text: "", chosen: [62] } },
    "You have not selected any option for category Insults of Question 14",
  ],
] as [Answers, string | undefined][])("what is missing is said: %j", (changed, message) => {
  expect(firstComplaint(questions, { ...whole, ...changed })?.message).toBe(message);
});

test("leaving the option that asked for a text drops the text", () => {
  // The leading comma skips question 11. The check turns a missing question into a clear error and
  // lets the compiler treat both as present.
  const [, where, what] = questions as ChoiceQuestion[];
  if (!where || !what) throw new Error("The form lacks questions.");
  // A radio replaces 36 by 35 and drops the text. Unticking 40 keeps the text, as 44 is still
  // chosen; unticking 44 itself drops it.
  expect(choose(where, { text: "Stairs", chosen: [36] }, 35)).toEqual({ text: "", chosen: [35] });
  expect(choose(what, { text: "Gym", chosen: [40, 44] }, 40)).toEqual({ text: "Gym", chosen: [44] });
  expect(choose(what, { text: "Gym", chosen: [40, 44] }, 44)).toEqual({ text: "", chosen: [40] });
});
