import { isPersonName, isPhoneNumber } from "../../../contract/contact-rules";
import { IsValidEmail } from "../../common/validators";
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

export type Rule = [field: FieldName, fails: (typed: string, values: Values) => boolean, message: TextName];
export type Messages = Partial<Record<FieldName, TextName>>;

const isEmpty = (typed: string) => typed === "";
const isShorterThan = (length: number) => (typed: string) => typed.length < length;
const isNoName = (typed: string) => typed !== "" && !isPersonName(typed);
const isNoAddress = (typed: string) => !IsValidEmail(typed);
const isNoPhoneNumber = (typed: string) => !isPhoneNumber(typed);
const ifFilled = (fails: (typed: string) => boolean) => (typed: string) => typed !== "" && fails(typed);
const isWeak = (typed: string) =>
  ![/^[A-Za-z\d@$!%*#?&]{8,32}$/, /[A-Za-z]/, /\d/, /[@$!%*#?&]/].every((part) => part.test(typed));

const names: Rule[] = [
  ["firstName", isNoName, "firstNameInvalid"],
  ["middleName", isNoName, "middleNameInvalid"],
  ["lastName", isNoName, "lastNameInvalid"],
];

export interface FormRules {
  /** Where several rules of a field fail, the last one's message stays. */
  onSubmit: Rule[];
  whileTyping: Rule[];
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
    ["password", isShorterThan(7), "passwordMissing"],
    ["password", isShorterThan(6), "atLeast6"],
    ["password", isWeak, "passwordWeak"],
    ["confirmation", (typed, { password }) => typed !== password, "passwordsDiffer"],
  ],
  whileTyping: [...names, ["password", isShorterThan(8), "atLeast8"]],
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
    ["confirmation", (typed, { password }) => typed !== password || typed === "", "passwordsDiffer"],
  ],
  whileTyping: [
    ["mobile", isNoPhoneNumber, "mobileInvalid"],
    ["password", isShorterThan(6), "atLeast6"],
  ],
};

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
    messages[field] = isBroken ? message : messages[field];
    if (isBroken) failed.push(rule);
    if (isBroken && stopsAtFirst) break;
  }
  return { failed, messages };
}
