/** YYYY-MM-DD of a day written so or as MM/DD/YYYY; nothing for a day that does not exist. */
export function isoDate(written: string): string | undefined {
  const [, month = "", day = "", year] = /^(\d\d?)\/(\d\d?)\/(\d{4})$/.exec(written) ?? [];
  const iso = year ? `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}` : written;
  const date = new Date(`${iso}T00:00:00Z`);
  return /^[12]\d{3}-/.test(iso) && date.toJSON()?.slice(0, 10) === iso ? iso : undefined;
}

/** It is already tomorrow in some places. */
const latestDay = () => new Date(Date.now() + 14 * 3600_000).toISOString().slice(0, 10);

interface Checked {
  firstName: string;
  lastName: string;
  dob?: string;
  employeeCode?: string;
}

/** What is wrong with a person's own data, in a form or in an imported row. Names may be in any script. */
export function faultOf({ firstName, lastName, dob, employeeCode }: Checked): string | undefined {
  const isName = (name: string) => /\p{L}/u.test(name) && !/\p{Cc}/u.test(name) && name.length <= 100;
  if (!isName(firstName)) return "Please enter a valid first name.";
  if (!isName(lastName)) return "Please enter a valid last name.";
  if (dob && (isoDate(dob) ?? "9") > latestDay())
    return "The date of birth must be a past day, written MM/DD/YYYY.";
  if (employeeCode && !/^[a-z\d][\w\s-]*$/i.test(employeeCode))
    return "An employee code holds letters, digits, _ and -, and starts with a letter or a digit.";
}

/** Without the fields that were left empty. */
export const filledIn = <T extends Record<string, unknown>>(fields: T) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value)) as {
    [Key in keyof T]?: NonNullable<T[Key]>;
  };
