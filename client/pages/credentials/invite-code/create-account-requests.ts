/*
 * Creates an account from an invite code, by one of two routes with the same NewAccount shape. One
 * reads single session keys and saves through wsChangePassword, the other reads two stored records
 * and saves through saveRecord. Both report "unproved" when the mailbox must be proved again, and
 * both show their own messages, so the form need not explain a failure.
 */
import { mailboxUnproved } from "../../../../contract/code-step";
import { text } from "../../../common/labels";
import { accepted, reasonOf } from "../../../common/request";
import { session } from "../../../common/stores";
import { noteAccount } from "../../../common/user";
import type { Answers, NewAccount } from "../first-password/first-password";
import type { Passwords } from "../steps/password-checks";
import {
  openEntryPage,
  openEntryPageAfter,
  send,
  sessionLanguage,
  showAlert,
  showMessage,
  showNotice,
} from "../steps/requests";
import { type InviteCodeData, inviteRefusal, isResponder, type RegisterUserData } from "./invite";

/**
 * A missing key reads as an empty string, so the requests below carry "" and not undefined.
 */
const kept = (key: string) => session.get(key) ?? "";

async function wsChangePassword(
  { loginName, newPassword, confirmPassword }: Passwords,
  questionAnswerList?: Answers,
) {
  // Must run before the details are built, as they read the grade back from the session: without a
  // stored grade they carry "916".
  if (!kept("gradeId")) session.set("gradeId", "916");
  const first = { loginName, newPassword, confirmPassword, languageId: sessionLanguage() };
  const details = {
    isPasswordExpired: questionAnswerList ? "Y" : "N",
    inviteCode: kept("inviteCodeVal"),
    email: kept("email"),
    firstName: kept("firstName"),
    gender: kept("gender") as "M" | "F",
    lastName: kept("lastName"),
    gradeId: kept("gradeId"),
  };
  // With answers to the questions one service is called, without them another that takes no list.
  // The flag isPasswordExpired follows the same choice.
  const answer = await (questionAnswerList
    ? send("restAdminWsUrl", "changePassword", { ...first, questionAnswerList, ...details })
    : send("restAdminWsUrl", "changePasswordExcludeQuestion", { ...first, ...details }));
  if (!answer) return false;
  // Stands before the test for 100, which would report it as a failed sign-up instead of asking
  // for a new code.
  if (Number(answer.responseCode) === mailboxUnproved) return "unproved";
  if (Number(answer.responseCode) !== 100) {
    const reason = inviteRefusal(answer) ?? reasonOf(answer);
    void showMessage(text("credentials_signUpFailed", "Sign up failed"), "alert", reason);
    return false;
  }
  noteAccount();
  void showMessage(text("credentials_created", "User created successfully! Please login"), "done");
  openEntryPageAfter(1000);
  return true;
}

/**
 * Saves a registration from the two stored records. They are emptied only when the matter is
 * settled, so the early returns decide who may try again.
 */
async function saveRecord(
  invite: InviteCodeData,
  user: RegisterUserData,
  passwords: Passwords,
  answers?: Answers,
) {
  const request = {
    inviteCode: invite.inviteCodeVal.trim(),
    loginName: passwords.loginName.trim(),
    email: user.email,
    firstName: user.firstName,
    middleName: "",
    lastName: user.lastName,
    gender: user.gender,
    languageId: sessionLanguage(),
    questionAnswerList: answers ? JSON.stringify(answers) : "",
    isPassResetQue: invite.isPassResetQue,
    gradeId: isResponder(invite.userTypeCode) ? -1 : user.gradeId,
    newPassword: passwords.newPassword,
    confirmPassword: passwords.confirmPassword,
  };
  const answer = await send("restAdminWsUrl", "onBoardUser", request);
  // The details stay for another try.
  if (!answer) return false;
  // Leaves before the records are emptied, since the same details are sent again after the new
  // proof.
  if (Number(answer.responseCode) === mailboxUnproved) return "unproved";
  const isCreated = accepted(answer);
  if (isCreated) {
    noteAccount();
    void showNotice(
      text("registerSuccessful", "Success! Please check your email to access your login credentials."),
      "done",
    );
    openEntryPageAfter(2000);
  } else {
    const refused = text("notRegisteredSuccessfully", "You have not registered successfully");
    // Awaited, because the entry page may open next and would cut the message short.
    await showAlert(inviteRefusal(answer) ?? refused, "alert", reasonOf(answer));
    // A password that is too short can be mended here.
    if (Number(answer.responseCode) === 400) return false;
    openEntryPage();
  }
  // Reached after success and after a refusal other than 400. Such a refusal returns false,
  // although the entry page is already opening.
  session.set("registerUserData", "");
  session.set("inviteCodeData", "");
  return isCreated;
}

/**
 * Reads the keys when called, so the session must be filled by then. Only the password and the
 * answers come later, from the form.
 */
export const registrationByKeys = (): NewAccount => ({
  loginName: kept("UserName"),
  asksQuestions: kept("isPassResetQue") === "Y",
  mailbox: { name: kept("email"), inviteCode: kept("inviteCodeVal") },
  open: wsChangePassword,
});

/** Nothing unless the person came from `invRegister`. */
export function registrationByRecords(): NewAccount | undefined {
  const invite = session.read<InviteCodeData>("inviteCodeData");
  const user = session.read<RegisterUserData>("registerUserData");
  if (!invite || !user) return undefined;
  return {
    loginName: user.txtUserNameVal,
    asksQuestions: invite.isPassResetQue === "Y",
    mailbox: { name: user.email, inviteCode: invite.inviteCodeVal },
    // Holds on to the records read above, so a later try sends the same details whatever the
    // session contains by then.
    open: (passwords, answers) => saveRecord(invite, user, passwords, answers),
  };
}
