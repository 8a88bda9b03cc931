import { isPersonName, isPhoneNumber } from "../../../contract/contact-rules";
import type { PersonRecord } from "../../../contract/people";
import { text } from "../../common/texts/labels";
import { IsNumber, IsValidDate, IsValidEmail } from "../../common/typed/validators";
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
  dob: "",
  age: "",
};
export type PersonValues = typeof blankPerson;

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

function rulesOf(values: PersonValues, loaded?: PersonValues): Rules {
  const typed = (field: "firstName" | "lastName" | "email" | "cellPhone") => values[field].trim();
  /** Whoever joins by a code or founds the organisation is not asked for everything. */
  const mayStayEmpty = (field: "gender" | "classId", empty: string) => loaded?.[field] === empty;
  const [dob, age] = [values.dob.trim(), values.age.trim()];
  return {
    firstName: !typed("firstName")
      ? text("default_validfirstname", "Please enter first name.")
      : !isPersonName(typed("firstName")) && text("validateTextFirstName", "Please enter valid first name"),
    lastName: !typed("lastName")
      ? text("default_validlastname", "Please enter last name.")
      : !isPersonName(typed("lastName")) && text("validateTextLastName", "Please enter valid last name"),
    dob:
      dob && !IsValidDate(dob)
        ? text("default_validdob", "Please Enter Valid Date.")
        : new Date(dob) > new Date() &&
          text("default_validdobrange", "Date of birth should not greater than current date"),
    gender:
      !mayStayEmpty("gender", "") && !values.gender && text("people_genderMissing", "Please select gender "),
    // An imported number of another form must not keep its owner from being edited.
    cellPhone:
      typed("cellPhone") &&
      typed("cellPhone") !== loaded?.cellPhone &&
      !isPhoneNumber(typed("cellPhone")) &&
      text("signUp_mobileInvalid", "Please enter valid mobile number."),
    age: age && !IsNumber(age) && text("default_blankvalidage", "Please enter valid age"),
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
      loaded?.reportTo.length !== 0 &&
      values.loginTypeId !== managerType &&
      text("select_report_to", "Please select Report To"),
    email: !typed("email")
      ? text("empCodeorEmail", "Please enter employee code or email address.")
      : !IsValidEmail(typed("email")) && text("emailValidate", "Please enter valid email address."),
  };
}

/** All faults by their fields. `loaded` marks the edit form. */
export function faultsOf(values: PersonValues, loaded?: PersonValues): Record<string, string> {
  return Object.fromEntries(
    Object.entries(rulesOf(values, loaded)).filter(([, message]) => message),
  ) as Record<string, string>;
}
