/*
 * Holds the checks of the three sign-up forms as lists of rules, and runs such a list over the
 * typed values. A rule names a field, a test that is true when the field is wrong, and the name of
 * a message, which say turns into text later. Order within a list carries meaning: it decides
 * which message of a field stays and where a form that stops at its first fault ends.
 */
import { isPersonName, isPhoneNumber } from "../../../contract/contact-rules";
import { isSignUpPassword } from "../../../contract/password-rule";
import { IsValidEmail } from "../../common/typed/validators";
import type { TextName } from "./texts";

export const blank = {
  firstName: "",
  middleName: "",
  lastName: "",
  company: "",
  mobile: "",
  email: "",
  password: "",
  confirmation: "",
};
export type Values = typeof blank;
export type FieldName = keyof Values;

/**
 * The test also receives the whole form, which the confirmation needs to compare itself with the
 * password.
 */
export type Rule = [field: FieldName, fails: (typed: string, values: Values) => boolean, message: TextName];
export type Messages = Partial<Record<FieldName, TextName>>;

/**
 * Blanks alone count as empty, so a company of two spaces is reported as missing.
 */
const isEmpty = (typed: string) => typed.trim() === "";
const isNoName = (typed: string) => typed !== "" && !isPersonName(typed);
const isNoAddress = (typed: string) => !IsValidEmail(typed);
const isNoPhoneNumber = (typed: string) => !isPhoneNumber(typed);
/**
 * Keeps a format rule quiet on an empty field. Otherwise an empty email would break both its
 * rules, and "emailInvalid" would replace "emailMissing".
 */
const ifFilled = (fails: (typed: string) => boolean) => (typed: string) => typed !== "" && fails(typed);

const password: Rule = ["password", ifFilled((typed) => !isSignUpPassword(typed)), "passwordRule"];
/**
 * Both sides are trimmed: "abcdef1! " and "abcdef1!" agree.
 */
const confirmation: Rule = [
  "confirmation",
  (typed, values) => typed.trim() !== values.password.trim(),
  "passwordsDiffer",
];

const names: Rule[] = [
  ["firstName", isNoName, "firstNameInvalid"],
  ["middleName", isNoName, "middleNameInvalid"],
  ["lastName", isNoName, "lastNameInvalid"],
];

export interface FormRules {
  /** Where several rules of a field fail, the last one's message stays. */
  onSubmit: Rule[];
  whileTyping: Rule[];
  /**
   * Ends the check at the first broken rule, so at most one message is set.
   */
  stopsAtFirst?: boolean;
}

export const wizardRules: FormRules = {
  onSubmit: [
    ["firstName", isEmpty, "firstNameMissing"],
    ["lastName", isEmpty, "lastNameMissing"],
    ...names,
    ["company", isEmpty, "companyMissing"],
    ["email", isEmpty, "emailMissing"],
    ["email", ifFilled(isNoAddress), "emailInvalid"],
    ["password", isEmpty, "passwordMissing"],
    password,
    confirmation,
  ],
  whileTyping: [...names, password],
};

export const stakeholderRules: FormRules = {
  onSubmit: [
    ["firstName", isEmpty, "firstNameMandatory"],
    ["lastName", isEmpty, "lastNameMandatory"],
    ...names,
    ["mobile", isEmpty, "mobileMandatory"],
    ["mobile", ifFilled(isNoPhoneNumber), "mobileInvalid"],
    ["email", isEmpty, "emailMandatory"],
    ["email", ifFilled(isNoAddress), "emailInvalid"],
    ["password", isEmpty, "passwordMissing"],
    password,
    confirmation,
  ],
  whileTyping: [["mobile", isNoPhoneNumber, "mobileInvalid"], password],
};

/**
 * The address rule needs no ifFilled here, because an empty email already ends the run one rule
 * earlier. The password fields have no rules, so differing entries pass.
 */
export const simpleRules: FormRules = {
  onSubmit: [
    ["firstName", isEmpty, "enterFirstName"],
    ["lastName", isEmpty, "enterLastName"],
    ...names,
    ["mobile", isEmpty, "enterNumber"],
    ["email", isEmpty, "enterEmail"],
    ["email", isNoAddress, "enterValidEmail"],
  ],
  whileTyping: [],
  stopsAtFirst: true,
};

/** The rules that fail, and the message of each field that was checked; undefined clears a line. */
export function validateLoginDetails(rules: Rule[], values: Values, stopsAtFirst = false) {
  const failed: Rule[] = [];
  const messages: Messages = {};
  for (const rule of rules) {
    const [field, fails, message] = rule;
    const isBroken = fails(values[field], values);
    // A passing rule keeps the message of an earlier one: an empty email fails "emailMissing",
    // passes the next rule and stays missing. If none failed, the key is still set, to undefined,
    // which marks the field as checked.
    messages[field] = isBroken ? message : messages[field];
    if (isBroken) failed.push(rule);
    // Fields of later rules get no key in messages, unlike fields that were checked and passed.
    if (isBroken && stopsAtFirst) break;
  }
  return { failed, messages };
}
