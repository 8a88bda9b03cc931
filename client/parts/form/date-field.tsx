import { DateInput, type DateInputProps, DatePickerInput, type DatePickerInputProps } from "@mantine/dates";
import "@mantine/dates/styles.layer.css";
import { IconCalendar } from "@tabler/icons-react";
import { text } from "../../common/labels";

interface Props extends Omit<DatePickerInputProps, "value" | "onChange" | "type" | "valueFormat"> {
  /** As it is shown and sent; empty for no date. */
  value?: string;
  onChange(value: string): void;
  /** Any order of MM, DD and YYYY, with one sign between them. */
  format?: string;
}

const parts = ["YYYY", "MM", "DD"];

export function toIsoDay(value: string, format = "MM/DD/YYYY"): string | null {
  const day = parts.map((part) => value.slice(format.indexOf(part)).slice(0, part.length)).join("-");
  return /^\d{4}-\d\d-\d\d$/.test(day) ? day : null;
}

export const fromIsoDay = (day: string, format = "MM/DD/YYYY") =>
  day.split("-").reduce((shown, digits, i) => shown.replace(parts[i] ?? "", digits), format);

/** On this device. */
export const today = () => fromIsoDay(new Date().toLocaleDateString("sv-SE"));

/** The calendar's words in the page's language. The browser knows them; the library would need a file for each. */
const named = (form: Intl.DateTimeFormatOptions) => (day: string) =>
  new Date(`${day.slice(0, 10)}T12:00`).toLocaleDateString(document.documentElement.lang || "en", form);

const calendarWords = {
  monthLabelFormat: named({ month: "long", year: "numeric" }),
  monthsListFormat: named({ month: "short" }),
  weekdayFormat: named({ weekday: "short" }),
};

type Day = Pick<Props, "value" | "onChange" | "format">;

const dayProps = ({ value = "", onChange, format = "MM/DD/YYYY" }: Day) => ({
  ...calendarWords,
  placeholder: format.toLowerCase(),
  leftSection: <IconCalendar size={16} />,
  leftSectionPointerEvents: "none" as const,
  ariaLabels: {
    nextMonth: text("default_next", "Next"),
    previousMonth: text("default_previous", "Previous"),
  },
  clearButtonProps: { "aria-label": text("default_reset", "Reset") },
  valueFormat: format,
  value: toIsoDay(value, format),
  onChange: (day: string | null) => onChange(day ? fromIsoDay(day, format) : ""),
});

/** A day picked from a calendar. Its value is the text that requests carry. */
export const DateField = ({ value, onChange, format, ...rest }: Props) => (
  <DatePickerInput {...dayProps({ value, onChange, format })} {...rest} />
);

function typedDay(typed: string, format?: string) {
  const day = toIsoDay(typed.trim(), format);
  // A date rolls 30 February over into March.
  return day && new Date(day).toJSON()?.startsWith(day) ? day : null;
}

/** As `DateField`, and the day can be typed too. What is no whole day is dropped on leaving the field. */
export const TypedDateField = ({
  value,
  onChange,
  format,
  ...rest
}: Day & Omit<DateInputProps, keyof Day | "valueFormat">) => (
  <DateInput
    {...dayProps({ value, onChange, format })}
    dateParser={(typed) => typedDay(typed, format)}
    {...rest}
  />
);
