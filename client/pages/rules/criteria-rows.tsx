/*
 * Draws the criteria of a rule as a stack of rows, each with a field, an operator, an optional
 * target field, a value and a connector to the next row. The values live in the caller's form
 * under rows, and every box is bound to them by position. The chosen field and target also steer
 * the value box, its hint and suggestions, and a sentence below the row that spells out what the
 * row means.
 */
import { Autocomplete, Button, NativeSelect, TextInput, type TextInputProps } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { option } from "../../parts/form/options";
import { Note } from "../../parts/note";
import { pleaseSelect, type RowOf, type root, select } from "./common";
import { blankRow, type CriteriaRow, maxRows, type RuleValues } from "./rule-record";
import classes from "./rules.module.css";

export type Field = RowOf<typeof root, "loadFields", "loadFieldDetails">;

/**
 * The sign serves as both value and label, except for TODAY, which is shown as "Today". The first
 * entry is the unchosen state, with the value "-1".
 */
const operators = [
  select,
  ...[">", ">=", "<", "<=", "=", "begins with", "contains", "in"].map((sign) => option(sign)),
  option("TODAY", "Today"),
];

/**
 * Lists that have not arrived count as empty, so callers may pass undefined.
 */
export const fieldOptions = (fields: Field[] = []) =>
  fields.map(({ fieldId, fieldColumnDisplay }) => option(fieldId, fieldColumnDisplay));

/**
 * Form values are text and field ids are numbers, so both are compared as text. The unchosen value
 * or a list still loading gives undefined unless a field has that very id.
 */
const withId = (fields: Field[] | undefined, id: string) =>
  fields?.find(({ fieldId }) => String(fieldId) === id);

/**
 * TODAY gets no hint, nor does a row without a known field. For a date field the hint is
 * "MM/DD/YYYY"; with the operator "in" it becomes "MM/DD/YYYY; MM/DD/YYYY", which shows the
 * semicolon between entries.
 */
function placeholderOf({ operator }: CriteriaRow, field: Field | undefined) {
  if (!field || operator === "TODAY") return undefined;
  const example = field.type === "date" ? "MM/DD/YYYY" : field.type;
  return operator === "in" ? `${example}; ${example}` : example;
}

/** Says in words what a row with a target field asks for, which its five boxes do not show. */
function readingOf({ operator, value }: CriteriaRow, field: Field, target: Field) {
  const [own, other] = [field.fieldColumnDisplay, target.fieldColumnDisplay];
  // A value of blanks counts as none. With the field Amount, the operator ">" and the target
  // Limit, an empty value reads "Holds if Amount > some Limit of the person."; the value 100 reads
  // "Holds if some Limit of the person > 100. Amount is not compared."
  if (operator !== "TODAY" && !value.trim())
    return `Holds if ${own} ${operator} some ${other} of the person.`;
  const comparison = operator === "TODAY" ? "is today" : `${operator} ${value}`;
  return `Holds if some ${other} of the person ${comparison}. ${own} is not compared.`;
}

type ValueProps = Pick<TextInputProps, "label" | "required" | "maxLength" | "placeholder">;

/**
 * Offers suggestions when the field has a word list, yet still accepts free text. A change of
 * field may swap one component for the other; the typed value survives because the form holds it.
 */
const ValueField = ({ words, ...field }: ValueProps & { words: string[] | undefined }) =>
  words ? <Autocomplete {...field} data={words} /> : <TextInput {...field} />;

interface Props {
  form: UseFormReturnType<RuleValues>;
  /** Missing until they have arrived. */
  fields: Field[] | undefined;
  targetFields: Field[] | undefined;
}

/**
 * The index builds the form path, so the value box of the third row is bound to "rows.2.value".
 * Without a loaded list a select offers just the unchosen entry. The first row has no Delete
 * button, which keeps one row in place.
 */
function Row({ form, fields, targetFields, row, index }: Props & { row: CriteriaRow; index: number }) {
  const input = (name: keyof CriteriaRow) => form.getInputProps(`rows.${index}.${name}`);
  const choices = (list: Field[] | undefined) => (list ? [pleaseSelect, ...fieldOptions(list)] : [select]);
  const [field, target] = [withId(fields, row.fieldId), withId(targetFields, row.targetFieldId)];
  // A target field takes over from the row's own field here: the hint and the suggestions then
  // follow the target's type and words.
  const compared = target ?? field;
  return (
    <fieldset className={classes.criterion} aria-label={`Row ${index + 1}`}>
      <NativeSelect label="Field Name" required data={choices(fields)} {...input("fieldId")} />
      <NativeSelect label="Criteria Operator" required data={operators} {...input("operator")} />
      <NativeSelect label="Target Field Name" data={choices(targetFields)} {...input("targetFieldId")} />
      <ValueField
        label="Criteria Value"
        required
        maxLength={1000}
        placeholder={placeholderOf(row, compared)}
        words={compared?.words}
        {...input("value")}
      />
      <NativeSelect label="AND / OR" required data={["AND", "OR"]} {...input("connector")} />
      <div className={classes.rowButtons}>
        <Button
          variant="light"
          disabled={form.values.rows.length >= maxRows}
          onClick={() => form.insertListItem("rows", { ...blankRow })}
        >
          Add
        </Button>
        {index > 0 && (
          <Button
            variant="default"
            onClick={({ currentTarget }) => {
              // The last row takes its button with it; the others move up.
              const before = currentTarget.closest("fieldset")?.previousElementSibling;
              if (index === form.values.rows.length - 1) before?.querySelector("button")?.focus();
              form.removeListItem("rows", index);
            }}
          >
            Delete
          </Button>
        )}
      </div>
      {field && target && row.operator !== "-1" && <p>{readingOf(row, field, target)}</p>}
    </fieldset>
  );
}

export const CriteriaRows = (props: Props) => (
  <div className={classes.criteria}>
    {props.form.values.rows.map((row, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a row is its position.
      <Row key={index} {...props} row={row} index={index} />
    ))}
    <Note>A row's AND / OR joins it to the next row. AND binds before OR.</Note>
  </div>
);
