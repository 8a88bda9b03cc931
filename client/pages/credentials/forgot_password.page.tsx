/*
 * Leads through the recovery of a password on a single page. The name is entered first, then a
 * mailed code proves the mailbox, and only then is forgotPassword requested. That request either
 * has the password mailed or leads to two security questions. Which step shows follows from the
 * state: questions come before the code, and the code before the name form.
 */
import { Button, TextInput } from "@mantine/core";
import { useState } from "react";
import type { Envelope } from "../../../contract/endpoint";
import { useKept, useKeptStep } from "../../common/kept";
import { text, textUnlessEnglish } from "../../common/labels";
import { accepted } from "../../common/request";
import { noteAccount } from "../../common/user";
import { callOtpService, MailboxCode } from "./mailbox-code";
import { RecoveryQuestions } from "./recovery-questions";
import { recoveryRefusal } from "./recovery-texts";
import { openEntryPageAfter, send, sessionLanguage, showResult } from "./requests";
import { type Question, questionsOf } from "./security-questions";
import { asTyped, BackToLogin, fieldMessage, HaveAccount, Step, StepButtons } from "./step";
import { ifKeptHere, openFirstStep } from "./visitor-page";

function showRefusal(answer: Envelope) {
  const unknown = text("forgotpass_email_failuarMessage", "Please enter valid username/email id");
  void showResult(recoveryRefusal(answer, "ldapForgotPassword", unknown));
}

/**
 * Gives a pair only if there are exactly two questions. Undefined means that there is nothing to
 * ask; apart from a missing answer, the person has then been shown a message.
 */
async function wsgetQuestionsbyUserName(loginName: string): Promise<[Question, Question] | undefined> {
  const answer = await send("restAdminWsUrl", "getKBAQuestionListByUserName", {
    loginName,
    languageId: sessionLanguage(),
  });
  if (!answer) return undefined;
  if (!accepted(answer)) return void showRefusal(answer);
  const [first, second, ...more] = questionsOf(answer);
  // With three questions, `more` holds one, so the message appears instead of a form that could
  // send only two answers.
  if (first && second && more.length === 0) return [first, second];
  void showResult(text("passwordByEmail", "Get password by Email."));
}

/** Has the password mailed, or gives the questions that must be answered first. */
async function wsForgotPassword(loginName: string, onMailed: () => void) {
  // From the link of a welcome mail: it names the organisation.
  const accountId = new URLSearchParams(location.search).get("account") ?? undefined;
  const request = { loginName, languageId: sessionLanguage(), accountId };
  const answer = await send("restAdminWsUrl", "forgotPassword", request);
  if (!answer) return undefined;
  // Must stand before the next test, which treats everything but 100 as a refusal.
  if (Number(answer.responseCode) === 101) return wsgetQuestionsbyUserName(loginName);
  if (Number(answer.responseCode) !== 100) return void showRefusal(answer);
  void showResult(text("credentials_passwordMailed", "Password has been emailed to you."), "done");
  noteAccount();
  // Empties the name while the message is still up; the entry page follows after the delay.
  onMailed();
  openEntryPageAfter(1500);
}

function ForgottenPassword() {
  const [name, setName] = useKept("name", "");
  const [message, setMessage] = useState("");
  const [awaitsCode, setAwaitsCode] = useKeptStep(name);
  const [asked, setAsked] = useKept<{ loginName: string; questions: [Question, Question] } | null>(
    "asked",
    null,
  );

  async function funForgotPassword() {
    setMessage(name ? "" : text("forgotpass_validationpleseenteruname", "Please enter username/email id."));
    // With an empty name only the message is set and no code is requested. Otherwise the result of
    // callOtpService decides whether the code step opens.
    if (name) setAwaitsCode(await callOtpService(name, { isRecovery: true }));
  }
  async function recover() {
    // Closes the code step before the request, so that a refusal or a missing answer leaves the
    // person at the name form.
    setAwaitsCode(false);
    const questions = await wsForgotPassword(name, () => setName(""));
    setAsked(questions ? { loginName: name, questions } : null);
  }

  // The code step is already closed when questions are set, so losing the proof leads back to the
  // name form, not to the code.
  if (asked) return <RecoveryQuestions {...asked} onProofLost={() => setAsked(null)} />;
  if (awaitsCode)
    return (
      <MailboxCode name={name} isRecovery onVerified={recover} onBack={() => setAwaitsCode(false)}>
        <BackToLogin />
      </MailboxCode>
    );
  const label = text("default_username_password", "Username/Email id");
  return (
    <Step
      title={textUnlessEnglish("forgotpass_forgotpassword", "FORGOT PASSWORD")}
      titleId="passwordHedingHide"
      onSubmit={funForgotPassword}
    >
      <p>
        {text(
          "credentials_forgotIntro",
          "We will email you a one-time password to make sure that it is you.",
        )}
      </p>
      <TextInput
        id="txtUserName"
        label={label}
        placeholder={label}
        value={name}
        onChange={(event) => setName(event.currentTarget.value)}
        error={fieldMessage("username-error", message)}
        autoFocus
        autoComplete="off"
        maxLength={200}
        size="md"
        {...asTyped}
      />
      <StepButtons>
        <Button type="submit" size="md">
          {text("createaccount_send", "Send")}
        </Button>
      </StepButtons>
      <HaveAccount />
    </Step>
  );
}

openFirstStep(ifKeptHere(ForgottenPassword));
