import { TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { Envelope } from "../../../../contract/endpoint";
import { guessable } from "../../../../contract/password-rule";
import { text } from "../../../common/texts/labels";
import { isEnter } from "../../../common/typed/composed-words";
import { SecretInput } from "../../../parts/secret-input";
import {
  type Fault,
  noPasswords,
  type Passwords,
  type Variant,
  validateChangePassword,
} from "./password-checks";
import { asTyped, fieldMessage } from "./step";

/** Pasted along with a password, they do not count. */
const withoutOuterBlanks = (typed: Passwords) =>
  Object.fromEntries(
    Object.entries(typed).map(([field, value]) => [field, value.trim()]),
  ) as unknown as Passwords;

/** For the form's `setErrors`. */
export const errorsOf = (fault?: Fault) =>
  fault ? { [fault.field]: fieldMessage(fault.messageClass, fault.message) } : {};

export function usePasswords(variant: Variant, loginName = "") {
  const form = useForm({
    initialValues: { ...noPasswords, loginName },
    validate: (typed) => errorsOf(validateChangePassword(variant, withoutOuterBlanks(typed))),
    enhanceGetInputProps: () => ({ size: variant === "account" ? undefined : "md" }),
  });
  /** Whether the service refuses the new password; the reason then stands at the field. */
  function isRefused({ messageKey, responseMessage: message }: Envelope) {
    if (messageKey !== guessable) return false;
    form.setErrors(errorsOf({ field: "newPassword", messageClass: "newPass-error", message }));
    // After the panel has come back that holds it.
    requestAnimationFrame(() => document.getElementById("txtNewPassword")?.focus());
    return true;
  }
  return { ...form, variant, isRefused };
}
export type PasswordForm = ReturnType<typeof usePasswords>;

/** Read-only but on the one page where it is typed. Password managers file the new password under it. */
export function UserNameField({ form }: { form: PasswordForm }) {
  const isTyped = form.variant === "byLogin";
  return (
    <TextInput
      id="txtUserName"
      label={text("default_username", "User Name")}
      placeholder={isTyped ? text("login_username", "Username") : undefined}
      readOnly={!isTyped}
      variant={isTyped ? "default" : "filled"}
      autoComplete="username"
      {...asTyped}
      {...form.getInputProps("loginName")}
    />
  );
}

const fields = {
  oldPassword: ["txtOldPassword", "default_currentpassword", "Current Password"],
  newPassword: ["txtNewPassword", "default_newpassword", "New Password"],
  confirmPassword: ["txtConfirmPassword", "default_confirmnewpassword", "Confirm New Password"],
} as const;

interface Props {
  form: PasswordForm;
  field: keyof typeof fields;
  onEnter?(): void;
}

export function PasswordField({ form, field, onEnter }: Props) {
  const [id, key, english] = fields[field];
  return (
    <SecretInput
      id={id}
      label={text(key, english)}
      placeholder={text(key, english)}
      description={
        field === "newPassword" &&
        text("credentials_passwordRule", "A password has 8 to 128 characters, and no spaces.")
      }
      required={form.variant === "account"}
      autoComplete={field === "oldPassword" ? "current-password" : "new-password"}
      onKeyDown={(event) => {
        if (!isEnter(event) || !onEnter) return;
        // The key would otherwise also press the button of the dialog that opens.
        event.preventDefault();
        onEnter();
      }}
      {...form.getInputProps(field)}
    />
  );
}
