import type { ListedPerson, PersonRecord } from "../../../contract/people";
import { type LabelKey, text } from "../../common/texts/labels";

export type Named = Pick<ListedPerson, "firstName" | "lastName"> & Partial<Pick<ListedPerson, "mark">>;

const captions = {
  firstName: ["default_firstname", "First Name"],
  lastName: ["default_lastname", "Last Name"],
  gender: ["default_gender", "Gender"],
  cellPhone: ["default_cellphone", "Cell Phone"],
  email: ["default_email", "Email"],
  address1: ["default_address1", "Address"],
  grade: ["default_grade", "User Type"],
  classId: ["default_class", "Department"],
  loginTypeId: ["default_logintype", "Login Type"],
  active: ["default_status", "Status"],
  reportTo: ["default_reportto1", "Report To"],
  M: ["default_boy", "Male"],
  F: ["default_girl", "Female"],
  Y: ["default_active", "Active"],
  N: ["default_inactive", "Inactive"],
  select: ["default_selectcombo", "Select"],
  project: ["people_project", "Project"],
  createdOn: ["people_createdOn", "Created On"],
  isAdmin: ["people_isAdmin", "Is Admin"],
  userInformation: ["people_userInformation", "User Information"],
  organizational: ["people_organizational", "Organizational Information"],
} satisfies Record<string, [LabelKey, string]>;

/** What the user list and its dialogs call a field or a value. */
export const caption = (name: keyof typeof captions) => text(captions[name][0], captions[name][1]);

/** With the login name behind it, where the list has two people of one name. */
export const nameOf = ({ firstName, lastName, mark = "" }: Named) =>
  `${firstName} ${lastName} ${mark}`.trim();

/** The user type whose people report to nobody, and may be administrators. Its name differs from language to language. */
export const managerType = "3";

/** The user type of whoever answers no reports: employees, and stakeholders in a record. */
export const reporterType = "1";

/** The forms' user type of a stakeholder who is no lead. It can be left, and not be chosen. */
const stakeholderType = "-1";

export const typeOf = ({ grade, isStakeholder }: ListedPerson | PersonRecord) =>
  isStakeholder && grade === reporterType ? stakeholderType : grade;

/** A stakeholder is stored under an employee's type. */
export function typeName({ grade, gradeName, isStakeholder }: ListedPerson | PersonRecord) {
  if (!isStakeholder) return gradeName;
  const stakeholder = text("people_stakeholder", "Stakeholder");
  return grade === reporterType ? stakeholder : `${gradeName} (${stakeholder})`;
}

export const genderOptions = () => (["M", "F"] as const).map((value) => ({ value, label: caption(value) }));
export const statusOptions = () => (["Y", "N"] as const).map((value) => ({ value, label: caption(value) }));
