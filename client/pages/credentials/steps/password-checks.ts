/*
 * Finds the first thing wrong with a typed name and passwords, and gives it as a field to mark, a
 * message class and a text. The rules stand in one ordered table. `firstFault` walks it from the
 * top, passes over what the page's variant skips and stops at the first rule that fails, so the
 * order of the table decides which message a person sees. One exported check runs the whole table,
 * the other just its beginning.
 */
import { isPassword } from "../../../../contract/password-rule";
import { text } from "../../../common/texts/labels";

export const noPasswords = { loginName: "", oldPassword: "", newPassword: "", confirmPassword: "" };
export type Passwords = typeof noPasswords;
export type Variant = "account" | "forcedChange" | "byLogin" | "registration";

export interface Fault {
  field: keyof Passwords;
  messageClass: string;
  message: string;
}

interface Check {
  field: keyof Passwords;
  messageClass: string;
  fails(typed: Passwords): boolean;
  /**
   * A function, so that the label is looked up when the check has failed and not when the module
   * loads.
   */
  message(): string;
  skippedIn?: Variant;
  /** Where the signed-in person's own pages differ. */
  account?: Partial<Pick<Check, "field" | "messageClass" | "message">>;
}

/**
 * New entries belong below the first two, which `validateCreatePassword` takes by position. The
 * checks for empty fields come before the comparisons, so those can count on a filled
 * `newPassword` and `confirmPassword`.
 */
const checks: Check[] = [
  {
    field: "loginName",
    messageClass: "userName-error",
    fails: (typed) => !typed.loginName,
    message: () => text("chngpass_enterusername", "Please enter username."),
    skippedIn: "account",
  },
  {
    field: "oldPassword",
    messageClass: "oldPass-error",
    fails: (typed) => !typed.oldPassword,
    message: () => text("chngpass_enteroldpassword", "Please enter old password"),
    skippedIn: "registration",
    account: { message: () => text("chngpass_entercurrentpassword", "Please enter current password") },
  },
  {
    field: "newPassword",
    messageClass: "newPass-error",
    fails: (typed) => !typed.newPassword,
    message: () => text("chngpass_enternewpassword", "Please enter new password"),
  },
  {
    field: "confirmPassword",
    messageClass: "confirmPass-error",
    fails: (typed) => !typed.confirmPassword,
    message: () => text("chngpass_enterconfirmpassword", "Please enter confirm new password"),
  },
  {
    field: "confirmPassword",
    messageClass: "equal-old-new-error",
    // Stands before the check for spaces: "a b" as old, new and repeated password is reported as
    // equal, not as holding a space.
    fails: (typed) => typed.oldPassword === typed.newPassword,
    message: () =>
      text("chngpass_validateoldnewequalerror", "New password should not be same as current password."),
    skippedIn: "registration",
    account: { field: "newPassword", messageClass: "oldNewEqual-error" },
  },
  {
    field: "newPassword",
    messageClass: "new-pass-space-error",
    fails: (typed) => typed.newPassword.includes(" "),
    message: () => text("chngpass_validatenewblackpassword", "Invalid Password cannot have space"),
    account: { messageClass: "newBlank-error" },
  },
  {
    field: "confirmPassword",
    messageClass: "new-confirm-equal-error",
    fails: (typed) => typed.confirmPassword !== typed.newPassword,
    message: () =>
      text(
        "chngpass_validatenewconfirmequalerror",
        "New password and confirm new password does not matches. Please try again.",
      ),
    account: { messageClass: "newConfirmEqual-error" },
  },
  {
    field: "newPassword",
    messageClass: "newPass-error",
    fails: (typed) => !isPassword(typed.newPassword),
    message: () => text("credentials_passwordRule", "A password has 8 to 128 characters, and no spaces."),
  },
];

function firstFault(among: Check[], variant: Variant, typed: Passwords): Fault | undefined {
  const failed = among.find((check) => check.skippedIn !== variant && check.fails(typed));
  if (!failed) return undefined;
  // Spreading `false` or `undefined` adds nothing, so the overrides count for the account variant
  // alone. There, equal passwords give the field `newPassword` and the class `oldNewEqual-error`,
  // while the message stays that of the check.
  const { field, messageClass, message } = { ...failed, ...(variant === "account" && failed.account) };
  return { field, messageClass, message: message() };
}

/** The first check that fails. */
export const validateChangePassword = (variant: Variant, typed: Passwords) =>
  firstFault(checks, variant, typed);

/** A suggestion needs the name and the current password only. */
export const validateCreatePassword = (variant: Variant, typed: Passwords) =>
  firstFault(checks.slice(0, 2), variant, typed);
