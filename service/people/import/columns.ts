/*
 * Describes the columns of the workbook by which members are imported: the key of a cell, its
 * heading, whether it is required, and a hint. readImport hands the list to readSpreadsheet, and
 * the row type of the import is built from the same keys, so a new column starts here. The hints
 * are mere text: a rule told in one has to be kept by the code that plans and stores the rows.
 */
import type { SheetColumn } from "../../files/spreadsheets";

export const memberSheet = [
  { key: "empId", heading: "Emp ID", hint: "Letters, digits, _ and -. No two people have the same." },
  { key: "firstName", heading: "First Name", required: true },
  { key: "middleName", heading: "Middle Name" },
  { key: "lastName", heading: "Last Name", required: true },
  { key: "gender", heading: "Gender", hint: "M or F" },
  {
    key: "gradeName",
    heading: "User Type",
    required: true,
    hint: "Employee, Team Lead or Manager. Team leads and managers read and answer all reports of their company.",
  },
  { key: "className", heading: "Department", required: true, hint: "One of your active departments" },
  { key: "cellPhone", heading: "Cell Phone" },
  {
    key: "email",
    heading: "Email",
    required: true,
    hint: "Becomes the login name. A known person is updated; empty cells that are not required then change nothing.",
  },
  { key: "userType", heading: "Login Type", hint: "Empty, or the same as User Type" },
  {
    key: "reportToEmail",
    heading: "Report to emailId",
    keepsErrors: true,
    hint: "Addresses of team leads or managers, known or in this file, with commas between them",
  },
  { key: "dob", heading: "DOB", hint: "A date, or MM/DD/YYYY" },
  { key: "address1", heading: "Address" },
  { key: "address2", heading: "Address 2" },
  { key: "city", heading: "City" },
  { key: "state", heading: "State" },
  { key: "zip", heading: "Zip" },
  {
    key: "notificationEmailId",
    heading: "Notification Type",
    hint: "Kept with the person, such as Email or SMS",
  },
  {
    key: "schoolName",
    heading: "Company Name",
    keepsErrors: true,
    hint: "The name of a project. Whoever is new, or becomes a team lead or manager, needs it, unless there is only one. Others stay where they are without it. A second row with another one opens both. With a new user type or company, only those in the file stay open.",
  },
] as const satisfies readonly SheetColumn[];

/**
 * The "as const" above keeps the keys as literals. Without it this type would widen to string, and
 * a mistyped key would pass the compiler.
 */
export type MemberKey = (typeof memberSheet)[number]["key"];
