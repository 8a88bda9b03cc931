import type { Envelope } from "../../../../contract/endpoint";
import { type Breakdown, withReference } from "../../../common/phone/network";
import { callRestWebService } from "../../../common/request";
import { leaveFor, whileBusy } from "../../../common/screen/busy";
import { dialogBoxErrorDisplayLoginCommon } from "../../../common/screen/dialogs";
import { signedInUser } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { showLoginResult } from "../login-answer";
import { chosenLanguage } from "../visitor-frame/languages";

const showNetworkError = (breakdown: Breakdown) =>
  dialogBoxErrorDisplayLoginCommon(
    withReference(
      text("network_orSession", "Network Connectivity is UnAvailable or Your session has timed out"),
      breakdown,
    ),
    "stay",
  );

export type Channel = "email" | "phone";

/** The contact details that the sign-in handed over, else those of the stored user. */
export function whoSignsIn() {
  const user = signedInUser();
  const handedOver = (key: "loginName" | "emailId" | "notificationMobile") => {
    const value = session.get(key) ?? user?.[key];
    return value === "null" ? "" : (value ?? "");
  };
  return {
    loginName: handedOver("loginName"),
    emailId: handedOver("emailId"),
    notificationMobile: handedOver("notificationMobile"),
  };
}

/** Waits for the answer; opens the next page or shows the refusal. The code of success differs between the requests. */
async function goOn(request: Promise<Envelope>, expected: number, next: string) {
  const answer = await whileBusy(() => request).catch(showNetworkError);
  if (!answer) return;
  const code = Number(answer.responseCode);
  if (code === expected) return leaveFor(next);
  // Somebody else has signed in from another tab, or the time for this sign-in is over.
  if (code === 401) return dialogBoxErrorDisplayLoginCommon(answer.responseMessage, "leave");
  void showLoginResult(answer);
}

const anonymous = { anonymous: true };

export function onSendOTP(otpSendType: Channel) {
  const { loginName, emailId, notificationMobile } = whoSignsIn();
  const destination = otpSendType === "email" ? { emailId } : { notificationMobile };
  const request = { loginName, ...destination, otpSendType, languageId: chosenLanguage() };
  session.set("otpSendType", otpSendType);
  return goOn(callRestWebService("restAdminWsUrl", "sendOTPByType", request, anonymous), 100, "otp-page");
}

export function verifyCode(password: string) {
  const request = { loginName: whoSignsIn().loginName, password };
  const answer = callRestWebService("restAdminWsUrl", "multifactorAuthenticate", request, anonymous);
  return goOn(answer, 200, "pages/landing");
}
