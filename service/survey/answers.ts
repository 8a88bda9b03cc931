import { splitAnswers } from "../../contract/survey-answers";
import { Refusal } from "../core/refusal";
import type { DefinedOption } from "./queries";

interface Answer {
  questionId: number;
  optionId: number | null;
  text: string | null;
}

const doesNotFit = () => new Refusal(400, "These answers do not fit the survey.");

/** None where only the option with a text of its own was ticked: that one has an entry to itself. */
const idsIn = (field = "") => field.split(",").filter(Boolean).map(Number);

/** What somebody answered, checked against the survey's own questions and options. */
export function readAnswers(defined: DefinedOption[], answers: string, tableAnswers: string): Answer[] {
  const answered = new Set<number>();
  const ownOption = (questionId: number, optionId: number, columnId: number | null) => {
    const own = defined.some(
      ({ option }) =>
        option.id === optionId && option.questionId === questionId && option.columnId === columnId,
    );
    // Each repeat would store the text once more.
    if (!own || answered.has(optionId)) throw doesNotFit();
    answered.add(optionId);
    return optionId;
  };
  const entries = splitAnswers(answers).flatMap(([, question, options, text]): Answer[] => {
    const questionId = Number(question);
    return idsIn(options).map((id) => ({
      questionId,
      optionId: ownOption(questionId, id, null),
      text: text || null,
    }));
  });
  const cells = splitAnswers(tableAnswers).map(([, question, column, cell]): Answer => {
    const questionId = Number(question);
    return { questionId, optionId: ownOption(questionId, Number(cell), Number(column)), text: null };
  });
  return [...entries, ...cells];
}
