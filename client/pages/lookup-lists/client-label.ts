import type { Label } from "./kinds";

const getTextFromTextBox = (typed: string) =>
  typed
    .replace(/\r\n|[\r\n]/g, " ")
    .replace(/\s{2,}/g, " ")
    .trim();

/** "~" separates the fields of a label, and URI encoding leaves it alone. */
export const encoded = (typed: string) =>
  encodeURIComponent(getTextFromTextBox(typed)).replaceAll("~", "%7E");

type Language = Pick<Label, "languageId" | "languageName">;

/** The stored labels, then an empty one for each language that has none. */
export const labelRows = (stored: Label[], languages: Language[]): Label[] => [
  ...stored,
  ...languages
    .filter(({ languageId }) => !stored.some((label) => label.languageId === languageId))
    .map(({ languageId, languageName }) => ({ id: 0, languageId, languageName, name: "" })),
];

const joined = (rows: Label[], textOf: (row: Label) => string) =>
  rows.map((row) => `${row.id}~${row.languageId}~${textOf(row)}`).join("|");

/** Each language with its own text. */
export const ownLabels = (rows: Label[]) => joined(rows, (row) => encoded(row.name));

type Texts = Record<number, string | undefined>;

/** What a language without a text gets. An emptied English one keeps what it had. */
export const englishText = (rows: Label[], texts: Texts, name: string) =>
  texts[1]?.trim() || rows.find(({ languageId }) => languageId === 1)?.name || name;

/** Emptied languages get the English text. Those of an edited entry that had none before stay without one. */
export function typedLabels(rows: Label[], texts: Texts, name: string, isNew: boolean) {
  const english = englishText(rows, texts, name);
  const textOf = ({ languageId, name: before }: Label) =>
    texts[languageId]?.trim() || (isNew || before ? english : "");
  return rows.map((row) => ({ ...row, name: textOf(row) }));
}

/** The languages that keep another name where the English one is new, or the one that the person reads. */
export function keptLanguages(before: Label[], after: Label[], ownLanguage: number): string[] {
  const nameBefore = (row: Label) => before.find(({ languageId }) => languageId === row.languageId)?.name;
  const isRenamed = (row: Label) => Boolean(nameBefore(row)) && nameBefore(row) !== row.name;
  const renamed = after.filter((row) => [1, ownLanguage].includes(row.languageId) && isRenamed(row));
  const newNames = renamed.map(({ name }) => name);
  const keeps = (row: Label) => row.name && !isRenamed(row) && !newNames.includes(row.name);
  return renamed.length > 0 ? after.filter(keeps).map(({ languageName }) => languageName) : [];
}

/** A new name goes into every language. */
export function renamedLabels(rows: Label[], name: string) {
  const typed = name.trim();
  return joined(rows, () => (/[%~|]/.test(typed) ? encoded(typed) : typed));
}

interface OrderBox {
  id: number;
  /** Digits, or empty. */
  typed: string;
}

export const hasDuplicate = (box: OrderBox, boxes: OrderBox[]) =>
  box.typed !== "" &&
  boxes.some(({ id, typed }) => id !== box.id && typed !== "" && Number(typed) === Number(box.typed));

/** Empty boxes are numbered on from the highest number, in which each of them counts as 1. */
export function orderString(boxes: OrderBox[], userId: number) {
  let last = Math.max(...boxes.map(({ typed }) => Number(typed || 1)));
  return boxes.map(({ id, typed }) => `${id}~${typed || ++last}~${userId}`).join("|");
}
