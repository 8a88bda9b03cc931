import { isMailbox } from "../../../contract/contact-rules";

export const IsValidEmail = isMailbox;

/** Parses MM/DD/YYYY; the separators are not checked. */
function dateOf(text: string): Date | undefined {
  const [month, day, year] = [text.slice(0, 2), text.slice(3, 5), text.slice(6, 10)].map((part) =>
    Number.parseInt(part, 10),
  );
  if (!month || !day || !year || year < 100) return undefined;
  const date = new Date(year, month - 1, day);
  const isReal = date.getFullYear() === year && date.getMonth() === month - 1 && date.getDate() === day;
  return isReal ? date : undefined;
}

export const IsValidDate = (text: string) => dateOf(text) !== undefined;

/** -1, 0 or 1 as the start lies before, on or after the end; null when either is no date. */
export function dateComparison(start: string, end: string): -1 | 0 | 1 | null {
  const [from, to] = [dateOf(start), dateOf(end)];
  if (!from || !to) return null;
  return Math.sign(from.getTime() - to.getTime()) as -1 | 0 | 1;
}
