/** One or more digits and nothing else. */
export const IsNumber = (value: string) => /^[0-9]+$/.test(value);

type Field = { value: string };

/** Trims a field's value in place. */
export function trim(field: Field) {
  field.value = field.value.trim();
}

/** True for a text of white space only. A field is trimmed in place. */
export function IsEmpty(input: Field | string): boolean {
  if (typeof input === "string") return input.trim() === "";
  trim(input);
  return input.value === "";
}

/** True when the pattern matches anywhere: anchor it to test the whole text. */
export const IsValid = (pattern: string, value: string) => new RegExp(pattern).test(value);

const wordsWithSingleSeparators = /^\w+(?:[.-]\w+)*$/;

/** Split by hand, so that a long text without "@" is decided at once. */
export function IsValidEmail(address: string): boolean {
  const [local = "", domain = "", ...more] = address.split("@");
  if (more.length > 0 || !wordsWithSingleSeparators.test(local) || !wordsWithSingleSeparators.test(domain))
    return false;
  return /\.\w{2,3}$/.test(domain);
}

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

/** Letters of any script. Accents and vowel signs may be characters of their own, which follow a letter. */
export const isLetters = (typed: string) => /^\p{L}[\p{L}\p{M}]*$/u.test(typed);

const atom = String.raw`[^<>()[\]\\.,;:@"\s]+`;
const localPart = String.raw`${atom}(?:\.${atom})*|".+"`;
const domain = String.raw`\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-zA-Z\d-]+\.)+[a-zA-Z]{2,}`;
const addressForm = new RegExp(`^(?:${localPart})@(?:${domain})$`);

/** The form of an address in the forms for people and their profiles. The service is stricter. */
export const validateEmail = (typed: string) => addressForm.test(typed);
