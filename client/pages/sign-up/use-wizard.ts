import { useState } from "react";
import { mailboxUnproved } from "../../../contract/code-step";
import type { Envelope } from "../../../contract/endpoint";
import { track } from "../../common/analytics";
import { outdatePages } from "../../common/signed-in/across-tabs";
import { usePageState } from "../../common/typed/page-state";
import { offerOwnAccount, send, sessionLanguage, useMailboxStep } from "../credentials/shared";
import { useClientCode } from "./client-code";
import { browserZone, homeCountry } from "./country";
import { useSignUpForm } from "./fields";
import type { WizardLink } from "./links";
import { type Fault, faultOf, showRefusal, signup } from "./requests";
import { type Values, wizardRules } from "./rules";
import { say } from "./texts";

/** Sent by every earlier client, and not read by the service. */
const fixedDetails = {
  gender: "M",
  language: "EN",
  address1: "Texas",
  address2: "Texas",
  city: "Texas",
  state: "Texas",
};

function getRegister(values: Values, country: string, registerType: WizardLink["registerType"]) {
  const { email: emailId, company: companyName, firstName, lastName, password } = values;
  return send("registrationWsUrl", "register", {
    emailId,
    companyName,
    firstName,
    lastName,
    mobileNumber: 8888888888,
    password,
    country,
    timeZone: browserZone(),
    languageId: sessionLanguage(),
    registerType,
    ...fixedDetails,
  });
}

const onSignUp = (
  { firstName, lastName, email, password: userLoginPassword }: Values,
  { vclientCode, projectId }: WizardLink,
) =>
  signup(
    { firstName, lastName, email, userLoginPassword, cellPhone: "9999999999" },
    { vclientCode, projectId },
  );

/**
 * The field that is taken, or "free". An address counts as taken only in a browser that has proved it. Whoever joins an
 * organisation may have an account in another one.
 */
async function validCompEmlVal(
  { company: companyName, email: emailId, firstName, lastName, password }: Values,
  isJoining: boolean,
): Promise<{ fault: Fault; answer: Envelope } | "free" | undefined> {
  const asked = { emailId, companyName, firstName, lastName, password };
  const answer = await send("registrationWsUrl", "validforcompnameemail", asked);
  if (!answer) return undefined;
  if (Number(answer.responseCode) !== 201 || !answer.validCompEmailDetails) {
    const fault = faultOf(answer);
    return fault ? { fault, answer } : showRefusal(answer);
  }
  const { companyname, emailid } = answer.validCompEmailDetails;
  if (emailid && !isJoining) return { fault: ["email", "emailTaken"], answer };
  if (companyname && !isJoining) return { fault: ["company", "companyTaken"], answer };
  return "free";
}

/** The way from the form through the mailed code to the welcome. */
export function useWizard(link: WizardLink) {
  const { vclientCode, registerType } = link;
  const form = useSignUpForm(wizardRules);
  const { mode, check } = useClientCode(vclientCode);
  const [country, setCountry] = usePageState("country", homeCountry());
  const step = useMailboxStep({ name: form.values.email }, finish);
  const [isWelcome, setWelcome] = useState(false);
  // The proof may run out while the visitor reads a dialog; the service then mails a link.
  const [awaitsLink, setAwaitsLink] = useState(false);
  // A refusal leaves the proof of the mailbox unspent, so a corrected form needs no second code.
  const [provedAddress, setProvedAddress] = usePageState("provedAddress", "");
  const isJoining = mode === "stakeholder";
  const values = isJoining ? { ...form.values, company: vclientCode } : form.values;

  function refuse(fault: Fault, refusal: Envelope) {
    form.refuse(...fault);
    if (fault[0] === "email") void offerOwnAccount(values.email, refusal);
  }

  function tellRefusal(refusal: Envelope) {
    const code = Number(refusal.responseCode);
    const fault = faultOf(refusal);
    if (fault) return refuse(fault, refusal);
    if (code !== mailboxUnproved) return showRefusal(refusal);
    setProvedAddress("");
    return step.prove();
  }

  async function finish() {
    setProvedAddress(values.email);
    step.setOpen(false);
    // A reload while the code was looked up has emptied the passwords.
    if (form.check(values).length > 0) return;
    const answer = await (isJoining ? onSignUp(values, link) : getRegister(values, country, registerType));
    if (!answer) return;
    if (Number(answer.responseCode) !== (isJoining ? 100 : 201)) return tellRefusal(answer);
    outdatePages();
    form.empty();
    setAwaitsLink("awaitsLink" in answer && answer.awaitsLink === true);
    setWelcome(true);
  }

  async function createAccount() {
    const failed = form.check(values);
    for (const [, , message] of failed) track("signupPageCheckFailed", { "Signup error type": say(message) });
    if (failed.length > 0) return;
    // After a lost answer the account may exist, and would count as taken. The service knows the repeated request.
    if (provedAddress === values.email) return finish();
    const found = await validCompEmlVal(values, isJoining);
    if (!found) return;
    if (found !== "free") {
      track("signupPageCreateAccountAPIFailed", { Error: say(found.fault[1]) });
      return refuse(found.fault, found.answer);
    }
    track("signupPageCreateAccountAPISuccess");
    const isSent = await step.prove();
    track(isSent ? "signupPageCreateSendOTPAPISuccess" : "signupPageCreateSendOTPAPIFailed");
  }

  return {
    form: { ...form, values },
    mode,
    check,
    country,
    setCountry,
    view: isWelcome ? ("welcome" as const) : step.isOpen ? ("code" as const) : ("form" as const),
    awaitsLink,
    createAccount,
    finish,
    closeCode: () => step.setOpen(false),
  };
}
export type Wizard = ReturnType<typeof useWizard>;
