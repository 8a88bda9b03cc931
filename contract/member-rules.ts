import { plainAddress } from "./contact-rules";
import { hasWordOf } from "./same-person";

/** Where the workbooks of the page `clientfiledownload` are served, below the server's address. */
export const clientFilesPath = "resources/client-files/";

/** Of a person's record: no form shows them, and an empty one leaves what is stored. */
export const unshownFields = [
  "dob",
  "age",
  "address2",
  "city",
  "state",
  "zip",
  "homePhone",
  "workPhone",
  "language",
  "alternateLanguageName",
  "employeeCode",
] as const;

export const unknownCompany =
  "Company Name {company} is not present in Database, Please go to manage client project menu and Create Project.";

interface Entry {
  firstName: string;
  lastName: string;
  email: string;
}

export function hasOtherAddress(before: Entry, after: Entry) {
  const [earlier, later] = [before, after].map(({ email }) => plainAddress(email).toLowerCase());
  return earlier !== "" && earlier !== later;
}

/**
 * Whether a changed entry may be somebody else's from now on. Only whoever changes it can know, and is asked. It is the same for
 * an entry that nobody has used: the question would tell when somebody comes in for the first time, and so who has reported.
 */
export function mayBeOther(before: Entry, after: Entry) {
  const nameOf = ({ firstName, lastName }: Entry) => `${firstName} ${lastName}`;
  return hasOtherAddress(before, after) || !hasWordOf(nameOf(after), nameOf(before));
}
