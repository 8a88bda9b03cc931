import { NativeSelect, TextInput } from "@mantine/core";
import { Fragment, useCallback, useEffect, useState } from "react";
import { text } from "../../../common/labels";
import { accepted } from "../../../common/request";
import { none } from "../../../parts/form/options";
import { loadList, sessionLanguage } from "./requests";
import { asTyped, fieldMessage } from "./step";

export interface Question {
  id: string;
  wording: string;
}

export function questionsOf(answer: {
  getSecurityQuestionDto: { questionId: number; questionCode: string }[];
  secQuestionLabels: string;
}): Question[] {
  const wordings: Record<string, string | undefined> = JSON.parse(answer.secQuestionLabels);
  return answer.getSecurityQuestionDto.map(({ questionId, questionCode }) => ({
    id: String(questionId),
    wording: wordings[questionCode] ?? questionCode,
  }));
}

const positions = [1, 2] as const;

/** Two questions chosen from the service's list, and their answers. `trims` counts an answer of blanks as empty. */
export function useSecurityQuestions({ isAsked = true, trims = true } = {}) {
  const [questions, setQuestions] = useState<Question[]>();
  const [record, setRecord] = useState({ questionId1: none, answer1: "", questionId2: none, answer2: "" });
  const [faultAt, setFaultAt] = useState<string>();
  const languageId = sessionLanguage();

  const getKBAQuestionList = useCallback(async () => {
    const answer = await loadList("restAdminWsUrl", "getKBAQuestionList", { languageId });
    if (answer && accepted(answer)) setQuestions(questionsOf(answer));
  }, [languageId]);
  useEffect(() => {
    if (isAsked) void getKBAQuestionList();
  }, [isAsked, getKBAQuestionList]);

  function validateQuestionAnswers(): boolean {
    // A list that did not come is asked for again.
    if (!questions) void getKBAQuestionList();
    const [first] = positions.flatMap((n) => {
      const answer = record[`answer${n}`];
      if (record[`questionId${n}`] === none) return `question${n}-error`;
      return (trims ? answer.trim() : answer) ? [] : `answer${n}-error`;
    });
    setFaultAt(first);
    return !first;
  }
  return { questions, record, setRecord, faultAt, validateQuestionAnswers };
}

export function SecurityQuestions({ form }: { form: ReturnType<typeof useSecurityQuestions> }) {
  const { questions = [], record, setRecord, faultAt } = form;
  const options = [
    { id: none, wording: text("credentials_selectQuestion", "Select Question") },
    ...questions,
  ];
  const message = (name: string, words: string) =>
    fieldMessage(name, faultAt === name && words, `${name} clearAllMessgae`);
  const answerLabel = text("txtQuestionAnswerPlaceholder", "Answer");
  return positions.map((n) => {
    const chosen = record[`questionId${n}`];
    const isTaken = (id: string) => id !== chosen && [record.questionId1, record.questionId2].includes(id);
    const label = text(`questionlable${n}`, `Question ${n}`);
    return (
      <Fragment key={n}>
        <NativeSelect
          id={`questionList${n}`}
          classNames={{ input: "questionListClass" }}
          label={label}
          value={chosen}
          onChange={(event) => setRecord({ ...record, [`questionId${n}`]: event.currentTarget.value })}
          error={message(`question${n}-error`, text("questionRequiredLable", "Please Select Question"))}
          size="md"
        >
          {options.map(({ id, wording }) => (
            <option key={id} value={id} hidden={isTaken(id)} disabled={isTaken(id)}>
              {wording}
            </option>
          ))}
        </NativeSelect>
        <TextInput
          id={`txtQuestionAnswerPlaceholder${n}`}
          aria-label={`${label}: ${answerLabel}`}
          placeholder={answerLabel}
          value={record[`answer${n}`]}
          onChange={(event) => setRecord({ ...record, [`answer${n}`]: event.currentTarget.value })}
          error={message(`answer${n}-error`, text("answerRequiredLable", "Please enter answer"))}
          autoComplete="off"
          size="md"
          mt={-8}
          {...asTyped}
        />
      </Fragment>
    );
  });
}
