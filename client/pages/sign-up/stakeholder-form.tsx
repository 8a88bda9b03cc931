/*
 * Lets a visitor register with the organisation whose code stands in the address of the page. The
 * code is read once on loading; it picks the first country code and goes along with the request.
 * Fields draws the inputs, while StakeholderForm keeps the dial code and the consent and handles
 * the answer: a fault goes to its field, another refusal to a dialog, and success leads to the
 * thank-you page.
 */
import { Checkbox } from "@mantine/core";
import { useState } from "react";
import { linkedClientName } from "../../../contract/built-in-clients";
import { phoneSigns, withCountryCode } from "../../../contract/contact-rules";
import { leaveFor } from "../../common/screen/busy";
import { session } from "../../common/stores";
import { text } from "../../common/texts/labels";
import { changeOnceTyped } from "../../common/typed/composed-words";
import { usePageState } from "../../common/typed/page-state";
import { LegalLink } from "../../parts/legal-link";
import { HaveAccount, offerOwnAccount, Step, StepButtons } from "../credentials/shared";
import { DialCode } from "./dial-code";
import { dots, Field, SecretField, type SignUpForm, useSignUpForm } from "./fields";
import { readStakeholderLink } from "./links";
import { faultOf, showRefusal, signup } from "./requests";
import { stakeholderRules } from "./rules";
import { Sentence } from "./sentence";
import classes from "./sign-up.module.css";
import { say } from "./texts";
import { linkMailedTo } from "./thanks";

/**
 * Evaluated when the module loads. An address without "=" in its query yields the reader's default
 * code, so the request carries a code even then.
 */
const vclientCode = readStakeholderLink(location.search);
/**
 * Only a starting value: the linked client begins with 91, any other with 1, and the visitor may
 * choose another.
 */
const firstDialCode = vclientCode === linkedClientName ? "91" : "1";

/**
 * The dial code lives in the parent, because the request needs it beside the form values.
 */
interface FieldsProps {
  form: SignUpForm;
  dialCode: string;
  onDialCode(code: string): void;
}

function Fields({ form, dialCode, onDialCode }: FieldsProps) {
  // Freezes the code of the first render. DialCode starts from it and reports later choices
  // through onDialCode; those come back as dialCode but do not change its start.
  const [start] = useState(dialCode);
  return (
    <>
      <div className={classes.pair}>
        <Field form={form} name="firstName" placeholder={say("firstName")} autoFocus />
        <Field form={form} name="lastName" placeholder={say("lastName")} />
      </div>
      <Field
        form={form}
        name="mobile"
        type="tel"
        placeholder={say("mobile")}
        maxLength={200}
        {...changeOnceTyped(phoneSigns, (number) => form.type("mobile", number))}
        inputContainer={(input) => (
          <div className={classes.phone}>
            <DialCode start={start} language={document.documentElement.lang} onChange={onDialCode} />
            {input}
          </div>
        )}
      />
      <Field form={form} name="email" placeholder={say("email")} />
      <SecretField
        form={form}
        name="password"
        placeholder={say("password")}
        description={say("passwordRule")}
      />
      <SecretField form={form} name="confirmation" placeholder={dots} />
    </>
  );
}

/** Joins the organisation of the link in one step; a mailed link then opens the account. */
export function StakeholderForm() {
  const form = useSignUpForm(stakeholderRules);
  const [dialCode, setDialCode] = usePageState("dialCode", firstDialCode);
  // The submit button stays disabled until this is true. The consent is no part of the form rules,
  // so form.check does not look at it.
  const [accepts, setAccepts] = usePageState("agrees", false);

  async function onSignUp() {
    if (form.check().length > 0) return;
    // The password is renamed to the property that the request expects. The confirmation stays
    // behind, having done its work in the check.
    const { firstName, lastName, email, mobile, password: userLoginPassword } = form.values;
    // The rules checked the number as typed; the chosen country code joins it only for the
    // request.
    const cellPhone = withCountryCode(dialCode, mobile);
    const answer = await signup(
      { firstName, lastName, email, userLoginPassword, cellPhone },
      { vclientCode },
    );
    // The reason is on screen already, and the typed values stay for another try.
    if (!answer) return;
    const fault = faultOf(answer);
    // Faults come before the general refusal, so that a registered address or a guessable password
    // is marked at its field instead of in a dialog.
    if (fault) {
      form.refuse(...fault);
      // For an email that is refused, the visitor is also offered the account that may exist;
      // other faults end here with false.
      return fault[0] === "email" && offerOwnAccount(email, answer);
    }
    if (Number(answer.responseCode) !== 100) return showRefusal(answer);
    // Stored before leaving, since the state of this page ends with it and the address is not
    // passed to leaveFor.
    session.set(linkMailedTo, email);
    leaveFor("thankyoustackholder");
  }

  // Built apart from its sentence, so that each translation can place the link where its word
  // order wants it.
  const terms = <LegalLink to="terms">{text("signUp_termsAndConditions", "Terms & Conditions")}</LegalLink>;
  return (
    <Step title={say("signUp")} onSubmit={onSignUp}>
      <Fields form={form} dialCode={dialCode} onDialCode={setDialCode} />
      <Checkbox
        id="chktermscond"
        className={classes.consent}
        size="md"
        label={<Sentence of={text("signUp_accept", "I accept the {terms}")} parts={{ terms }} />}
        checked={accepts}
        onChange={(event) => setAccepts(event.currentTarget.checked)}
      />
      <StepButtons main={say("signUp")} id="signupbutton" disabled={!accepts} />
      <HaveAccount link={say("signIn")} />
    </Step>
  );
}
