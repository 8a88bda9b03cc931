/*
 * Turns what a visitor typed at sign-up into values fit to store. applicantOf checks the fields
 * and gathers them into one Applicant, and recordsOf splits that into an account part and a person
 * part, with the address doubling as login name. The password takes its own way through
 * hashSignUpPassword, so an Applicant never carries it.
 */
import { isSignUpPassword } from "../../contract/password-rule";
import type { Config } from "../core/config";
import { validMailbox, validPhone } from "../core/contact";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { oneLine } from "../core/text";
import { hashNewPassword, knownLanguage } from "../credentials/shared";
import { validNames } from "../people/shared";
import type { account } from "../tables/people";

export function hashSignUpPassword(config: Config, password: string, emailId: string): Promise<string> {
  if (!isSignUpPassword(password))
    throw new Refusal(
      400,
      "Minimum 8 and maximum 128 characters, no spaces, at least one letter, one number and one special character",
      { messageKey: "signUp_passwordRule" },
    );
  // The rule above has passed by now. This caller has one password only, so it serves as its own
  // confirmation.
  return hashNewPassword(config, { newPassword: password, confirmPassword: password }, [emailId]);
}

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
  // The test comes after oneLine, so a name of nothing but spaces is refused too.
  if (!line) throw new Refusal(400, message, { messageKey });
  return line;
}

/** What the forms send that ask for no number. */
const placeholders = ["", "8888888888", "9999999999"];

/**
 * Only the comparison trims: " 9999999999 " becomes null, while a real number reaches validPhone
 * as typed.
 */
const mobileOf = (typed: string) => (placeholders.includes(typed.trim()) ? null : validPhone(typed));

type Typed = Record<"emailId" | "firstName" | "lastName", string> &
  Partial<Record<"middleName" | "mobile", string>> & { languageId?: number };

export async function applicantOf(db: Db, typed: Typed): Promise<Applicant> {
  // Names, address and phone are checked before the await, so a bad field is refused without a
  // query for the language.
  return {
    ...validNames(typed),
    emailId: validMailbox(typed.emailId),
    mobile: mobileOf(typed.mobile ?? ""),
    languageId: await knownLanguage(db, typed.languageId),
  };
}

/** A new member, who signs in with the address. */
export const recordsOf = <More extends Partial<typeof account.$inferInsert>>(
  { emailId, firstName, middleName, lastName, mobile, languageId }: Applicant,
  more: More,
) => ({
  account: { loginName: emailId, emailId, notificationMobile: mobile, languageId, ...more },
  person: { firstName, middleName, lastName },
});
