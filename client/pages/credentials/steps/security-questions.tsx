/*
 * Lets a person choose two security questions and answer them. `useSecurityQuestions` holds the
 * form state and the query for the list in one object, which `SecurityQuestions` takes as its
 * `form`. Once the list has loaded, it draws one `ChosenQuestion` for each position, and both read
 * the same form values, so that a choice in one list closes that option in the other.
 */
import { NativeSelect, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { useService } from "../../../common/request/use-service";
import { text } from "../../../common/texts/labels";
import { none } from "../../../parts/form/options";
import { Loaded } from "../../../parts/loaded";
import { type Question, questionsOf } from "./questions";
import { sessionLanguage } from "./requests";
import { asTyped, fieldMessage } from "./step";

const positions = [1, 2] as const;

/** Two questions chosen from the service's list, and their answers. */
export function useSecurityQuestions(isAsked = true) {
  // The hooks below run whether questions are asked or not, because React needs the same hooks at
  // every render; only the body differs.
  const body = isAsked ? { languageId: sessionLanguage() } : undefined;
  const list = useService("restAdminWsUrl", "getKBAQuestionList", body, { anonymous: true });
  const form = useForm({
    initialValues: { questionId1: none, answer1: "", questionId2: none, answer2: "" },
    // Reports one fault at a time, in the order question 1, answer 1, question 2, answer 2. With
    // question 1 chosen and "  " as its answer, only `answer1` gets a message, and position 2 is
    // not looked at yet.
    validate(typed) {
      for (const n of positions) {
        if (typed[`questionId${n}`] === none)
          return { [`questionId${n}`]: text("questionRequiredLable", "Please Select Question") };
        if (!typed[`answer${n}`].trim())
          return { [`answer${n}`]: text("answerRequiredLable", "Please enter answer") };
      }
      return {};
    },
    enhanceGetInputProps: ({ inputProps, field }) => {
      // `questionId1` becomes `question1-error`, and `answer1` becomes `answer1-error`, as it
      // holds no "Id" to remove.
      const name = `${field.replace("Id", "")}-error`;
      return { size: "md", error: fieldMessage(name, inputProps.error, `${name} clearAllMessgae`) };
    },
  });
  return { ...form, list };
}

interface Props {
  form: ReturnType<typeof useSecurityQuestions>;
}

function ChosenQuestion({ form, questions, n }: Props & { questions: Question[]; n: 1 | 2 }) {
  const { [`questionId${n}` as const]: chosen, questionId1, questionId2 } = form.values;
  // An id is taken when the other list holds it. With "3" chosen here and "5" there, "5" is closed
  // and "3" stays open, or this list could not show its own choice. Such options are disabled as
  // well as hidden, since some browsers still show hidden ones.
  const isTaken = (id: string) => id !== chosen && [questionId1, questionId2].includes(id);
  const options = [
    { id: none, wording: text("credentials_selectQuestion", "Select Question") },
    ...questions,
  ];
  const label = text(`questionlable${n}`, `Question ${n}`);
  const answerLabel = text("txtQuestionAnswerPlaceholder", "Answer");
  return (
    <>
      <NativeSelect
        id={`questionList${n}`}
        classNames={{ input: "questionListClass" }}
        label={label}
        {...form.getInputProps(`questionId${n}`)}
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
        autoComplete="off"
        mt={-8}
        {...asTyped}
        {...form.getInputProps(`answer${n}`)}
      />
    </>
  );
}

export const SecurityQuestions = ({ form }: Props) => (
  <Loaded query={form.list}>
    {(answer) =>
      positions.map((n) => <ChosenQuestion key={n} form={form} questions={questionsOf(answer)} n={n} />)
    }
  </Loaded>
);
