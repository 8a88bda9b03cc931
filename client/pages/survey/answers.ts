/*
 * Holds the rules for answers as pure functions: a click yields a new Given, a gap in the answers
 * yields a message, and a finished set is encoded for sending. Nothing is stored here; the caller
 * keeps the Answers record and passes it in with the questions. Encoding does not look for gaps,
 * so firstComplaint has to run before encodeAnswers.
 */
import { joinAnswers } from "../../../contract/survey-answers";
import { text as label, plainText } from "../../common/texts/labels";
import type { ChoiceQuestion, Question, TableQuestion } from "./definition";

/** What stands in the form for one question: a typed text, the ids of the chosen options or cells, or both. */
export interface Given {
  text: string;
  chosen: number[];
}
/** By the question's id. */
export type Answers = Record<number, Given | undefined>;

/**
 * One shared object stands for all unanswered questions, so a Given must be replaced and not
 * changed in place.
 */
const nothing: Given = { text: "", chosen: [] };
export const givenTo = ({ id }: Question, answers: Answers) => answers[id] ?? nothing;

const isEmpty = (typed: string) => !typed.trim();
const inOneLine = (typed: string) => typed.trim().replace(/\s+/g, " ");

const wantsText = ({ textOptionId }: ChoiceQuestion, { chosen }: Given) =>
  textOptionId !== undefined && chosen.includes(textOptionId);

/** The answer after an option was chosen or left. Its text goes with the option that asked for it. */
export function choose(question: ChoiceQuestion, { text, chosen }: Given, optionId: number): Given {
  const others = chosen.filter((id) => id !== optionId);
  // A shorter list means the option was ticked before and is now left: 40 out of [40, 44] gives
  // [44]. An option not yet there, such as 42, is appended.
  const now =
    question.kind === "one" ? [optionId] : others.length < chosen.length ? others : [...chosen, optionId];
  const next = { text, chosen: now };
  return wantsText(question, next) ? next : { ...next, text: "" };
}

/**
 * Clears the row of the clicked cell before adding it, so a row holds one choice: with 61 and 63
 * in one row, [64, 61] and a click on 63 give [64, 63].
 */
export function chooseCell({ rows }: TableQuestion, { chosen }: Given, cellId: number): Given {
  const row = rows.find(({ cells }) => cells.some((cell) => cell.id === cellId));
  const others = chosen.filter((id) => !row?.cells.some((cell) => cell.id === id));
  return { text: "", chosen: [...others, cellId] };
}

const noText = () => label("surveyTextBoxErrorMessage", "You have not entered any text for Question");

/** What is missing, in words, or nothing. */
function complaint(question: Question, given: Given): string | undefined {
  const { seq } = question;
  if (question.kind === "text") return isEmpty(given.text) ? `${noText()} ${seq}` : undefined;
  if (question.kind === "table") {
    const open = question.rows.find(({ cells }) => !cells.some((cell) => given.chosen.includes(cell.id)));
    if (!open) return undefined;
    const start = label("surveyTableErrorMessage", "You have not selected any option for category");
    return `${start} ${plainText(open.label)} ${label("surveyTableErrorMessageCont", "of Question")} ${seq}`;
  }
  // Must come before the check on chosen, which would accept the text option without its text.
  if (wantsText(question, given) && isEmpty(given.text)) return `${noText()} ${seq}`;
  if (given.chosen.length > 0) return undefined;
  const key = question.kind === "one" ? "surveyRadioButtonErrorMessage" : "surveyCheckboxErrorMessage";
  return `${label(key, "You have not selected any option for Question")} ${seq}`;
}

export function firstComplaint(questions: Question[], answers: Answers) {
  for (const question of questions) {
    const message = complaint(question, givenTo(question, answers));
    if (message) return { question, message };
  }
}

function entriesOf(question: Question, given: Given): string[][] {
  const start = [String(question.sectionId), String(question.id)];
  if (question.kind === "text") return [[...start, String(question.optionId), given.text]];
  if (question.kind === "table") {
    // Goes by the table's rows, not by the order of clicking, so [64, 61] still travels as 61,
    // then 64.
    const cells = question.rows.map((row) => row.cells.find((cell) => given.chosen.includes(cell.id)));
    return cells.flatMap((cell) => (cell ? [[...start, String(cell.columnId), String(cell.id)]] : []));
  }
  const { textOptionId, options } = question;
  const text = inOneLine(given.text);
  // Where an option can ask for a text, the text field is sent even when empty: option 35 gives
  // 2~12~35~.
  if (question.kind === "one")
    return [[...start, given.chosen.join(), ...(textOptionId === undefined ? [] : [text])]];
  const plain = options.filter(({ id }) => id !== textOptionId && given.chosen.includes(id));
  // The text option gets an entry of its own. The entry of plain options before it is sent even
  // when none is chosen.
  const withText = wantsText(question, given) ? [[...start, String(textOptionId), text]] : [];
  return [[...start, plain.map(({ id }) => id).join()], ...withText];
}

/** The two texts in which the answers travel. */
export function encodeAnswers(questions: Question[], answers: Answers) {
  const encode = (isTable: boolean) =>
    joinAnswers(
      questions
        .filter(({ kind }) => (kind === "table") === isTable)
        .flatMap((question) => entriesOf(question, givenTo(question, answers))),
    );
  return { surveyAnswers: encode(false), surveySubAnswers: encode(true) };
}
