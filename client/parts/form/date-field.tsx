import { DateInput, type DateInputProps } from "@mantine/dates";
import "@mantine/dates/styles.layer.css";
import { IconCalendar } from "@tabler/icons-react";
import { type FormEvent, useRef, useState } from "react";
import { inPlace } from "../../common/screen/theme";
import { fromIsoDay, shownFormat, toIsoDay } from "../../common/texts/days";
import { text } from "../../common/texts/labels";
import "./date-field.css";

interface Props extends Omit<DateInputProps, "value" | "onChange" | "valueFormat"> {
  /** As it is sent; empty for no date. People see and type the day in their language's form. */
  value?: string;
  onChange(value: string): void;
  /** Of the value: any order of MM, DD and YYYY, with one sign between them. */
  format?: string;
  /** For forms that check the day: what is typed counts, also where it is none. Otherwise that is dropped. */
  keepsFaults?: boolean;
}

/**
 * The calendar's words in the page's language. The browser knows them; the library would need a file for each. A translated
 * page may be in a language with other months.
 */
const named = (form: Intl.DateTimeFormatOptions) => (day: string) =>
  new Date(`${day.slice(0, 10)}T12:00`).toLocaleDateString(document.documentElement.lang || "en", {
    ...form,
    calendar: "gregory",
  });

const calendarWords = {
  monthLabelFormat: named({ month: "long", year: "numeric" }),
  monthsListFormat: named({ month: "short" }),
  weekdayFormat: named({ weekday: "short" }),
};

function typedDay(typed: string) {
  // Japanese keyboards type digits of another width.
  const day = toIsoDay(
    typed
      .normalize("NFKC")
      .trim()
      .replace(/\b\d\b/g, "0$&"),
    shownFormat(),
  );
  // A date rolls 30 February over into March.
  return day && new Date(day).toJSON()?.startsWith(day) ? day : null;
}

/**
 * Beside the field if the page has room, else above it, and else below it, where it may cover the button that comes next.
 * The menu is no room, but for a dialog, which lies over it.
 */
function placeFor(field: HTMLElement | null): DateInputProps["popoverProps"] {
  const page = field?.closest("dialog, main");
  const left = page?.matches("main") ? page.getBoundingClientRect().left : 0;
  const room = { x: left, y: 0, width: 1e5, height: 1e5 };
  const flip = {
    fallbackPlacements: ["top-start" as const, "bottom-start" as const],
    boundary: [],
    rootBoundary: room,
  };
  return { position: "left-start", middlewares: { flip, shift: true } };
}

/** The value of a field in which something other than a day was typed. No check for a date lets it pass. */
const noDay = "?";

/** A day, typed or picked from a calendar. */
export function DateField({ value = "", onChange, format, keepsFaults, ...rest }: Props) {
  const [isOpen, setOpen] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const choose = (day: string) => {
    setOpen(false);
    onChange(day);
  };
  const onInput = (event: FormEvent<HTMLInputElement>) => {
    const typed = event.currentTarget.value.trim();
    if (!typedDay(typed)) choose(typed && keepsFaults ? noDay : "");
  };
  return (
    <DateInput
      {...calendarWords}
      placeholder={text("holiday_datepicker_placeholder", "mm/dd/yyyy")}
      leftSection={<IconCalendar size={16} />}
      leftSectionPointerEvents="none"
      leftSectionWidth={34}
      ariaLabels={{
        nextMonth: text("default_next", "Next"),
        previousMonth: text("default_previous", "Previous"),
      }}
      clearButtonProps={{ "aria-label": text("default_reset", "Reset") }}
      valueFormat={shownFormat()}
      value={toIsoDay(value, format)}
      onChange={(day) => choose(day ? fromIsoDay(day, format) : "")}
      dateParser={typedDay}
      fixOnBlur={!keepsFaults}
      ref={field}
      popoverProps={{ ...inPlace, opened: isOpen, ...placeFor(field.current) }}
      onInput={onInput}
      onFocus={() => setOpen(true)}
      onClick={() => setOpen(true)}
      // A form's own `onBlur` takes the place of one given here.
      onBlurCapture={() => setOpen(false)}
      onKeyDown={(event) => ["Escape", "Enter"].includes(event.key) && setOpen(false)}
      {...rest}
    />
  );
}
