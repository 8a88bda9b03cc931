/*
 * Pins down which fault is reported first for each variant of the password form, and which
 * employee codes pass. Several rows break more than one rule at once, so a changed order of the
 * checks shows up here.
 */
import { expect, test } from "vitest";
import { validateEmployeeCode } from "../self-registration/self-registration";
import { type Variant, validateChangePassword } from "./password-checks";

// Columns: variant, name, old, new and repeated password, then the expected message class, with
// `undefined` for no fault.
test.each<[Variant, string, string, string, string, string | undefined]>([
  ["byLogin", "", "", "", "", "userName-error"],
  ["account", "", "", "", "", "oldPass-error"],
  ["registration", "ann", "", "", "", "newPass-error"],
  ["forcedChange", " ", "old", "new", "", "confirmPass-error"],
  ["forcedChange", "ann", "a b", "a b", "a b", "equal-old-new-error"],
  ["account", "", "a b", "a b", "a b", "oldNewEqual-error"],
  ["byLogin", "ann", "old", "   ", "other", "new-pass-space-error"],
  ["account", "", "old", "new", "New", "newConfirmEqual-error"],
  ["byLogin", "ann", "x", "X", "X", "newPass-error"],
  ["byLogin", "ann", "x", "kR-7tu_w9", "kR-7tu_w9", undefined],
])(
  "%s: %j, %j, %j, %j fails at %s",
  (variant, loginName, oldPassword, newPassword, confirmPassword, fault) => {
    const typed = { loginName, oldPassword, newPassword, confirmPassword };
    expect(validateChangePassword(variant, typed)?.messageClass).toBe(fault);
  },
);

test("an employee code starts with a letter or a digit", () => {
  // The filter keeps the codes for which no fault is returned; the empty code is among them.
  const codes = ["", "ab c-1_2", "_abc", "ab.c", " a"];
  expect(codes.filter((code) => !validateEmployeeCode(code))).toEqual(["", "ab c-1_2"]);
});
