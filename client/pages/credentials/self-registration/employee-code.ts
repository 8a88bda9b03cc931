import { text } from "../../../common/labels";

/** What is wrong with an employee code; the empty one is fine. */
export function validateEmployeeCode(code: string): string | undefined {
  if (/[^\w\s-]/.test(code))
    return text(
      "employeeCodeValidationAlphanumeric",
      'Employee code may only contain letters, digits and the special characters "_" and "-".',
    );
  if (/^[^a-z\d]/i.test(code))
    return text("employeeCodeStartsWith", "Employee code must start with a letter or a digit.");
}
