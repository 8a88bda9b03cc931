/*
 * Holds the state of the sign-up form and binds its inputs to it. Each keystroke goes through
 * type, which stores the value and checks it by the lighter or stricter rules given for typing;
 * check applies the rules for submitting. Errors are kept as names of texts and are turned into
 * words only when a field is drawn.
 */
import { type PasswordInputProps, TextInput, type TextInputProps } from "@mantine/core";
import type { ChangeEvent } from "react";
import { plainAddress } from "../../../contract/contact-rules";
import { changeOnceTyped } from "../../common/typed/composed-words";
import { usePageForm } from "../../parts/form/page-form";
import { SecretInput } from "../../parts/secret-input";
import { asTyped, fieldMessage } from "../credentials/shared";
import { blank, type FieldName, type FormRules, validateLoginDetails } from "./rules";
import { say, type TextName } from "./texts";

/**
 * The keys are also the name attributes of the inputs, by which showField finds the one to focus.
 */
const fields: Record<FieldName, [id: string, messageClass: string, autoComplete: string]> = {
  firstName: ["txtFirstName", "fname-error", "given-name"],
  middleName: ["txtMiddleName", "mname-error", "additional-name"],
  lastName: ["txtLastName", "lname-error", "family-name"],
  company: ["txtCompanyName", "comp-error", "organization"],
  mobile: ["txtContactNumber", "contactnumber-error", "tel-national"],
  email: ["txtMailId", "email-error", "email"],
  password: ["txtPassword", "password-error", "new-password"],
  confirmation: ["txtConfirmPassword", "confirmpassword-error", "new-password"],
};

/** On a phone a message above the button is off the screen. The frame gives a hidden form time to come back. */
const showField = (field: FieldName) =>
  requestAnimationFrame(() => document.querySelector<HTMLElement>(`input[name=${field}]`)?.focus());

/**
 * The caller brings both sets of rules. The two passwords are handed to the page form as secrets,
 * apart from the blank values.
 */
export function useSignUpForm({ onSubmit, whileTyping, stopsAtFirst }: FormRules) {
  const form = usePageForm(blank, { secrets: { password: "", confirmation: "" } });
  return {
    ...form,
    type(field: FieldName, value: string) {
      form.setFieldValue(field, value);
      // The new value is laid over form.values, which may still hold the former one. All values
      // are given because a rule may compare fields, yet only the message of the typed field is
      // set; when its rules pass, undefined clears it.
      const { messages } = validateLoginDetails(whileTyping, { ...form.values, [field]: value });
      form.setFieldError(field, messages[field]);
    },
    // Sets a message that the caller has chosen, without running the rules, and moves the focus to
    // its field.
    refuse(field: FieldName, message: TextName) {
      form.setFieldError(field, message);
      showField(field);
    },
    /** Shows the messages, and gives the rules that failed. */
    check(values = form.values) {
      // An empty result means that the form may be sent. The new messages are set as a whole, and
      // the focus goes to the field of the first rule that failed, which stands first in its
      // entry.
      const { failed, messages } = validateLoginDetails(onSubmit, values, stopsAtFirst);
      form.setErrors(messages);
      if (failed[0]) showField(failed[0][0]);
      return failed;
    },
  };
}
/**
 * Derived from the hook, so the fields follow whatever it returns.
 */
export type SignUpForm = ReturnType<typeof useSignUpForm>;

interface Bound {
  form: SignUpForm;
  name: FieldName;
}

/**
 * Common to plain and secret fields. Every field but the middle name is marked as required.
 */
function inputProps({ form, name }: Bound) {
  const [id, messageClass, autoComplete] = fields[name];
  const message = form.errors[name] as TextName | undefined;
  return {
    id,
    name,
    autoComplete,
    label: say(name),
    required: name !== "middleName",
    size: "md",
    value: form.values[name],
    onChange: (event: ChangeEvent<HTMLInputElement>) => form.type(name, event.currentTarget.value),
    error: fieldMessage(messageClass, message && say(message)),
  };
}

/**
 * Later spreads win: the email's limit of 200 replaces the general 100, and what the caller passes
 * replaces both. The form and name themselves are taken out and do not reach the input through the
 * rest.
 */
export const Field = ({ form, name, ...more }: Bound & Omit<TextInputProps, keyof Bound>) => (
  <TextInput
    {...inputProps({ form, name })}
    maxLength={100}
    {...(name === "email" && {
      ...asTyped,
      inputMode: "email",
      maxLength: 200,
      // A phone's keyboard puts a blank after an address that it completes.
      ...changeOnceTyped(plainAddress, (address) => form.type(name, address)),
    })}
    {...more}
  />
);

/** The message of the password's rule takes the place of the description that tells it; any other stands below it. */
export const SecretField = ({
  form,
  name,
  description,
  ...more
}: Bound & Omit<PasswordInputProps, keyof Bound>) => (
  <SecretInput
    {...inputProps({ form, name })}
    inputWrapperOrder={["label", "input", "description", "error"]}
    description={form.errors[name] !== "passwordRule" && description}
    {...more}
  />
);

export const dots = "••••••••";
