/*
 * Checks how client-label builds the strings that are sent for names and order numbers, and how it
 * fills, renames and keeps the texts of each language. Most cases are tables whose first column
 * names the case. The stored labels and languages at the top are shared, and small helpers turn
 * short lists of texts into rows or boxes.
 */
import { expect, test } from "vitest";
import {
  hasDuplicate,
  keptLanguages,
  labelRows,
  orderString,
  ownLabels,
  renamedLabels,
  typedLabels,
} from "./client-label";

const languages = [1, 11, 24].map((languageId) => ({ languageId, languageName: "" }));
/**
 * Language 11 comes before 1, and 24 is missing, so the cases also show that the stored order is
 * kept and that the missing language is added last with id 0.
 */
const stored = [
  { id: 102, languageId: 11, languageName: "", name: "Grote zaal" },
  { id: 101, languageId: 1, languageName: "", name: "Main hall" },
];
const rows = labelRows(stored, languages);

// The last case passes `stored` instead of `rows`, hence no part for language 24. Its "%" becomes
// "%25", so that decoding gives back "5%20" as typed.
test.each([
  [
    "an add",
    ownLabels(typedLabels(labelRows([], languages), { 24: "a~b|c" }, " Main \n hall ", true)),
    "0~1~Main%20hall|0~11~Main%20hall|0~24~a%7Eb%7Cc",
  ],
  ["a rename", renamedLabels(rows, " Big hall "), "102~11~Big hall|101~1~Big hall|0~24~Big hall"],
  ["a rename that looks encoded", renamedLabels(stored, "5%20"), "102~11~5%2520|101~1~5%2520"],
])("the label string of %s", (_, sent, expected) => expect(sent).toBe(expected));

test.each([
  ["a blank language gets the English text", { 1: "Big hall", 11: " " }, ["Big hall", "Big hall", ""]],
  ["an emptied English one keeps what it had", { 1: "", 11: "" }, ["Main hall", "Main hall", ""]],
  ["the others stay", { 1: " ", 11: "Zaal", 24: "Sala" }, ["Zaal", "Main hall", "Sala"]],
])("of an edited entry, %s", (_, texts, expected) =>
  expect(typedLabels(rows, texts, "First name", false).map(({ name }) => name)).toEqual(expected),
);

/**
 * languageName holds the position, so a result of ["1", "2"] means languages 7 and 11.
 */
const names = (texts: string[]) =>
  texts.map((name, i) => ({ id: 0, languageId: [1, 7, 11, 24][i] ?? 0, languageName: `${i}`, name }));

// In the last case language 24 had no name before, so nothing counts as renamed and the list is
// empty.
test.each([
  ["a new English name leaves the others", 1, ["Playground", "Werkstatt", "Werkplaats", ""], ["1", "2"]],
  ["one that another language has already", 1, ["Werkstatt", "Werkstatt", "Werkplaats", ""], ["2"]],
  ["a corrected translation", 1, ["Workshop", "Werkhalle", "Werkplaats", "Taller"], []],
  ["a new name in the reader's own language", 7, ["Workshop", "Spielplatz", "Werkplaats", ""], ["0", "2"]],
  ["a first name in it", 24, ["Workshop", "Werkstatt", "Werkplaats", "Taller"], []],
])("the languages that keep their name: %s", (_, own, texts, kept) =>
  expect(keptLanguages(names(["Workshop", "Werkstatt", "Werkplaats", ""]), names(texts), own)).toEqual(kept),
);

const boxes = (typed: string[]) => typed.map((text, i) => ({ id: 11 + i, typed: text }));

// In the first case the highest number is 5, so the empty boxes get 6 and 7. Three empty boxes
// count as 1 each and start at 2. Typed digits are sent unchanged, as "007" shows.
test.each([
  [["3", "", "5", ""], "11~3~7|12~6~7|13~5~7|14~7~7"],
  [["", "", ""], "11~2~7|12~3~7|13~4~7"],
  [["0", "007"], "11~0~7|12~007~7"],
  [[], ""],
])("the boxes %j are sent as %s", (typed, expected) => expect(orderString(boxes(typed), 7)).toBe(expected));

test("equal numbers are duplicates however they are written, and empty boxes never are", () => {
  // Number("") is 0, so without the check for empty text the empty boxes would equal the "0".
  const all = boxes(["7", "07", "", "", "0"]);
  expect(all.map((box) => hasDuplicate(box, all))).toEqual([true, true, false, false, false]);
});
