/*
 * Pins the form in which typed phone numbers and mailboxes are stored, and the numbers that give
 * undefined.
 */
import { expect, test } from "vitest";
import { phoneNumber, validMailbox } from "./contact";

// A leading + or 00 sends a number through the parser, which drops spacing and the bracketed 0.
// Without either it keeps its grouping, as 020 7946-0958 does. +44 20 79 has too few digits.
test.each([
  ["+44 (0)20 7946 0958", "+442079460958"],
  ["+4402079460958", "+442079460958"],
  ["0045 12 34 56 78", "+4512345678"],
  ["(+45) 12 34 56 78", "+4512345678"],
  ["+39 06 1234567", "+39061234567"],
  ["+7 8 912 345 67 89", "+79123456789"],
  ["\u202a+47\u00a022\u201333\u201144\u202f55\u202c", "+4722334455"],
  ["020 7946-0958", "020 7946-0958"],
  ["０９０ー１２３４ー５６７８", "090-1234-5678"],
  ["＋８１　９０　１２３４　５６７８", "+819012345678"],
  ["+44 20 79", undefined],
  ["+999 1234567", undefined],
  ["n/a", undefined],
])("%j is stored as %j", (typed, stored) => {
  expect(phoneNumber(typed)).toBe(stored);
});

test("an address is stored in plain letters", () => {
  expect(validMailbox("Ｋｉｍ＠lind．ｏｒｇ")).toBe("Kim@lind.org");
});

test.each(["\u200b", "\u202a", "\u2060", "\ufeff", " \u200e "])(
  "an address is stored without %j around it",
  (sign) => {
    expect(validMailbox(`${sign}Kim@lind.org${sign}`)).toBe("Kim@lind.org");
  },
);
