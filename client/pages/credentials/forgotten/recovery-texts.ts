/*
 * Words the refusals of the recovery pages. Codes with a special meaning get their own text, and
 * the caller supplies the label for missing permission and the text for a plain refusal.
 */
import type { Envelope } from "../../../../contract/endpoint";
import { refusalText } from "../../../common/request/answer-texts";
import { type LabelKey, text } from "../../../common/texts/labels";
import { showResult } from "../steps/requests";

/** What both recovery pages say to a refusal. */
export const recoveryRefusal = (answer: Envelope, noSelfService: LabelKey, refused: string) =>
  refusalText(answer, {
    200: text("emailNotExist", "Email id is not present, please contact to administrator."),
    205: text("emailServiceDown", "Email service is down, please contact to administrator."),
    1002: text(noSelfService, "You have no permission for this, Please contact to administrator."),
    refused,
  });

export const noAccount = 297;

/**
 * Returns the promise of the dialog, so that a caller can wait for it. Only noAccount adds a hint.
 */
export function showRecoveryRefusal(answer: Envelope) {
  const unknown = text("forgotpass_email_failuarMessage", "Please enter valid username/email id");
  const hint =
    Number(answer.responseCode) === noAccount
      ? text(
          "credentials_noAccount",
          "No active account has this address. Ask your organization which one it has entered for you, or for an invite code.",
        )
      : undefined;
  return showResult(recoveryRefusal(answer, "ldapForgotPassword", unknown), "alert", hint);
}
