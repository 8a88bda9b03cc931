/*
 * Draws one question with the controls for its kind and reports each change through onAnswer as a
 * complete new Given. What the controls show comes from the given answer, so a change becomes
 * visible once the owner passes the new answer down. Options go through choose, and tables are
 * left to ChoiceTable.
 */
import { Checkbox, Radio, Textarea, TextInput } from "@mantine/core";
import type { ReactNode } from "react";
import { plainText } from "../../common/texts/labels";
import { Markup } from "../../common/texts/markup";
import { choose, type Given } from "./answers";
import { ChoiceTable } from "./choice-table";
import type { ChoiceQuestion, Question, TextQuestion } from "./definition";

export interface FieldProps<Q extends Question> {
  question: Q;
  given: Given;
  onAnswer(given: Given): void;
}

function TextField({ question, given, onAnswer }: FieldProps<TextQuestion>) {
  return (
    <TextInput
      size="md"
      id={String(question.id)}
      name={question.code}
      aria-label={plainText(question.label)}
      value={given.text}
      disabled={question.filled !== undefined}
      maxLength={2000}
      onChange={(event) => onAnswer({ text: event.currentTarget.value, chosen: [] })}
    />
  );
}

function Choices({ question, given, onAnswer }: FieldProps<ChoiceQuestion>) {
  const { code, kind, options, textOptionId, textLabel } = question;
  const Control = kind === "one" ? Radio : Checkbox;
  // The text can be edited only while its option is chosen; choose empties it when that option is
  // left.
  const isOpen = textOptionId !== undefined && given.chosen.includes(textOptionId);
  const text = {
    size: "md",
    id: `other${code}`,
    value: given.text,
    onChange: (event: { currentTarget: { value: string } }) =>
      onAnswer({ ...given, text: event.currentTarget.value }),
  };
  // A single choice gets one line of up to 500 characters, named after its option. A multiple
  // choice gets an area of up to 2000 with a label of its own, which stays focusable while closed
  // because it is read-only and not disabled.
  const textField = (optionLabel: string): ReactNode =>
    kind === "one" ? (
      <TextInput {...text} aria-label={plainText(optionLabel)} disabled={!isOpen} maxLength={500} />
    ) : (
      <Textarea
        {...text}
        label={<Markup>{textLabel}</Markup>}
        name={`other${code}`}
        readOnly={!isOpen}
        rows={5}
        maxLength={2000}
      />
    );
  // A change passes on the id alone, as choose works out from the answer whether the option is
  // added, removed or swapped.
  return options.map(({ id, label }) => (
    <div key={id} className="survey-option">
      <Control
        size="md"
        name={kind === "many" && id === textOptionId ? `other${code}` : code}
        value={String(id)}
        label={<Markup>{label}</Markup>}
        checked={given.chosen.includes(id)}
        onChange={() => onAnswer(choose(question, given, id))}
      />
      {id === textOptionId && textField(label)}
    </div>
  ));
}

/** A question with its number and whatever answers it. */
export function QuestionFields({ question, given, onAnswer }: FieldProps<Question>) {
  // showQuestion on the survey page finds a question by this id, so the two must change together.
  return (
    <fieldset id={`question${question.id}`} className="survey-question">
      <legend>
        {question.number}. <Markup>{question.label}</Markup>
      </legend>
      {question.kind === "text" && <TextField question={question} given={given} onAnswer={onAnswer} />}
      {question.kind === "table" && <ChoiceTable question={question} given={given} onAnswer={onAnswer} />}
      {(question.kind === "one" || question.kind === "many") && (
        <Choices question={question} given={given} onAnswer={onAnswer} />
      )}
    </fieldset>
  );
}
