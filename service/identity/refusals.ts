/*
 * Holds the reasons for turning a sign-in down in one table and makes a `Refusal` from a row of
 * it, with the label key as `messageKey`.
 */
import { Refusal } from "../core/refusal";

/** Why a sign-in is refused: the code, the label key and the built-in text. */
export const signInRefusals = {
  wrong: [297, "default_error_notmatched", "Invalid Username or Password."],
  locked: [296, "login_attemptextended", "Number of attempts extended"],
  awaitsLink: [
    299,
    "signIn_openLink",
    "Please open the link that we emailed you. It activates your account.",
  ],
  inactive: [298, "login_userinactive", "User is Inactive"],
  limited: [429, "refusal_tooManyAttempts", "There were too many attempts. Please try again later."],
} as const;
/**
 * Derived from the table, so a new row there is at once a valid fault.
 */
export type SignInFault = keyof typeof signInRefusals;

export function refuseSignIn(fault: SignInFault) {
  const [code, messageKey, message] = signInRefusals[fault];
  return new Refusal(code, message, { messageKey });
}
