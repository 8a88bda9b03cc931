import type { Envelope } from "../../../../contract/endpoint";
import { keep, kept } from "../../../common/kept";
import { text } from "../../../common/labels";
import { session } from "../../../common/stores";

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

const handedOn = [
  ...["inviteCodeVal", "isPassResetQue", "userTypeCode", "userTypeName", "gradeId"],
  ...["UserName", "firstName", "lastName", "gender", "email"],
  ...["inviteCodeData", "registerUserData"],
];

/**
 * The registration pages hand on in the tab what they know. The pages before them empty it, so each keeps this also
 * with itself: the way forward again would end at the sign-in.
 */
export const keepRegistration = () =>
  keep(
    "registration",
    handedOn.map((key) => [key, session.get(key)]).filter(([, value]) => value),
  );

function takeRegistration() {
  const known = kept<[string, string][]>("registration");
  if (!known) return keepRegistration();
  session.remove(...handedOn);
  for (const [key, value] of known) session.set(key, value);
}

export function resumeRegistration() {
  takeRegistration();
  window.addEventListener("pageshow", ({ persisted }) => persisted && takeRegistration());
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
