import { TextInput } from "@mantine/core";
import { type ChangeEvent, useState } from "react";
import { text } from "../../../common/labels";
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

export function usePasswords(variant: Variant, loginName = "") {
  const [values, setValues] = useState({ ...noPasswords, loginName });
  const [fault, setFault] = useState<Fault>();
  const change = (changed: Partial<Passwords>) => setValues((before) => ({ ...before, ...changed }));
  return {
    variant,
    values,
    change,
    setFault,
    resetFields: () => setValues(noPasswords),
    /** Shows the first fault, if there is one. */
    validate(rule = validateChangePassword) {
      const found = rule(variant, withoutOuterBlanks(values));
      setFault(found);
      return !found;
    },
    inputProps: (field: keyof Passwords) => ({
      value: values[field],
      onChange: (event: ChangeEvent<HTMLInputElement>) => change({ [field]: event.currentTarget.value }),
      error: fault?.field === field && fieldMessage(fault.messageClass, fault.message),
      size: variant === "account" ? undefined : "md",
    }),
  };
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
      {...form.inputProps("loginName")}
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
        if (event.key !== "Enter" || !onEnter) return;
        // The key would otherwise also press the button of the dialog that opens.
        event.preventDefault();
        onEnter();
      }}
      {...form.inputProps(field)}
    />
  );
}
