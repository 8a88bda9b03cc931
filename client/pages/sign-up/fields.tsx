import { type PasswordInputProps, TextInput, type TextInputProps } from "@mantine/core";
import { type ChangeEvent, useState } from "react";
import { useKept } from "../../common/kept";
import { topPage } from "../../common/top-page";
import { SecretInput } from "../../parts/secret-input";
import { asTyped, fieldMessage } from "../credentials/shared";
import {
  blank,
  type FieldName,
  type FormRules,
  type Messages,
  type Values,
  validateLoginDetails,
} from "./rules";
import classes from "./sign-up.module.css";
import { say, type TextName } from "./texts";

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

const noSecrets = { password: "", confirmation: "" };
const withoutSecrets = ({ password, confirmation, ...typed }: Values) => typed;

export function useSignUpForm({ onSubmit, whileTyping, stopsAtFirst }: FormRules) {
  const [typed, setTyped] = useKept("typed", withoutSecrets(blank));
  const [secrets, setSecrets] = useState(noSecrets);
  const values: Values = { ...typed, ...secrets };
  const [messages, setMessages] = useState<Messages>({});
  const updateMessages = (changed: Messages) => setMessages((before) => ({ ...before, ...changed }));
  // A phone's keyboard puts a blank after an address that it completes.
  const set = (field: FieldName, value: string) =>
    field in noSecrets
      ? setSecrets((before) => ({ ...before, [field]: value }))
      : setTyped((before) => ({ ...before, [field]: field === "email" ? value.trim() : value }));
  return {
    values,
    messages,
    set,
    reset() {
      setTyped(withoutSecrets(blank));
      setSecrets(noSecrets);
    },
    type(field: FieldName, value: string) {
      set(field, value);
      updateMessages({
        [field]: validateLoginDetails(whileTyping, { ...values, [field]: value }).messages[field],
      });
    },
    refuse(field: FieldName, message: TextName) {
      updateMessages({ [field]: message });
      showField(field);
    },
    /** Shows the messages, and gives the rules that failed. */
    validate(checked = values) {
      const { failed, messages: found } = validateLoginDetails(onSubmit, checked, stopsAtFirst);
      updateMessages(found);
      if (failed[0]) showField(failed[0][0]);
      return failed;
    },
  };
}
export type SignUpForm = ReturnType<typeof useSignUpForm>;

interface Bound {
  form: SignUpForm;
  name: FieldName;
}

function inputProps({ form, name }: Bound) {
  const [id, messageClass, autoComplete] = fields[name];
  const message = form.messages[name];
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

export const Field = ({ form, name, ...more }: Bound & Omit<TextInputProps, keyof Bound>) => (
  <TextInput
    {...inputProps({ form, name })}
    maxLength={100}
    {...(name === "email" && { ...asTyped, inputMode: "email", maxLength: 200 })}
    {...more}
  />
);

export const SecretField = ({ form, name, ...more }: Bound & Omit<PasswordInputProps, keyof Bound>) => (
  <SecretInput {...inputProps({ form, name })} {...more} />
);

export const dots = "••••••••";

export const EntryLink = ({ question, link }: Record<"question" | "link", TextName>) => (
  <p className={classes.aside}>
    {say(question)}{" "}
    <a href={topPage("index")} data-button-name="indexPageloginButton">
      {say(link)}
    </a>
  </p>
);
