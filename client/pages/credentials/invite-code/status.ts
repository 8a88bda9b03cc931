/*
 * Words the status of an invite code for the visitor, both when the code is entered and when a
 * registration is refused because of it.
 */
import type { Envelope } from "../../../../contract/endpoint";
import { text } from "../../../common/texts/labels";

export function inviteStatusText(status: string | number | undefined): string {
  // Compared as strings, so 1 and "1" read alike, and `undefined` ends at the last text.
  if (String(status) === "1")
    return text("tokenDateExpired", "Token date is expired, please contact administrator.");
  if (String(status) === "2")
    return text("tokenLimitExceeded", "Token limit is exceeded, please contact administrator.");
  return text("invalidToken", "Code is invalid, please contact administrator.");
}

/** Why a registration was refused, where it was because of its code. */
export const inviteRefusal = ({ responseCode, responseMessage }: Envelope) =>
  responseMessage === "InviteCode" ? inviteStatusText(responseCode) : undefined;
