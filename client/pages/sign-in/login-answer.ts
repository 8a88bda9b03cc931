import { codeOver, codeWrong, isCodeDue, isSurveyDue } from "../../../contract/code-step";
import type { Answer, Request } from "../../../contract/subjects";
import { trackSignIn } from "../../common/analytics";
import { topPage } from "../../common/navigation/top-page";
import { type Breakdown, getMessageNetwokErrorCommon } from "../../common/phone/network";
import { callRestWebService } from "../../common/request";
import { leaveFor } from "../../common/screen/busy";
import { showDialog, showError } from "../../common/screen/dialogs";
import { noteSignIn } from "../../common/signed-in/across-tabs";
import { type SignedInUser, setSessionUser } from "../../common/signed-in/user";
import { local, session } from "../../common/stores";
import { type LabelKey, labels, text } from "../../common/texts/labels";
import { forgetDraftsOfOthers } from "../../common/typed/drafts";
import { forgetTokens } from "./tokens";

export type LoginAnswer = Answer<"restAdminWsUrl", "authenticateByUsername">;

/** What differs between the sign-in methods. */
export interface WayIn {
  /** Runs the landing process here. Without it, the landing page opens. */
  land?(): void | Promise<void>;
  /** Codes that mean something else on this way. True when the answer was dealt with. */
  refused?(answer: LoginAnswer): boolean;
  /** Shows the questionnaire that is due; the sign-in at the identity server passes over it. */
  opensSurvey?: boolean;
  /** Asks for a new password where the account wants one, besides an expired one. */
  forcesPasswordChange?: boolean;
  /** An older page for the new password: it reads the session store. */
  passwordPage?: string;
  /** A wanted password change comes before the security questions; its page goes on to them. */
  asksPasswordFirst?: boolean;
  /** Says that a password has expired, and opens the change only on request. */
  announcesExpiry?: boolean;
  isTracked?: boolean;
}

const open = (page: string) => leaveFor(topPage(page));

/** The page of the forced change empties the session store as it loads, so the hand-over takes the local one. */
function handOverToPasswordChange(answer: LoginAnswer, user: SignedInUser, way: WayIn) {
  session.set("firstUserName", user.loginName);
  session.set("sessionUserId", user.userId);
  session.set("sessionClientId", user.clientId);
  if (way.passwordPage) return open(way.passwordPage);
  local.set("userForChangePassword", user.loginName);
  local.write("USERINFO", user);
  local.write("STACKHOLDERFLAG", user.stackHolderuser);
  local.write("USERLASTLOGIN", answer.session);
  if (answer.hcmBackUrl) local.write("hcmBackUrl", answer.hcmBackUrl);
  open("pages/changePassAfterLogin");
}

/** Whoever is let in goes to what is due first, else to the landing. */
function goOn(answer: LoginAnswer, user: SignedInUser, way: WayIn) {
  const { land = () => open("pages/landing") } = way;
  const choosesPassword = way.forcesPasswordChange && user.changePwd === "Y";
  const owesQuestions = user.isPassResetQue === "Y" && user.isPassResetQueSubmitted === "N";
  if (choosesPassword && (way.asksPasswordFirst || !owesQuestions))
    return handOverToPasswordChange(answer, user, way);
  setSessionUser(answer);
  if (owesQuestions) {
    session.write("LOGINRESULTOBJ", answer);
    return open("pages/createUserQueAnswer");
  }
  if (isSurveyDue(user)) return way.opensSurvey ? open("pages/Survey") : land();
  session.set("loginName", user.loginName);
  if (!isCodeDue(user)) return land();
  session.set("emailId", user.emailId ?? "");
  if (user.notificationMobile) session.set("notificationMobile", user.notificationMobile);
  else session.remove("notificationMobile");
  open("send-otp");
}

const locked = 296;
const lockedHint = () => text("signIn_lockedHint", "Please wait 15 minutes, or get a new password.");

/** Every sign-in ends here, whichever way the person came. */
export async function routeLoginAnswer(answer: LoginAnswer, way: WayIn = {}): Promise<void> {
  const { user } = answer;
  if (user) {
    if (way.isTracked) trackSignIn(user, user.loginName);
    noteSignIn(user);
    forgetDraftsOfOthers(user.userId);
  }
  session.set("sessionRootURL", session.get("rootUrl"));
  const code = Number(answer.responseCode);
  if (code === 100 && user) return goOn(answer, user, way);
  if (way.refused?.(answer)) return;
  if (code === locked) return void showLoginResult(answer, lockedHint());
  if (code !== 295 || !user) return void showLoginResult(answer);
  if (!way.announcesExpiry) return handOverToPasswordChange(answer, user, way);
  void offerPasswordChange().then((isWanted) => isWanted && handOverToPasswordChange(answer, user, way));
}

async function offerPasswordChange(): Promise<boolean> {
  const choice = await showDialog({
    id: "account-modal",
    textId: "lblMsgSend",
    message: text("login_passwordexpired", "Password has been expired"),
    buttons: { ok: text("default_ok", "OK"), change: text("default_changepassword", "Change Password") },
  });
  return choice === "change";
}

const resultTexts: Record<number, [LabelKey, string]> = {
  100: ["login_successrecordfound", "Success / Record Found"],
  295: ["login_passwordexpired", "Password has been expired"],
  296: ["login_attemptextended", "Number of attempts extended"],
  297: ["default_error_notmatched", "Invalid Username or Password."],
  298: ["login_userinactive", "User is Inactive"],
  300: ["default_error_databaseexception", "Database Exception"],
  [codeWrong]: ["invalidOTP", "This one-time password is not right. Please check it and try again."],
  [codeOver]: [
    "otp_over",
    "This one-time password is no longer valid. Please go back and ask for a new one.",
  ],
};

/** The message for a refusal by the organisation's directory, whose code comes as the answer's message. */
function directoryMessage(code: string): string {
  const messages = labels().ADErrorMessage as Record<string, string> | undefined;
  return messages?.[code] ?? messages?.other ?? "Please contact to AD administrator.";
}

export function showLoginResult(
  { responseCode, responseMessage }: { responseCode: number; responseMessage: string },
  hint?: string,
) {
  const known = resultTexts[Number(responseCode)];
  const message =
    Number(responseCode) === 1003
      ? directoryMessage(responseMessage)
      : known
        ? text(...known)
        : responseMessage;
  return showDialog({ id: "account-modal", textId: "lblMsgSend", message, hint });
}

/** For the `catch` of a request: the person stays on the form. */
export const showFailedExchange = (breakdown: Breakdown) =>
  void showError(getMessageNetwokErrorCommon(breakdown));

/**
 * Asks the service itself who this is, without the identity server; an earlier person's tokens go first. Gives nothing
 * when the exchange broke down: that has been said, and the person stays on the form.
 */
export async function askService<N extends "authenticate" | "authenticateWithHcm">(
  endpoint: N,
  request: Request<"restAdminWsUrl", N>,
) {
  forgetTokens();
  return callRestWebService("restAdminWsUrl", endpoint, request, { anonymous: true }).catch(
    showFailedExchange,
  );
}
