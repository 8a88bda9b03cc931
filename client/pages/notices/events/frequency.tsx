/*
 * Draws the parts of a cron schedule as six selects, each of which can reveal a panel of further
 * inputs. One table describes all fields and choices, and Field renders any entry of it, so a new
 * choice needs only a new table row. Each Field remembers just its chosen option; most panel
 * inputs are uncontrolled and keep their own values.
 */
import { Checkbox, NativeSelect, TextInput } from "@mantine/core";
import { type ReactNode, useState } from "react";
import { DateField } from "../../../parts/form/date-field";
import { none, type Option, option } from "../../../parts/form/options";
import classes from "./events.module.css";

const days = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];
/**
 * Both ends are included: numbers(1, 31) gives 31 strings from "1" to "31".
 */
const numbers = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, i) => String(from + i));
/**
 * Values count from 1, so the first label gets 1: January is 1, and so is Sunday where the days
 * are counted.
 */
const counted = (labels: string[]) => labels.map((label, i) => option(i + 1, label));
const please = option(none, "-- Please Select --");

/**
 * Date takes months from 0, hence 0 to 11. The fixed locale keeps the names English whatever the
 * browser's language.
 */
const monthNames = numbers(0, 11).map((i) =>
  new Date(2000, Number(i)).toLocaleString("en-US", { month: "long" }),
);
const months = [please, ...counted(monthNames)];
/**
 * Here the values are the first three letters in capitals, such as "SUN" for Sunday, unlike the
 * counted values of the day checkboxes.
 */
const weekdays = [please, ...days.map((label) => ({ value: label.slice(0, 3).toUpperCase(), label }))];
const weeks = counted(["First", "Second", "Third", "Fourth", "Fifth"]);

type Options = (string | Option)[];
/**
 * The label doubles as the React key, so labels within one panel must differ.
 */
const pick = (label: string, data: Options) => <NativeSelect key={label} label={label} data={data} />;
/**
 * The first of the two selects has a dash after its label, which also keeps the two keys apart.
 */
const range = (label: string, data: Options) => [pick(`${label}-`, data), pick(label, data)];
/**
 * The value is only a starting one; the input itself holds what is typed afterwards.
 */
const typed = (label: string, value: string) => <TextInput key={label} label={label} defaultValue={value} />;

/**
 * The date field is controlled, so it needs a component with state, which a plain table entry
 * could not hold.
 */
function Day() {
  const [day, setDay] = useState("");
  return <DateField label="Day Of Month(s)" required value={day} onChange={setDay} />;
}

/**
 * A choice without a third element, such as "All ( * )", reveals no panel.
 */
type Choice = [value: string, label: string, subPanel?: ReactNode];
const [multiple, fromTo, all] = ["Multiple Values ( , )", "Range Value ( - )", "All ( * )"];

/** The six fields of a cron expression with seconds, each with its special characters. */
const fields: Record<string, [label: string, ...choices: Choice[]]> = {
  monthStatus: [
    "Month",
    ["option2", "Month", pick("Month(s)", months)],
    ["option3", fromTo, range("Month(s)", months)],
    ["option4", all],
  ],
  "day-of-week": [
    "Day of Week",
    ["Multiple", multiple, counted(days).map((day) => <Checkbox key={day.value} {...day} />)],
    ["Range", fromTo, range("Day of Week(s)", weekdays)],
    ["All", all],
    [
      "Hash",
      "Day of Week and Week of Month ( # )",
      [pick("Day Of Week(s)", weekdays), pick("Week Of Month(s)", weeks)],
    ],
  ],
  "day-of-month": [
    "Day of Month",
    ["day", "Day", <Day key="day" />],
    ["day-range", fromTo, range("Day Of Month(s)", numbers(1, 31))],
    ["All", all],
    ["Optional", "Optional ( ? )"],
    ["last-day", "Last ( L )", typed("Last Day Of Month", "L")],
  ],
  hour: ["Hours", ["hour-Multiple", multiple, typed("Hour(s)", "L")], ["hour-All", all]],
  minute: [
    "Minutes",
    ["minute-Multiple", multiple, typed("Minute(s)", "0")],
    ["minute-All", all],
    [
      "minute-Incremental",
      "Incremental ( / )",
      [pick("Minute(s)", numbers(0, 59)), typed("Interval(s)", "0")],
    ],
  ],
  seconds: ["Seconds", ["seconds-Multiple", multiple, typed("Second(s)", "0")], ["seconds-All", all]],
};

/**
 * The starting value "option1" belongs to no choice in the table, so no panel shows at first. A
 * choice that reused it would clash with the prompt.
 */
function Field({ id, label, choices }: { id: string; label: string; choices: Choice[] }) {
  const [chosen, setChosen] = useState("option1");
  // The panel is keyed by the chosen value, so switching from one choice to another mounts fresh
  // inputs with their starting values.
  const subPanel = choices.find(([value]) => value === chosen)?.[2];
  return (
    <div>
      <NativeSelect
        id={id}
        label={label}
        required
        data={[
          { value: "option1", label: "--Please Select --" },
          ...choices.map(([value, label]) => ({ value, label })),
        ]}
        value={chosen}
        onChange={(event) => setChosen(event.currentTarget.value)}
      />
      {subPanel && (
        <div key={chosen} id={chosen} className={classes.subPanel}>
          {subPanel}
        </div>
      )}
    </div>
  );
}

/**
 * The fields appear in the order in which the table lists them, from month to seconds, and the
 * table's keys become the element ids.
 */
export const Frequency = () =>
  Object.entries(fields).map(([id, [label, ...choices]]) => (
    <Field key={id} id={id} label={label} choices={choices} />
  ));
