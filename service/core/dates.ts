/** Locales by language id. */
const locales: Record<number, string> = {
  1: "en-US",
  26: "en-GB",
  7: "de-DE",
  11: "nl-NL",
  14: "fr-FR",
  24: "es-ES",
  8: "sv-SE",
  27: "da-DK",
  28: "nb-NO",
  5: "ja-JP",
};

const forms = {
  date: { dateStyle: "medium" },
  time: { timeStyle: "short" },
  both: { dateStyle: "medium", timeStyle: "short" },
  day: { month: "short", day: "numeric" },
  month: { year: "numeric", month: "short" },
} as const;

// Cached, because creating a formatter is slow.
const formats = new Map<string, Intl.DateTimeFormat>();

/** A day, written YYYY-MM-DD, as text in the reader's language. */
export const shownDay = (day: string, languageId: number, form: "date" | "day" | "month" = "date") =>
  shownMoment(new Date(day), form, { languageId, timeZone: "UTC" });

/** A moment as text, in the reader's language and the time of the project that it belongs to. */
export function shownMoment(
  moment: Date,
  form: keyof typeof forms,
  place: { languageId: number; timeZone: string },
): string {
  const locale = locales[place.languageId] ?? "en-GB";
  const key = `${form} ${locale} ${place.timeZone}`;
  let format = formats.get(key);
  if (!format) {
    format = new Intl.DateTimeFormat(locale, { ...forms[form], timeZone: place.timeZone });
    formats.set(key, format);
  }
  // Pages split times at plain spaces, but some locales use narrow ones.
  return format.format(moment).replaceAll("\u202f", " ");
}
