import { DateInput, type DateInputProps, DatePickerInput, type DatePickerInputProps } from "@mantine/dates";
import "@mantine/dates/styles.layer.css";
import { IconCalendar } from "@tabler/icons-react";
import { text } from "../../common/labels";

interface Props extends Omit<DatePickerInputProps, "value" | "onChange" | "type" | "valueFormat"> {
  /** As it is sent; empty for no date. People see and type the day in their language's form. */
  value?: string;
  onChange(value: string): void;
  /** Of the value: any order of MM, DD and YYYY, with one sign between them. */
  format?: string;
}

const parts = ["YYYY", "MM", "DD"];

export function toIsoDay(value: string, format = "MM/DD/YYYY"): string | null {
  const day = parts.map((part) => value.slice(format.indexOf(part)).slice(0, part.length)).join("-");
  return /^\d{4}-\d\d-\d\d$/.test(day) ? day : null;
}

export const fromIsoDay = (day: string, format = "MM/DD/YYYY") =>
  day.split("-").reduce((shown, digits, i) => shown.replace(parts[i] ?? "", digits), format);

/** The page's language's way to write a day. */
function shownFormat() {
  const format = text("holiday_datepicker_format", "mm/dd/yy").toUpperCase().replace(/Y+/, "YYYY");
  return parts.every((part) => format.includes(part)) ? format : "MM/DD/YYYY";
}

/** A sent day as lists show it. */
export function shownDay(value: string, format?: string) {
  const day = toIsoDay(value, format);
  return day ? fromIsoDay(day, shownFormat()) : "";
}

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

const dayProps = ({ value = "", onChange, format }: Day) => ({
  ...calendarWords,
  placeholder: text("holiday_datepicker_placeholder", "mm/dd/yyyy"),
  leftSection: <IconCalendar size={16} />,
  leftSectionPointerEvents: "none" as const,
  ariaLabels: {
    nextMonth: text("default_next", "Next"),
    previousMonth: text("default_previous", "Previous"),
  },
  clearButtonProps: { "aria-label": text("default_reset", "Reset") },
  valueFormat: shownFormat(),
  value: toIsoDay(value, format),
  onChange: (day: string | null) => onChange(day ? fromIsoDay(day, format) : ""),
});

/** A day picked from a calendar. Its value is the text that requests carry. */
export const DateField = ({ value, onChange, format, ...rest }: Props) => (
  <DatePickerInput {...dayProps({ value, onChange, format })} {...rest} />
);

function typedDay(typed: string) {
  const day = toIsoDay(typed.trim().replace(/\b\d\b/g, "0$&"), shownFormat());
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
  <DateInput {...dayProps({ value, onChange, format })} dateParser={typedDay} {...rest} />
);
