import { Button } from "@mantine/core";
import { IconAdjustmentsHorizontal, IconChevronDown } from "@tabler/icons-react";
import { type FormEvent, type ReactNode, useState } from "react";
import { shownDay } from "../../../common/texts/days";
import { type LabelKey, text, textUnlessEnglish } from "../../../common/texts/labels";
import { DateField } from "../../../parts/form/date-field";
import { MultiChoice } from "../../../parts/form/multi-choice";
import classes from "./dashboard.module.css";
import { dateIn, type Input } from "./inputs";

/** The titles that inputs start with are said in the reader's language; one that was changed stands as it is. */
const defaultLabels = new Map<string, LabelKey>([
  ["From Date", "default_pinput1"],
  ["To Date", "default_pinput2"],
  ["Category", "default_category"],
  ["Location", "inbox_location"],
  ["Status", "default_status"],
]);

function Field({ input, onChange }: { input: Input; onChange(input: Input): void }) {
  const key = defaultLabels.get(input.label);
  const label = key ? textUnlessEnglish(key, input.label) : input.label;
  return input.options ? (
    <MultiChoice
      id={input.code}
      label={label}
      selectAll={textUnlessEnglish("default_all", "ALL")}
      options={input.options}
      value={input.chosen}
      onChange={(chosen) => onChange({ ...input, chosen })}
    />
  ) : (
    <DateField
      keepsFaults
      id={input.code === "PINPUT1" ? "txtFromDate" : "txtToDate"}
      label={label}
      value={input.date}
      onChange={(date) => onChange({ ...input, date })}
    />
  );
}

interface Props {
  id: string;
  inputs: Input[];
  onChange(inputs: Input[]): void;
  onGo(): void;
  /** Another field, behind the inputs. */
  children?: ReactNode;
}

/** Dates and lists with their "Go". Without any field there is no bar. */
export function InputBar({ id, inputs, onChange, onGo, children }: Props) {
  if (inputs.length === 0 && !children) return null;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    onGo();
  };
  return (
    <form id={id} className={classes.bar} onSubmit={submit}>
      {inputs.map((input) => (
        <div key={input.code}>
          <Field
            input={input}
            onChange={(changed) => onChange(inputs.map((one) => (one === input ? changed : one)))}
          />
        </div>
      ))}
      {children}
      <Button type="submit">{text("chart_apply", "Go")}</Button>
    </form>
  );
}

/**
 * On a phone the bar would fill the first screen, so it is folded into a line that tells the range. Whoever folds it has
 * chosen, with or without "Go".
 */
export function FoldedInputBar({ onFold, ...props }: Props & { onFold(): void }) {
  const [isOpen, setOpen] = useState(false);
  const { id, inputs, children } = props;
  if (inputs.length === 0 && !children) return null;
  const range = ["PINPUT1", "PINPUT2"]
    .flatMap((code) => shownDay(dateIn(inputs, code) ?? "") || [])
    .join(" – ");
  const narrowed = inputs.filter((input) => input.options && input.chosen.length < input.options.length);
  const name = text("chart_filters", "Filters");
  return (
    <>
      <button
        type="button"
        className={classes.fold}
        aria-expanded={isOpen}
        aria-controls={id}
        onClick={() => {
          if (isOpen) onFold();
          setOpen(!isOpen);
        }}
      >
        <IconAdjustmentsHorizontal size={18} />
        <b>{narrowed.length > 0 ? `${name} (${narrowed.length})` : name}</b>
        <span>{range}</span>
        <IconChevronDown size={18} />
      </button>
      <InputBar {...props} />
    </>
  );
}
