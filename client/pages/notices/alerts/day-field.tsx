/*
 * Wraps DateField so that days are shown and picked in the session's format while the surrounding
 * form keeps MM/DD/YYYY.
 */
import type { ComponentProps } from "react";
import { DateField, fromIsoDay, toIsoDay } from "../../../parts/form/date-field";
import { dayFormat } from "./alerts";

/**
 * Goes through an ISO day, and gives an empty string if toIsoDay yields nothing.
 */
const rewrite = (day: string, from: string, to: string) => {
  const iso = toIsoDay(day, from);
  return iso ? fromIsoDay(iso, to) : "";
};
const sentFormat = "MM/DD/YYYY";

export const shownDay = (sent: string) => rewrite(sent, sentFormat, dayFormat());

/** Shows a day in the session language's form. Its value is MM/DD/YYYY. */
export const DayField = ({ value = "", onChange, ...rest }: ComponentProps<typeof DateField>) => (
  <DateField
    {...rest}
    format={dayFormat()}
    value={shownDay(value)}
    onChange={(picked) => onChange(rewrite(picked, dayFormat(), sentFormat))}
  />
);
