/*
 * Shows the short sign-up form and sends it through signup once simpleRules find no fault. The
 * form object holds the typed values and the messages, and refusals for a taken address go back
 * into it, beside the email field. Other refusals and the success both open a dialog over the
 * form, so this page is not left.
 */
import { Checkbox } from "@mantine/core";
import { useState } from "react";
import { showDialog } from "../../common/screen/dialogs";
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { LegalLink } from "../../parts/legal-link";
import { HaveAccount, Step, StepButtons } from "../credentials/shared";
import { dots, Field, SecretField, useSignUpForm } from "./fields";
import { showRefusal, signup } from "./requests";
import { simpleRules } from "./rules";
import classes from "./sign-up.module.css";
import { say } from "./texts";

const passwordByMail = () =>
  text("signUp_passwordByMail", "Your first password comes by email. You choose your own when you sign in.");

/** Sends names and address only; the service chooses the organisation and mails a password. */
export function SimpleForm() {
  // These rules stop at the first fault, so the visitor corrects one field at a time.
  const form = useSignUpForm(simpleRules);
  // One switch for both secret fields, handed to them through the shared props, so they show or
  // hide their content together.
  const [visible, onVisibilityChange] = useState(false);

  async function onSignUp() {
    // The check also puts its message into the form, so there is nothing more to report here.
    if (form.check().length > 0) return;
    const { firstName, middleName, lastName, email } = form.values;
    const answer = await signup({ firstName, middleName, lastName, email });
    // signup has already shown why the exchange broke down.
    if (!answer) return;
    // The codes are the service's own and not HTTP statuses: 200 means that the address is
    // registered, and 100 is success. This test has to come before the next one, which would turn
    // a taken address into a general dialog.
    if (Number(answer.responseCode) === 200) return form.refuse("email", "emailRegistered");
    if (Number(answer.responseCode) !== 100) return showRefusal(answer);
    // The const assertion keeps the ids and the mark as literal types instead of widening them to
    // string.
    const dialog = { id: "account-modal", textId: "lblMsgSendSuccess", mark: "done" } as const;
    void showDialog({ ...dialog, message: say("thanks"), hint: passwordByMail() });
  }

  // Not "new-password": a password manager would store a password that opens nothing.
  const secret = { form, visible, onVisibilityChange, required: false, autoComplete: "off" };
  // Serves as both label and placeholder of the number field.
  const number = say("contactNumber");
  return (
    <Step title={say("signUp")} onSubmit={onSignUp}>
      <Field form={form} name="firstName" placeholder={say("firstName")} autoFocus />
      <Field form={form} name="middleName" placeholder={say("middleName")} />
      <Field form={form} name="lastName" placeholder={say("lastName")} />
      <Field form={form} name="mobile" type="tel" label={number} placeholder={number} maxLength={undefined} />
      <Field form={form} name="email" placeholder={say("email")} />
      <SecretField {...secret} name="password" placeholder={say("password")} description={passwordByMail()} />
      <SecretField {...secret} name="confirmation" placeholder={dots} />
      <Checkbox
        className={classes.consent}
        size="md"
        label={
          <LegalLink to="terms">
            {textUnlessEnglish("signUp_termsAndConditions", "Terms and Conditions")}
          </LegalLink>
        }
      />
      <StepButtons main={say("signUp")} />
      <HaveAccount link={say("signIn")} />
    </Step>
  );
}
