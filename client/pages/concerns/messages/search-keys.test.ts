/*
 * Checks the three functions that turn the content of the search box into the next step: what the
 * box holds, what is searched for, and whether to say that a sign was refused. They are pure, so
 * each case is a table row with its input and the step expected.
 */
import { describe, expect, test } from "vitest";
import { afterKey, afterTyping, withoutLastCharacter } from "./search-keys";

describe("a key released on a desk", () => {
  // A step without `words` leaves the list as it is, as for an arrow. "lift;" loses its last
  // character because the key is refused, while the quote's code is allowed and the text is then
  // cut before the quote.
  test.each([
    ["a letter", "lift ", { code: 84, key: "t" }, { text: "lift ", words: "lift" }],
    ["a letter of another keyboard", "grö", { code: 192, key: "ö" }, { text: "grö", words: "grö" }],
    ["a hyphen", "break-", { code: 189, key: "-" }, { text: "break-", words: "break-" }],
    ["an apostrophe of another keyboard", "don'", { code: 192, key: "'" }, { text: "don'", words: "don'" }],
    [
      "a Japanese bracket in the making",
      "「",
      { code: 219, key: "[", isComposing: true },
      { text: "「", words: "「" },
    ],
    ["shift alone", "lift", { code: 16, key: "Shift" }, { text: "lift", words: "lift" }],
    ["Escape", "lift", { code: 27, key: "Escape" }, { text: "lift", words: "lift" }],
    ["the last deletion", "", { code: 8, key: "Backspace" }, { text: "", words: "" }],
    ["an arrow", "lift", { code: 37, key: "ArrowLeft" }, { text: "lift" }],
    ["Enter in an empty box", " ", { code: 13, key: "Enter" }, { text: " " }],
    ["a refused sign", "lift;", { code: 186, key: ";" }, { text: "lift", words: "lift", isRefused: true }],
    ["a refused sign alone", "", { code: 186, key: ";" }, { text: "", words: "-1", isRefused: true }],
    ["a quote", 'no "l', { code: 222, key: '"' }, { text: "no ", words: "no ", isRefused: true }],
    ["something pasted", "ab\\cd", { code: 86, key: "v" }, { text: "ab", words: "ab", isRefused: false }],
  ])("%s", (_what, box, key, step) => expect(afterKey(box, key)).toEqual(step));
});

// Here a quote is kept and spaces are not trimmed. In the last row the backslash is looked for
// first, so "a" is left.
test.each([
  ['a "b" ', { text: 'a "b" ', words: 'a "b" ' }],
  ["1/2", { text: "1", words: "1", isRefused: true }],
  ["a\\b/c", { text: "a", words: "a", isRefused: true }],
])("on a phone %j", (box, step) => expect(afterTyping(box)).toEqual(step));

// A backslash cuts off all that follows it, not one character. An empty box asks for "-1".
test.each([
  ["abc", "ab", "ab"],
  ["a", "", ""],
  ["", "", "-1"],
  ["ab\\cde", "ab", "ab"],
])("the last character leaves %j", (box, text, words) =>
  expect(withoutLastCharacter(box)).toEqual({ text, words }),
);
