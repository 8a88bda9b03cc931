/*
 * Keeps the rules of the self-registration form apart from its drawing and its requests: the blank
 * values, the required fields, the check, and the record to send. The blank values serve twice,
 * since a required field counts as missing while it still equals its blank. The check stops at the
 * first fault, so the order of its steps and lists decides which message is seen.
 */
import { isPersonName, isPhoneNumber, plainAddress } from "../../../../contract/contact-rules";
import { type LabelKey, text } from "../../../common/texts/labels";
import { IsValidEmail } from "../../../common/typed/validators";

/** The lists that belong to a company; "0" is their entry "Select". */
export const noChoices = { grade: "0", classId: "0", loginTypeId: "0", reportTo: [] as string[] };

/**
 * A new field needs its blank value here, because `Applicant` is derived from this object.
 */
export const blankApplicant = {
  ...noChoices,
  continent: "0",
  projectId: "0",
  firstName: "",
  middleName: "",
  lastName: "",
  gender: "0",
  address1: "",
  cellPhone: "",
  email: "",
  employeeCode: "",
};
export type Applicant = typeof blankApplicant;

type Rule = [field: keyof Applicant, key: LabelKey, english: string];

/**
 * Listed in the order in which missing fields are reported. `isRequired` reads the same list, so
 * the mark on the page and the check agree.
 */
const required: Rule[] = [
  ["continent", "errorRegionName", "Please select a Region"],
  ["projectId", "errorSchoolName", "Please Select Company Name."],
  ["firstName", "default_validfirstname", "Please enter first name."],
  ["lastName", "default_validlastname", "Please enter last name."],
  ["gender", "errorGender", "Please Select Gender."],
  ["grade", "userGradeSelection", "Please select user Type."],
  ["classId", "userDepartmentSelection", "Please select Department."],
  ["loginTypeId", "errorLoginType", "Please select login type."],
  ["reportTo", "select_report_to", "Please select Report To"],
  ["cellPhone", "errorCellPhone", "Please Enter Cell Phone Number."],
  ["email", "default_validemailid", "Please enter email id."],
];

export const isRequired = (name: keyof Applicant) => required.some(([field]) => field === name);

const names: Rule[] = [
  ["firstName", "validateTextFirstName", "Please enter valid first name"],
  ["middleName", "validateTextMiddleName", "Please enter valid middle name"],
  ["lastName", "validateTextLastName", "Please enter valid last name"],
];

/** What is wrong with an employee code; the empty one is fine. */
export function validateEmployeeCode(code: string): string | undefined {
  // `\w` covers ASCII letters only, so "é" is refused. White space inside a code passes.
  if (/[^\w\s-]/.test(code))
    return text(
      "employeeCodeValidationAlphanumeric",
      'Employee code may only contain letters, digits and the special characters "_" and "-".',
    );
  // "_abc" passes the pattern above and fails here. The empty code has no first character, so it
  // passes both.
  if (/^[^a-z\d]/i.test(code))
    return text("employeeCodeStartsWith", "Employee code must start with a letter or a digit.");
}

interface Fault {
  field: keyof Applicant;
  message: string;
  /**
   * Set where the refused text is to be removed from its field; after other faults it stays for
   * correction.
   */
  empties?: boolean;
}

/** The first fault of the form. */
export function validateCreateUserAccount(typed: Applicant): Fault | undefined {
  // `String` lets the list in `reportTo` be compared by content, as two arrays are never equal by
  // themselves: [] becomes "" and is missing, ["7"] becomes "7" and is not.
  const missing = required.find(([field]) => String(typed[field]) === String(blankApplicant[field]));
  if (missing) return { field: missing[0], message: text(missing[1], missing[2]) };
  if (!IsValidEmail(typed.email))
    return { field: "email", message: text("emailValidate", "Please enter valid email address.") };
  if (!isPhoneNumber(typed.cellPhone.trim()))
    return {
      field: "cellPhone",
      message: text("signUp_mobileInvalid", "Please enter valid mobile number."),
    };
  // Empty names are skipped. The required ones were caught above, so this matters for `middleName`
  // alone.
  const wrong = names.find(([field]) => typed[field] && !isPersonName(String(typed[field])));
  if (wrong) return { field: wrong[0], message: text(wrong[1], wrong[2]), empties: true };
  const message = validateEmployeeCode(typed.employeeCode);
  return message ? { field: "employeeCode", message } : undefined;
}

/**
 * Expects values that have passed `validateCreateUserAccount`: the cast of `gender` relies on "0"
 * having been refused there. Superiors are sent as one text, so ["4", "9"] becomes "4,9".
 */
export function personRecord(typed: Applicant, languageId: string) {
  // Trimmed first because `userName` is built from both: " Ann" and "Lee " give "Ann Lee".
  const [firstName, lastName] = [typed.firstName.trim(), typed.lastName.trim()];
  return {
    poiId: "0",
    firstName,
    middleName: typed.middleName.trim(),
    lastName,
    userName: `${firstName} ${lastName}`.trim(),
    gender: typed.gender as "M" | "F",
    address1: typed.address1.trim(),
    cellPhone: typed.cellPhone.trim(),
    email: plainAddress(typed.email),
    languageId,
    classId: typed.classId,
    loginTypeId: typed.loginTypeId,
    reportToStr: typed.reportTo.join(","),
    grade: typed.grade,
    employeeCode: typed.employeeCode.trim(),
  };
}
