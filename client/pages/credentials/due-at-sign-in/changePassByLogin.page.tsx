/*
 * Changes a password by login name in two steps on one page: first the name and passwords, then
 * the security questions. The outer component owns both forms, so what was typed survives going
 * back and forth between the steps. Moving on requires the service to confirm that the login name
 * and current password match; the final save sends passwords and answers together in one request.
 */
import { Button } from "@mantine/core";
import { useState } from "react";
import { refusalText } from "../../../common/request/answer-texts";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import classes from "../steps/credentials.module.css";
import { validateCreatePassword } from "../steps/password-checks";
import {
  errorsOf,
  PasswordField,
  type PasswordForm,
  UserNameField,
  usePasswords,
} from "../steps/password-fields";
import { changeRefusal, databaseException, passwordChanged, wrongPassword } from "../steps/password-texts";
import { openEntryPage, openEntryPageAfter, send, sessionLanguage, showMessage } from "../steps/requests";
import { SecurityQuestions, useSecurityQuestions } from "../steps/security-questions";
import { Step, StepButtons } from "../steps/step";
import { StrengthMeter } from "../steps/strength-meter";
import { ifManagedHere, openLaterStep } from "../steps/visitor-page";

/**
 * Read before the next line empties the entry, so the name fills in the form for this visit only
 * and a reload starts without it.
 */
const firstUserName = session.get("firstUserName") ?? "";
session.set("firstUserName", "");

async function wsCheckLoginNameandPassword({ values: { loginName, oldPassword } }: PasswordForm) {
  const answer = await send("restAdminWsUrl", "checkUsernameAndOldPasswordMatch", { loginName, oldPassword });
  if (!answer) return false;
  if (Number(answer.responseCode) === 100) return true;
  // Code 297 covers two cases that validUser tells apart: with it the password was wrong, without
  // it the message asks for the name.
  const texts = {
    297: answer.validUser ? wrongPassword() : text("createaccount_validusername", "Please enter your name."),
    200: text("default_norecordsfount", "No Records Found"),
    refused: databaseException(),
  };
  void showMessage(refusalText(answer, texts));
  return false;
}

async function wsGeneratePassword(form: PasswordForm) {
  const fault = validateCreatePassword(form.variant, form.values);
  // Called before the fault is tested, so errors left by an earlier try are replaced even when
  // there is no fault this time.
  form.setErrors(errorsOf(fault));
  if (fault) return;
  const { loginName, oldPassword } = form.values;
  const answer = await send("restAdminWsUrl", "generatePassword", { loginName, oldPassword });
  // Both fields get the generated password, so the confirmation matches without being typed. An
  // answer without a password is explained to the person; a missing answer shows nothing here.
  if (answer?.newPassword)
    form.setValues({ newPassword: answer.newPassword, confirmPassword: answer.newPassword });
  else if (answer) void showMessage(changeRefusal(answer));
}

function PasswordPanel({ form, onChecked }: { form: PasswordForm; onChecked(): void }) {
  // Stops at the first part that fails: the service is asked only about input that passed the
  // form's own check, and the questions appear only after the service has agreed.
  const nextQuestionPage = async () =>
    !form.validate().hasErrors && (await wsCheckLoginNameandPassword(form)) && onChecked();
  return (
    <Step
      id="passwordResetDiv"
      title={text("default_changepassword", "Change Password")}
      titleId="passwordResetHeadingDiv"
      onBack={openEntryPage}
      onSubmit={nextQuestionPage}
    >
      <UserNameField form={form} />
      <PasswordField form={form} field="oldPassword" />
      <div>
        <StrengthMeter typed={form.values}>
          <PasswordField form={form} field="newPassword" />
        </StrengthMeter>
        <Button
          variant="transparent"
          size="compact-md"
          className={classes.link}
          mt={4}
          onClick={() => wsGeneratePassword(form)}
        >
          {text("default_createpassword", "Create Password")}
        </Button>
      </div>
      <PasswordField form={form} field="confirmPassword" />
      <StepButtons main={text("default_next", "Next")} />
    </Step>
  );
}

function ChangeByLogin() {
  // The hooks stand above the early return further down, because React needs the same hooks in the
  // same order on each render, whichever step is showing.
  const form = usePasswords("byLogin", firstUserName);
  const questions = useSecurityQuestions();
  const [showsQuestions, setShowsQuestions] = useState(false);
  const backToPassword = () => setShowsQuestions(false);

  async function funChangeCreatePassword() {
    if (form.validate().hasErrors || questions.validate().hasErrors) return;
    const request = { ...form.values, languageId: sessionLanguage(), questionAnswerList: questions.values };
    const answer = await send("restAdminWsUrl", "changePasswordOld", request);
    if (!answer) return;
    if (Number(answer.responseCode) !== 100) {
      // A refusal can concern the passwords, whose fields are drawn only in the first step, so
      // that step comes back before the refusal is shown.
      backToPassword();
      // The message appears only if isRefused has not dealt with the answer itself.
      return form.isRefused(answer) || showMessage(changeRefusal(answer));
    }
    // Not awaited: the form is reset at once, and the entry page follows after the delay given
    // below whether or not the message has been closed.
    void showMessage(passwordChanged(), "done");
    form.reset();
    openEntryPageAfter(1000);
  }

  if (!showsQuestions) return <PasswordPanel form={form} onChecked={() => setShowsQuestions(true)} />;
  return (
    <Step
      id="questionAnswerDiv"
      title={text("lblQuestionAnswer", "Question Answer for Password Recovery")}
      onBack={backToPassword}
      onSubmit={funChangeCreatePassword}
    >
      <SecurityQuestions form={questions} />
      <StepButtons main={text("default_save", "Save")} />
    </Step>
  );
}

openLaterStep(ifManagedHere(ChangeByLogin));
