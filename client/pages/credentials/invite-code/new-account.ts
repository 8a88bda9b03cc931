/*
 * Builds what the password page needs to create an account, from either of two layouts in the
 * tab's store: single keys or two records. Both builders return the same shape: a login name,
 * whether security questions are asked, the mailbox, and an `open` function that sends the
 * request. `open` resolves to true when the account exists, to "unproved" when the mailbox must be
 * confirmed first, and to false after any other failure.
 */
import { mailboxUnproved } from "../../../../contract/code-step";
import { accepted, reasonOf } from "../../../common/request";
import { outdatePages } from "../../../common/signed-in/across-tabs";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { none } from "../../../parts/form/options";
import type { Answers, NewAccount } from "../first-password/first-password";
import type { PasswordForm } from "../steps/password-fields";
import {
  openEntryPage,
  openEntryPageAfter,
  send,
  sessionLanguage,
  showAlert,
  showMessage,
  showNotice,
} from "../steps/requests";
import type { InviteCodeData, RegisterUserData } from "./hand-over";
import { inviteRefusal } from "./status";

/** The account of somebody who comes from `register`. */
export function registrationByKeys(): NewAccount {
  // An absent key reads as an empty string, so no null gets into the request.
  const entered = (key: string) => session.get(key) ?? "";
  // The details are read once, when the builder is called. An empty `gradeId`, as handed on when
  // the service lists no user type, becomes "916".
  const details = {
    inviteCode: entered("inviteCodeVal"),
    email: entered("email"),
    firstName: entered("firstName"),
    gender: entered("gender") as "M" | "F",
    lastName: entered("lastName"),
    gradeId: entered("gradeId") || "916",
  };
  async function wsChangePassword(form: PasswordForm, questionAnswerList?: Answers) {
    const { loginName, newPassword, confirmPassword } = form.values;
    // The answers decide two things together: with them the flag is "Y" and the request goes to
    // `changePassword`, without them it is "N" and goes to `changePasswordExcludeQuestion`.
    const isPasswordExpired = questionAnswerList ? "Y" : "N";
    const request = {
      loginName,
      newPassword,
      confirmPassword,
      languageId: sessionLanguage(),
      isPasswordExpired,
      ...details,
    };
    const answer = await (questionAnswerList
      ? send("restAdminWsUrl", "changePassword", { ...request, questionAnswerList })
      : send("restAdminWsUrl", "changePasswordExcludeQuestion", request));
    if (!answer || form.isRefused(answer)) return false;
    // Must come before the general failure below, which would show a failed sign-up instead of
    // letting the caller ask for the mailbox.
    if (Number(answer.responseCode) === mailboxUnproved) return "unproved";
    if (accepted(answer)) {
      outdatePages();
      void showMessage(text("credentials_created", "User created successfully! Please login"), "done");
      openEntryPageAfter(1000);
      return true;
    }
    // A fault of the invite code has its own text and takes precedence over the service's reason.
    const reason = inviteRefusal(answer) ?? reasonOf(answer);
    void showMessage(text("credentials_signUpFailed", "Sign up failed"), "alert", reason);
    return false;
  }
  return {
    loginName: entered("UserName"),
    asksQuestions: entered("isPassResetQue") === "Y",
    mailbox: { name: details.email, inviteCode: details.inviteCode },
    open: wsChangePassword,
  };
}

/** That of somebody who comes from `invRegister`; nothing for others. */
export function registrationByRecords(): NewAccount | undefined {
  const invite = session.read<InviteCodeData>("inviteCodeData");
  const user = session.read<RegisterUserData>("registerUserData");
  // Both records are needed: the invite alone is there as soon as the code was accepted, before
  // the form is filled in.
  if (!invite || !user) return undefined;
  // These three leave `details` because the service takes them under other names or in another
  // form; the rest is sent as stored.
  const { txtInviteCodeVal: inviteCode, txtUserNameVal, gradeId, ...details } = user;
  const ofInvite = {
    inviteCode,
    isPassResetQue: invite.isPassResetQue,
    gradeId: gradeId === none ? -1 : gradeId,
  };
  async function saveRecord(form: PasswordForm, answers?: Answers) {
    const { loginName, newPassword, confirmPassword } = form.values;
    const answer = await send("restAdminWsUrl", "onBoardUser", {
      ...details,
      ...ofInvite,
      loginName: loginName.trim(),
      languageId: sessionLanguage(),
      questionAnswerList: answers ? JSON.stringify(answers) : "",
      newPassword,
      confirmPassword,
    });
    // The same order of checks as in `wsChangePassword`, so the caller can treat both results
    // alike.
    if (!answer || form.isRefused(answer)) return false;
    if (Number(answer.responseCode) === mailboxUnproved) return "unproved";
    if (accepted(answer)) {
      const success = "Success! Please check your email to access your login credentials.";
      outdatePages();
      // The entry page opens once the notice is done with, while true is returned at once.
      void showNotice(text("registerSuccessful", success), "done").then(openEntryPage);
      return true;
    }
    const refused = text("notRegisteredSuccessfully", "You have not registered successfully");
    // Waits for the alert, since the entry page would otherwise replace it.
    await showAlert(inviteRefusal(answer) ?? refused, "alert", reasonOf(answer));
    // A password that is too short can be mended here.
    if (Number(answer.responseCode) !== 400) openEntryPage();
    return false;
  }
  return {
    loginName: txtUserNameVal,
    asksQuestions: invite.isPassResetQue === "Y",
    mailbox: { name: user.email, inviteCode },
    open: saveRecord,
  };
}
