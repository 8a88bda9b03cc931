import { isPersonName } from "../../contract/contact-rules";
import { parseDay, todayIn } from "../core/days";
import { Refusal } from "../core/refusal";
import { oneLine } from "../core/text";
import type { Remark } from "../files/import-remarks";

/** The first zone to reach each day. */
const latestDay = () => todayIn("Pacific/Kiritimati");

type Checked = Partial<Record<"firstName" | "lastName" | "dob" | "employeeCode", string>>;

/** What is wrong with a person's own data, in a form or in an imported row. A field that is not given is not judged. */
export function faultOf({ firstName, lastName, dob, employeeCode }: Checked): Remark | undefined {
  if (firstName !== undefined && !isPersonName(firstName))
    return { message: "Please enter a valid first name.", messageKey: "people_firstName" };
  if (lastName !== undefined && !isPersonName(lastName))
    return { message: "Please enter a valid last name.", messageKey: "people_lastName" };
  // No form shows the other two, and an import leaves them out.
  if (dob && (parseDay(dob) ?? "9") > latestDay())
    return { message: "The date of birth must be a past day, written MM/DD/YYYY." };
  if (employeeCode && !/^[a-z\d][\w\s-]*$/i.test(employeeCode))
    return {
      message: "An employee code holds letters, digits, _ and -, and starts with a letter or a digit.",
    };
}

/** Without the fields that were left empty. */
export const filledIn = <T extends Record<string, unknown>>(fields: T) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value)) as {
    [Key in keyof T]?: NonNullable<T[Key]>;
  };

/** The names of somebody who registers, without invisible characters. */
export function validNames(typed: Record<"firstName" | "lastName", string> & { middleName?: string }) {
  const [firstName, lastName] = [oneLine(typed.firstName), oneLine(typed.lastName)];
  if (!isPersonName(firstName))
    throw new Refusal(400, "Please enter first name.", { messageKey: "default_validfirstname" });
  if (!isPersonName(lastName))
    throw new Refusal(400, "Please enter last name.", { messageKey: "default_validlastname" });
  return { firstName, middleName: oneLine(typed.middleName ?? ""), lastName };
}
