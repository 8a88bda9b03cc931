/*
 * Pins down the rules for contact data with tables of typed text: which names, mailboxes and phone
 * numbers pass, how a number looks under a mask, and what is sent once a country code is added.
 * The invisible direction marks and full-width digits in the tables are deliberate input, so keep
 * them when editing.
 */
import { expect, test } from "vitest";
import {
  isMailbox,
  isPersonName,
  isPhoneNumber,
  maskedNumber,
  withCountryCode,
} from "../../../contract/contact-rules";

test.each([
  [
    isPersonName,
    ["Kim", "O'Brien", "Smith-Jones", "Anna-Lena", "van der Berg", "Rene\u0301e", "王", "प्रिया", "J. R."],
    ["", "  ", "12", "\u3164", "Kim\nBcc", "a".repeat(101)],
  ],
  [
    isMailbox,
    [
      "a.b+c@x-y.example.org",
      "kim@lind.technology",
      "jörg@müller.de",
      "राम@राजस्थान.भारत",
      " \u202akim@lind.org\u202c",
    ],
    [
      "a@example",
      "a b@example.org",
      "a@b.org,c@d.org",
      "a@b@c.org",
      "kim@lİnd.org",
      `${"a.".repeat(50_000)}!`,
    ],
  ],
  [
    isPhoneNumber,
    [
      "+491701234567",
      "+47 22 33 44 55",
      "\u202a+47\u00a022–33 44 55\u202c",
      "(202) 555-0143",
      "07700900110",
      "12345678",
      "０９０ー１２３４－５６７８",
    ],
    ["", "123", "n/a", "0331234567 ext. 12", "+49+170 1234567", "1".repeat(16)],
  ],
])("rule %# accepts and refuses", (rule, valid, invalid) => {
  // One comparison proves both halves: a refused valid entry would be absent from the result, an
  // accepted invalid one would be extra.
  expect([...valid, ...invalid].filter((typed) => rule(typed))).toEqual(valid);
});

// The mask has ten places. "(491) 701-23456" holds eleven digits, so the mask goes and 49170123456
// remains.
test.each([
  ["2025550143", "(202) 555-0143"],
  ["(202) ", "(202"],
  ["+491701234567", "+491701234567"],
  ["(491) 701-23456", "49170123456"],
  ["+1 (202) 555-0143 x", "+1 (202) 555-0143 "],
  ["\u202a+49 170 1234567\u202c", "+49 170 1234567"],
  ["Tel.: (+49) 170 1234567", "(+49) 170 1234567"],
  ["(+20123456", "(+20123456"],
  ["＋４９ 170 1234567", "+49 170 1234567"],
])("a mask for ten digits shows %j as %j", (typed, shown) => {
  expect(maskedNumber(typed, "(999) 999-9999")).toBe(shown);
});

// A leading "00" counts as "+", but a single 0 stays: 0170 becomes +490170.
test.each([
  ["0170 1234567", "+4901701234567"],
  ["+45 12 34 56 78", "+4512345678"],
  ["0045 12345678", "+4512345678"],
  ["(0045) 12345678", "+4512345678"],
  ["\u202a(+45) 12345678", "+4512345678"],
  ["（＋４５）１２３４５６７８", "+4512345678"],
  ["１７０　１２３４５６７", "+491701234567"],
])("with a German code, %j is sent as %j", (typed, sent) => {
  expect(withCountryCode("49", typed)).toBe(sent);
});
