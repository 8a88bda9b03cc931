import type { Envelope } from "../../../contract/endpoint";
import { text } from "../../common/labels";

/** What the form `invRegister` keeps as records in the session store, where the usual one has single keys. */
export interface InviteCodeData {
  inviteCodeVal: string;
  userTypeCode: string;
  isPassResetQue: string;
}

export interface RegisterUserData {
  txtInviteCodeVal: string;
  txtUserNameVal: string;
  firstName: string;
  lastName: string;
  gender: "M" | "F";
  email: string;
  gradeId: string | null;
}

/** Team leads and managers choose no user type. */
export const isResponder = (userTypeCode: string | null | undefined) =>
  userTypeCode === "TH" || userTypeCode === "HM";

export function inviteStatusText(status: string | number | undefined): string {
  if (String(status) === "1")
    return text("tokenDateExpired", "Token date is expired, please contact administrator.");
  if (String(status) === "2")
    return text("tokenLimitExceeded", "Token limit is exceeded, please contact administrator.");
  return text("invalidToken", "Code is invalid, please contact administrator.");
}

/** Why a registration was refused, where it was because of its code. */
export const inviteRefusal = ({ responseCode, responseMessage }: Envelope) =>
  responseMessage === "InviteCode" ? inviteStatusText(responseCode) : undefined;
