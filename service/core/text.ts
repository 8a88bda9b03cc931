import { sql } from "drizzle-orm";
import { isAddress, plainAddress } from "../../contract/contact-rules";
import { typedPlainly } from "../../contract/typed-text";

/** Decodes a URI component and drops NUL. Text that was never encoded, such as "100%", is returned as it is. */
export function decodedText(sent: string): string {
  try {
    return decodeURIComponent(sent).replaceAll("\0", "");
  } catch {
    return sent;
  }
}

/** A row with texts in two cells before its last one. An item of a list has only its mark there. */
const tableRow = /(?<![^\n])[^\S\n]*\S[^\t\n]*\t[^\S\n]*\S[^\t\n]*\t/;

/** Keeps the columns of a pasted table apart: tabs show as blanks. Those of a list only indent it. */
export const withColumns = (text: string) =>
  text.replace(/(?:(?<![^\n])[^\t\n]*\t[^\t\n]*\t[^\n]*\n?)+/g, (rows) =>
    tableRow.test(rows) ? rows.replaceAll("\t", " | ") : rows,
  );

/** Without blank lines at the ends. A list may begin indented. */
export const withoutMargins = (text: string) => text.trimEnd().replace(/^(\s*\n)? ?/, "");

/** For `ilike`: finds the words anywhere, and "%" and "_" as themselves. */
export const containing = (words: string) => `%${words.replace(/[\\%_]/g, "\\$&")}%`;

export const flag = (yes: boolean) => (yes ? ("Y" as const) : ("N" as const));

export const escapeMarkup = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

/**
 * A typed login name or address in the form in which the database holds them unique. Never fold one in JavaScript
 * for a look-up: it treats some letters differently (Σ, İ), and would find another person's account.
 */
export const nameKey = (typed: string) => sql`lower(${typed.trim()})`;

/** A login name whichever keyboard typed it. Two addresses that differ in an apostrophe are two mailboxes. */
export const plainName = (typed: string) =>
  isAddress(typed) ? plainAddress(typed) : typedPlainly(typed).trim();

/** A login name or address for keys and comparisons. Accounts are looked up by `nameKey`. */
export const foldName = (typed: string) => plainName(typed).toLowerCase();

/**
 * A typed name as the key of what is counted for it. Letter by letter, as the database finds accounts: there "İ" is "i", and
 * an "Σ" at the end of a word is no "ς". Other spellings would have tries of their own.
 */
export const countedName = (typed: string) =>
  Array.from(plainName(typed), (letter) => (letter === "İ" ? "i" : letter.toLowerCase())).join("");

export const isSameName = (one: string, other: string) => foldName(one) === foldName(other);

/** Arabic, Sinhala and the scripts of India are written with joiners inside a word. */
const joined =
  "[\\p{scx=Arab}\\p{scx=Sinh}\\p{scx=Deva}\\p{scx=Beng}\\p{scx=Guru}\\p{scx=Gujr}\\p{scx=Orya}\\p{scx=Taml}\\p{scx=Telu}\\p{scx=Knda}\\p{scx=Mlym}]";
const unseen = new RegExp(
  `(?!(?<=${joined})[\u200c\u200d](?=${joined}))[\\p{Cf}\\p{Default_Ignorable_Code_Point}]`,
  "gu",
);

/**
 * A typed name without line breaks and invisible characters, which could forge a line of a mail or copy another name. "ü"
 * is one sign, also where it was sent as a "u" with its dots.
 */
export const oneLine = (typed: string) =>
  typed
    .normalize()
    .replace(unseen, "")
    .replace(/[\s\p{Cc}\u2800]+/gu, " ")
    .trim();

/**
 * The name of a company or a list's entry for comparisons. Contacts and spreadsheets write other blanks, dashes and
 * apostrophes than the screens where entries are named.
 */
export const entryKey = (name: string) => oneLine(typedPlainly(name)).normalize().toLowerCase();

/** Of another width, too: "第3小学校" for "第３小学校". Lists may hold both, so look for a name as it is written first. */
export const widthlessKey = (name: string) => entryKey(typedPlainly(name).normalize("NFKC"));

/** Finds what a spreadsheet names. Of several entries with one name, the last one. */
export function finderByName<T>(entries: { name: string | null; value: T }[]) {
  const by = (keyOf: typeof entryKey) =>
    new Map(entries.flatMap(({ name, value }) => (name ? [[keyOf(name), value] as const] : [])));
  const [written, widthless] = [by(entryKey), by(widthlessKey)];
  return (name: string) => written.get(entryKey(name)) ?? widthless.get(widthlessKey(name));
}

/** A file's name without its folders. */
export const baseName = (path: string) => oneLine(path.replace(/^.*[/\\]/s, ""));

/** Each "{name}" in a text is replaced by its value. One that ends with a full stop, such as "Ltd.", takes no second. */
export const withValues = (text: string, values: Record<string, string | number> = {}) =>
  text.replace(/\{(\w+)\}(\.?)/g, (_, name, stop) => {
    const value = String(values[name] ?? `{${name}}`);
    return value.endsWith(".") ? value : value + stop;
  });
