import { useState } from "react";
import type { Envelope } from "../../../contract/endpoint";
import { track } from "../../common/analytics";
import { useKept, useKeptStep } from "../../common/kept";
import { session } from "../../common/stores";
import { noteAccount } from "../../common/user";
import { callOtpService, openEntryPage, send, sessionLanguage } from "../credentials/shared";
import { useClientCode } from "./client-code";
import { browserZone, homeCountry } from "./country";
import { useSignUpForm } from "./fields";
import type { WizardLink } from "./links";
import { showRefusal, signup } from "./requests";
import { type FieldName, type Values, wizardRules } from "./rules";
import { say, type TextName } from "./texts";

type Fault = [FieldName, TextName];

function getRegister(values: Values, country: string, registerType: WizardLink["registerType"]) {
  const { email: emailId, company: companyName, firstName, lastName, password } = values;
  const founder = { emailId, companyName, firstName, lastName, mobileNumber: 8888888888, password };
  const place = { address1: "Texas", address2: "Texas", city: "Texas", state: "Texas" };
  const body = {
    ...founder,
    gender: "M",
    country,
    timeZone: browserZone(),
    language: "EN",
    ...place,
    registerType,
  };
  return send("registrationWsUrl", "register", { ...body, languageId: sessionLanguage() });
}

const onSignUp = (
  { firstName, lastName, email, password: userLoginPassword }: Values,
  { vclientCode, projectId }: WizardLink,
) =>
  signup({
    vclientCode,
    projectId,
    poi: {
      firstName,
      middleName: "",
      lastName,
      email,
      gender: "M",
      userLoginPassword,
      cellPhone: "9999999999",
    },
  });

/** Returns the field that is taken, or "free". If both are, `finish` opens the entry page after the code. */
async function validCompEmlVal(
  companyName: string,
  emailId: string,
  isJoining: boolean,
): Promise<Fault | "free" | undefined> {
  const answer = await send("registrationWsUrl", "validforcompnameemail", { emailId, companyName });
  if (!answer) return undefined;
  if (Number(answer.responseCode) !== 201 || !answer.validCompEmailDetails) return showRefusal(answer);
  const { companyname, emailid } = answer.validCompEmailDetails;
  session.set("flagExistsUser", String(emailid));
  if (emailid && (isJoining || !companyname)) return ["email", "emailTaken"];
  if (companyname && !isJoining && !emailid) return ["company", "companyTaken"];
  return "free";
}

const faultsByCode: Record<number, Fault> = {
  200: ["email", "emailRegistered"],
  204: ["company", "companyTaken"],
};

/** The way from the form through the mailed code to the welcome. */
export function useWizard(link: WizardLink) {
  const { vclientCode, registerType } = link;
  const form = useSignUpForm(wizardRules);
  const { mode, check } = useClientCode(vclientCode);
  const [country, setCountry] = useKept("country", homeCountry());
  const [awaitsCode, setAwaitsCode] = useKeptStep(form.values.email);
  const [isWelcome, setWelcome] = useState(false);
  // The proof may run out while the visitor reads a dialog; the service then mails a link.
  const [awaitsLink, setAwaitsLink] = useState(false);
  // A refusal leaves the proof of the mailbox unspent, so a corrected form needs no second code.
  const [provedAddress, setProvedAddress] = useKept("provedAddress", "");
  const [isKnown, setKnown] = useKept("isKnown", false);
  const isJoining = mode === "stakeholder";
  const values = isJoining ? { ...form.values, company: vclientCode } : form.values;

  function returnToForm(refusal?: Envelope) {
    setAwaitsCode(false);
    if (!refusal) return;
    if (Number(refusal.responseCode) === 403) setProvedAddress("");
    const fault = faultsByCode[Number(refusal.responseCode)];
    if (fault) form.refuse(...fault);
    else showRefusal(refusal);
  }

  async function finish() {
    setProvedAddress(values.email);
    if (!isJoining && isKnown) return openEntryPage();
    setAwaitsCode(false);
    // A reload while the code was looked up has emptied the passwords.
    if (form.validate(values).length > 0) return;
    const answer = await (isJoining ? onSignUp(values, link) : getRegister(values, country, registerType));
    if (!answer || Number(answer.responseCode) !== (isJoining ? 100 : 201)) return returnToForm(answer);
    noteAccount();
    form.reset();
    setAwaitsLink("awaitsLink" in answer && answer.awaitsLink === true);
    setWelcome(true);
  }

  async function createAccount() {
    const failed = form.validate(values);
    for (const [, , message] of failed) track("signupPageCheckFailed", { "Signup error type": say(message) });
    if (failed.length > 0) return;
    // After a lost answer the account may exist, and would count as taken. The service knows the repeated request.
    if (provedAddress === values.email) return finish();
    const found = await validCompEmlVal(values.company, values.email, isJoining);
    if (!found) return;
    setKnown(session.get("flagExistsUser") === "true");
    if (found !== "free") {
      track("signupPageCreateAccountAPIFailed", { Error: say(found[1]) });
      return form.refuse(...found);
    }
    track("signupPageCreateAccountAPISuccess");
    const isSent = await callOtpService(values.email);
    track(isSent ? "signupPageCreateSendOTPAPISuccess" : "signupPageCreateSendOTPAPIFailed");
    setAwaitsCode(isSent);
  }

  return {
    form: { ...form, values },
    mode,
    check,
    country,
    setCountry,
    view: isWelcome ? ("welcome" as const) : awaitsCode ? ("code" as const) : ("form" as const),
    awaitsLink,
    createAccount,
    finish,
    returnToForm,
  };
}
export type Wizard = ReturnType<typeof useWizard>;
