/*
 * Pins down the form rules, the reading of sign-up links and the enquiry request with tables of
 * input and expected result. The form rows lay their changes over one filled form and run the
 * submit rules of the named form, so the messages come from the change alone. The link rows feed
 * one query to both readers, because the two pages read the same address differently.
 */
import { expect, test } from "vitest";
import { blankEnquiry, enquiryRequest, firstInvalid } from "./enquiry";
import { readStakeholderLink, readWizardLink } from "./links";
import {
  type Messages,
  simpleRules,
  stakeholderRules,
  type Values,
  validateLoginDetails,
  wizardRules,
} from "./rules";

/**
 * Has to satisfy the rules of all three forms: an entry that broke one would add a message to rows
 * that expect none.
 */
const filled: Values = {
  firstName: "Nora",
  middleName: "M",
  lastName: "Lind",
  company: "Lind",
  mobile: "12345678",
  email: "nora@lind.org",
  password: "abcdef1!",
  confirmation: "abcdef1!",
};
/**
 * Changes both fields together; with the password alone changed, "passwordsDiffer" would appear
 * beside the message under test.
 */
const twice = (password: string) => ({ password, confirmation: password });
const forms = { wizard: wizardRules, stakeholder: stakeholderRules, simple: simpleRules };

// The last column lists the fields with a message. Checked fields without one hold undefined,
// which toEqual treats like a missing key, so {} means that nothing failed. The row with "a1!"
// repeated 43 times has 129 characters, one more than the 128 allowed, and "ab-de1!" has 7, one
// fewer than the 8 required.
test.each<[keyof typeof forms, Partial<Values>, Messages]>([
  ["wizard", { firstName: "Kim", lastName: "O'Brien", email: "kim+work@lind.technology" }, {}],
  [
    "wizard",
    { firstName: "", lastName: "1" },
    { firstName: "firstNameMissing", lastName: "lastNameInvalid" },
  ],
  ["wizard", { email: "kim@lind" }, { email: "emailInvalid" }],
  ["wizard", { company: "", email: "" }, { company: "companyMissing", email: "emailMissing" }],
  ["wizard", { company: "  " }, { company: "companyMissing" }],
  ["wizard", twice("hvK-2Qm_x8-Lp"), {}],
  ["wizard", { password: "abcdef1! ", confirmation: "abcdef1!" }, {}],
  ["wizard", twice("länger als 32 Zeichen, mit ~ und 1".replaceAll(" ", "")), {}],
  ["wizard", twice("ab-de1!"), { password: "passwordRule" }],
  ["wizard", twice("12345678!"), { password: "passwordRule" }],
  ["wizard", twice("abcdefgh!"), { password: "passwordRule" }],
  ["wizard", twice("abcdefg1"), { password: "passwordRule" }],
  ["wizard", twice("abc-def 1"), { password: "passwordRule" }],
  ["wizard", twice("a1!".repeat(43)), { password: "passwordRule" }],
  ["wizard", { confirmation: "other" }, { confirmation: "passwordsDiffer" }],
  ["stakeholder", { ...twice(""), mobile: "" }, { password: "passwordMissing", mobile: "mobileMandatory" }],
  ["stakeholder", { lastName: "Smith-Jones", mobile: "+45 12 34 56 78" }, {}],
  ["simple", { middleName: "", email: "" }, { email: "enterEmail" }],
  ["simple", { email: "" }, { email: "enterEmail" }],
  ["simple", { confirmation: "other" }, {}],
])("the %s form with %j says %j", (form, typed, expected) => {
  // Passing on stopsAtFirst matters for the simple form: its empty email has to end at
  // "enterEmail" before the address rule can replace that message.
  const { onSubmit, stopsAtFirst } = forms[form];
  expect(validateLoginDetails(onSubmit, { ...filled, ...typed }, stopsAtFirst).messages).toEqual(expected);
});

// Columns are the query, the two values of the wizard reader and the code of the stakeholder
// reader. The wizard looks parameters up by name or position, while the stakeholder code is what
// follows the first "=", whatever its name: "?RegType=S&clientcd=A" gives "S". An empty value
// stays empty, and only a query without "=" gets the default. A stray "%" must not throw.
test.each([
  ["", "E", "", "Norvale Stakeholder"],
  ["?RegType=S&clientcd=A", "S", "", "S"],
  ["?RegType=X", "E", "", "X"],
  ["?regtype=S", "E", "S", "S"],
  ["?clientcd=A%20%26%20B+C&other=1", "E", "A & B+C", "A & B+C"],
  ["?any=100%=x", "E", "100%=x", "100%"],
  ["?clientcd=", "E", "", ""],
  ["?clientcd", "E", "", "Norvale Stakeholder"],
  ["?verify=token", "E", "", "token"],
])("the link %j", (query, registerType, vclientCode, stakeholderCode) => {
  expect(readWizardLink(query)).toEqual({ registerType, vclientCode });
  expect(readStakeholderLink(query)).toBe(stakeholderCode);
});

test("an enquiry names its first fault, and sends the location without punctuation", () => {
  const typed = {
    name: " Kim ",
    position: " CEO ",
    email: " kim@ito.org ",
    company: "Ito",
    location: " Köln, (DE)\\ ",
  };
  expect([blankEnquiry, { ...typed, email: "kim" }, typed].map(firstInvalid)).toEqual([
    "name",
    "email",
    undefined,
  ]);
  // Compares just the listed properties of the request. The name is trimmed while the position
  // keeps its blanks, and the location loses comma, brackets and backslash.
  expect(enquiryRequest(typed, 0).voxtrelEnquiry).toMatchObject({
    userName: "Kim",
    userPosition: " CEO ",
    schoolAddres: "Köln DE",
  });
});
