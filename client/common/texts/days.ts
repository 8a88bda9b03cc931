import { signedInUser } from "../signed-in/user";
import { text } from "./labels";

const parts = ["YYYY", "MM", "DD"];

/** Of a day as it is sent. The format is any order of MM, DD and YYYY, with one sign between them. */
export function toIsoDay(value: string, format = "MM/DD/YYYY"): string | null {
  const day = parts.map((part) => value.slice(format.indexOf(part)).slice(0, part.length)).join("-");
  return /^\d{4}-\d\d-\d\d$/.test(day) ? day : null;
}

export const fromIsoDay = (day: string, format = "MM/DD/YYYY") =>
  day.split("-").reduce((shown, digits, i) => shown.replace(parts[i] ?? "", digits), format);

/** The page's language's way to write a day. */
export function shownFormat() {
  const format = text("holiday_datepicker_format", "mm/dd/yy").toUpperCase().replace(/Y+/, "YYYY");
  return parts.every((part) => format.includes(part)) ? format : "MM/DD/YYYY";
}

/** A sent day as people read it. */
export function shownDay(value: string, format?: string) {
  const day = toIsoDay(value, format);
  return day ? fromIsoDay(day, shownFormat()) : "";
}

/** The organisation's day as YYYY-MM-DD, wherever the device is. */
export const isoToday = () =>
  new Date().toLocaleDateString("sv-SE", { timeZone: signedInUser()?.timeZone || undefined });

export const today = () => fromIsoDay(isoToday());

/** Says when the last messages go out, where those of a new organisation have to wait. */
export function messagesWait(days = 0) {
  if (days === 0) return undefined;
  const lastDay = new Date(Date.now() + days * 86_400_000);
  return text(
    "outbox_waiting",
    "Your organization is new and sends a limited number of messages a day. The others go out by themselves, the last ones on {day}. The operator of this service can lift the limit.",
    { day: lastDay.toLocaleDateString(document.documentElement.lang || "en", { dateStyle: "long" }) },
  );
}
