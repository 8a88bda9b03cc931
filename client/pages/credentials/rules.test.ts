/*
 * Pins down the rules for typed credentials: which fault of a password change is reported first,
 * and which emails, names and employee codes pass.
 */
import { expect, test } from "vitest";
import { validateEmail } from "../../common/validators";
import { validateEmployeeCode, validateNameWithLocalLangAllow } from "./name-rules";
import { type Variant, validateChangePassword } from "./password-checks";

// The columns are the variant, the login name, the old, new and repeated password, and the
// expected `messageClass`. With everything empty, "byLogin" complains of the login name but
// "account" of the old password. In the last row "x" and "X" count as different passwords, so
// there is no fault.
test.each<[Variant, string, string, string, string, string | undefined]>([
  ["byLogin", "", "", "", "", "userName-error"],
  ["account", "", "", "", "", "oldPass-error"],
  ["registration", "ann", "", "", "", "newPass-error"],
  ["forcedChange", " ", "old", "new", "", "confirmPass-error"],
  ["forcedChange", "ann", "a b", "a b", "a b", "equal-old-new-error"],
  ["account", "", "a b", "a b", "a b", "oldNewEqual-error"],
  ["byLogin", "ann", "old", "   ", "other", "new-pass-space-error"],
  ["account", "", "old", "new", "New", "newConfirmEqual-error"],
  ["byLogin", "ann", "x", "X", "X", undefined],
])(
  "%s: %j, %j, %j, %j fails at %s",
  (variant, loginName, oldPassword, newPassword, confirmPassword, fault) => {
    const typed = { loginName, oldPassword, newPassword, confirmPassword };
    expect(validateChangePassword(variant, typed)?.messageClass).toBe(fault);
  },
);

test.each([
  [
    validateEmail,
    ["a.b+c@x-y.example.org", '"a b"@example.org', "a@[10.0.0.1]"],
    ["a@example", "a..b@example.org", "a b@example.org", "a@example.o", `${"a".repeat(5000)}!`],
  ],
  [
    validateNameWithLocalLangAllow,
    ["Anna Maria", " Anna", "Zoë", "Ελένη", "Łukasz", "王", "さくら", "प्रिया", "ნინო", "\u{20BB7}田"],
    ["Anna Maria Lee", "O'Neil", "Anna2", " ", "\u0301", "\u{1d6c1}"],
  ],
  [(code: string) => !validateEmployeeCode(code), ["", "ab c-1_2"], ["_abc", "ab.c", " a"]],
])("rule %# accepts and refuses", (rule, valid, invalid) => {
  // Filtering both lists together shows in one comparison what was wrongly refused and what was
  // wrongly accepted.
  expect([...valid, ...invalid].filter((typed) => rule(typed))).toEqual(valid);
});
