import type { Db } from "../core/database";
import { validMailbox } from "../core/mailbox";
import { Refusal } from "../core/refusal";
import { oneLine } from "../core/text";
import { knownLanguage } from "../credentials/shared";

/** Somebody who signs up, as it is stored. */
export interface Applicant {
  emailId: string;
  firstName: string;
  middleName: string;
  lastName: string;
  mobile: string | null;
  languageId: number;
}

export function required(typed: string, message: string, messageKey: string): string {
  const line = oneLine(typed);
  if (!line) throw new Refusal(400, message, { messageKey });
  return line;
}

/** What the forms send that ask for no number. A text message to one of these would reach a stranger. */
const placeholders = ["", "8888888888", "9999999999"];

function mobileOf(typed: string): string | null {
  if (placeholders.includes(typed)) return null;
  if (!/^\+?\d{1,20}$/.test(typed))
    throw new Refusal(400, "Please enter valid mobile number.", { messageKey: "signUp_mobileInvalid" });
  return typed;
}

type Typed = Record<"emailId" | "firstName" | "lastName", string> &
  Partial<Record<"middleName" | "mobile", string>> & { languageId?: number };

export async function applicantOf(db: Db, typed: Typed): Promise<Applicant> {
  return {
    firstName: required(typed.firstName, "Please enter first name.", "default_validfirstname"),
    middleName: oneLine(typed.middleName ?? ""),
    lastName: required(typed.lastName, "Please enter last name.", "default_validlastname"),
    emailId: validMailbox(typed.emailId),
    mobile: mobileOf(typed.mobile?.trim() ?? ""),
    languageId: await knownLanguage(db, typed.languageId),
  };
}

/** The account and person of a new member, who signs in with the address. */
export const recordsOf = (
  { emailId, firstName, middleName, lastName, mobile, languageId }: Applicant,
  more: { passwordHash?: string; isAdmin?: boolean; isStakeholder?: boolean },
) => ({
  account: {
    loginName: emailId,
    emailId,
    confirmedEmail: emailId,
    notificationMobile: mobile,
    languageId,
    ...more,
  },
  person: { firstName, middleName, lastName },
});
