/*
 * Puts a refused recovery into words: three response codes have fixed texts, and the caller adds
 * the label for a missing permission and the wording under `refused`.
 */
import type { Envelope } from "../../../contract/endpoint";
import { type LabelKey, text } from "../../common/labels";
import { refusalText } from "../../common/request/answer-texts";
import { showResult } from "./requests";

/** What both recovery pages say to a refusal. */
export const recoveryRefusal = (answer: Envelope, noSelfService: LabelKey, refused: string) =>
  refusalText(answer, {
    200: text("emailNotExist", "Email id is not present, please contact to administrator."),
    205: text("emailServiceDown", "Email service is down, please contact to administrator."),
    1002: text(noSelfService, "You have no permission for this, Please contact to administrator."),
    refused,
  });

/**
 * Passes the hint to check the username or email id as the `refused` text.
 */
export function showRecoveryRefusal(answer: Envelope) {
  const unknown = text("forgotpass_email_failuarMessage", "Please enter valid username/email id");
  void showResult(recoveryRefusal(answer, "ldapForgotPassword", unknown));
}
