/*
 * Holds the values of a person's form, fills them from a loaded record and finds their faults. The
 * rules yield a message or something falsy for a field, and the exported check keeps just the
 * messages. Both forms share these rules; handing over the loaded values relaxes some of them, so
 * that gaps and odd numbers that came with the record do not block an edit.
 */
import { isPersonName, isPhoneNumber } from "../../../contract/contact-rules";
import type { PersonRecord } from "../../../contract/people";
import { text } from "../../common/texts/labels";
import { IsValidEmail } from "../../common/typed/validators";
import { managerType, typeOf } from "./captions";

export const blankPerson = {
  firstName: "",
  lastName: "",
  gender: "M",
  cellPhone: "",
  email: "",
  address1: "",
  grade: "0",
  classId: "0",
  loginTypeId: "",
  active: "Y" as "Y" | "N",
  reportTo: [] as string[],
  isAdmin: false,
};
export type PersonValues = typeof blankPerson;

/**
 * Puts a record into the form's notation, on which the comparisons with loaded values rest: a
 * missing class becomes "0" and the phone number is trimmed. Grade and login type both come from
 * typeOf, so they start out equal. An empty reportToId splits into [""], which the filter turns
 * into an empty list.
 */
export const valuesOf = (record: PersonRecord): PersonValues => ({
  ...blankPerson,
  ...record,
  gender: record.gender.toUpperCase(),
  grade: typeOf(record),
  loginTypeId: typeOf(record),
  classId: record.classId || "0",
  cellPhone: record.cellPhone.trim(),
  reportTo: record.reportToId.split(",").filter(Boolean),
});

type Rules = Partial<Record<keyof PersonValues, string | false>>;

/**
 * A rule that is kept gives false, an empty string or undefined, never a message.
 */
function rulesOf(values: PersonValues, loaded?: PersonValues): Rules {
  // Names, email and phone are judged without outer blanks, so a name of blanks alone counts as
  // missing.
  const typed = (field: "firstName" | "lastName" | "email" | "cellPhone") => values[field].trim();
  /** Whoever joins by a code or founds the organisation is not asked for everything. */
  const mayStayEmpty = (field: "gender" | "classId", empty: string) => loaded?.[field] === empty;
  // The order of these keys is the order of the faults. A grade of "0" silences the comparison
  // with the login type, so an untouched form asks for the user type without also complaining of a
  // difference. An empty reportTo is a fault for a new non-manager, and on editing where the
  // loaded person had a superior or was a manager; a non-manager loaded without one may stay so.
  return {
    firstName: !typed("firstName")
      ? text("default_validfirstname", "Please enter first name.")
      : !isPersonName(typed("firstName")) && text("validateTextFirstName", "Please enter valid first name"),
    lastName: !typed("lastName")
      ? text("default_validlastname", "Please enter last name.")
      : !isPersonName(typed("lastName")) && text("validateTextLastName", "Please enter valid last name"),
    gender:
      !mayStayEmpty("gender", "") && !values.gender && text("people_genderMissing", "Please select gender "),
    // An imported number of another form must not keep its owner from being edited.
    cellPhone:
      typed("cellPhone") &&
      typed("cellPhone") !== loaded?.cellPhone &&
      !isPhoneNumber(typed("cellPhone")) &&
      text("signUp_mobileInvalid", "Please enter valid mobile number."),
    grade: values.grade === "0" && text("userGradeSelection", "Please select user Type."),
    classId:
      !mayStayEmpty("classId", "0") &&
      values.classId === "0" &&
      text("userDepartmentSelection", "Please select Department."),
    loginTypeId:
      values.grade !== "0" &&
      values.loginTypeId !== values.grade &&
      text("people_typesDiffer", "User Type and Login Type should be same"),
    reportTo:
      values.reportTo.length === 0 &&
      (loaded?.reportTo.length !== 0 || loaded.loginTypeId === managerType) &&
      values.loginTypeId !== managerType &&
      text("select_report_to", "Please select Report To"),
    email: !typed("email")
      ? text("empCodeorEmail", "Please enter employee code or email address.")
      : !IsValidEmail(typed("email")) && text("emailValidate", "Please enter valid email address."),
  };
}

/** All faults by their fields. `loaded` marks the edit form. */
export function faultsOf(values: PersonValues, loaded?: PersonValues): Record<string, string> {
  // Drops the falsy entries, so an empty object means that the values may be saved.
  return Object.fromEntries(
    Object.entries(rulesOf(values, loaded)).filter(([, message]) => message),
  ) as Record<string, string>;
}
