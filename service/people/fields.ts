import { parseDay, todayIn } from "../core/days";
import { oneLine } from "../core/text";

/** The first zone to reach each day. */
const latestDay = () => todayIn("Pacific/Kiritimati");

interface Checked {
  firstName: string;
  lastName: string;
  dob?: string;
  employeeCode?: string;
}

/** What is wrong with a person's own data, in a form or in an imported row. Names may be in any script. */
export function faultOf({ firstName, lastName, dob, employeeCode }: Checked): string | undefined {
  const isName = (name: string) =>
    /\p{L}/u.test(oneLine(name)) && !/\p{Cc}/u.test(name) && name.length <= 100;
  if (!isName(firstName)) return "Please enter a valid first name.";
  if (!isName(lastName)) return "Please enter a valid last name.";
  if (dob && (parseDay(dob) ?? "9") > latestDay())
    return "The date of birth must be a past day, written MM/DD/YYYY.";
  if (employeeCode && !/^[a-z\d][\w\s-]*$/i.test(employeeCode))
    return "An employee code holds letters, digits, _ and -, and starts with a letter or a digit.";
}

/** Without the fields that were left empty. */
export const filledIn = <T extends Record<string, unknown>>(fields: T) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value)) as {
    [Key in keyof T]?: NonNullable<T[Key]>;
  };
