/*
 * Lets somebody choose a first password, together with security questions where the registration
 * asks for them. The registration comes from records or, failing that, from keys; either source
 * gives the login name, whether questions are asked, and the function that creates the account. It
 * is resolved once while the page loads, after resumeRegistration has run, and the form then works
 * with those fixed values.
 */
import { Button } from "@mantine/core";
import { checkValid } from "../../common/guards";
import { text } from "../../common/labels";
import { session } from "../../common/stores";
import { registrationByKeys, registrationByRecords } from "./create-account-requests";
import classes from "./credentials.module.css";
import { resumeRegistration } from "./invite";
import { PasswordField, UserNameField, usePasswords } from "./password-fields";
import { confirmRegistration } from "./requests";
import { SecurityQuestions, useSecurityQuestions } from "./security-questions";
import { Step, StepButtons } from "./step";
import { openLaterStep } from "./visitor-page";

resumeRegistration();
const byRecords = registrationByRecords();
const { loginName, asksQuestions, create } = byRecords ?? registrationByKeys();

function FirstPassword() {
  const form = usePasswords("registration", loginName);
  const questions = useSecurityQuestions({ isAsked: asksQuestions });

  async function onSaveInfo() {
    if (!form.validate() || !(await confirmRegistration())) return;
    if (asksQuestions && !questions.validateQuestionAnswers()) return;
    // The answers go along only where questions are asked. The fields are reset only after a
    // successful create, so a failed one leaves the typed passwords in place.
    if (await create(form.values, asksQuestions ? questions.record : undefined)) form.resetFields();
  }

  return (
    <Step
      title={text("default_createpassword", "Create Password")}
      onBack={() => history.back()}
      onSubmit={onSaveInfo}
    >
      <UserNameField form={form} />
      <PasswordField form={form} field="newPassword" />
      <PasswordField form={form} field="confirmPassword" />
      <div id="QuestionsListVal" className={classes.step} hidden={!questions.questions && !questions.faultAt}>
        <SecurityQuestions form={questions} />
      </div>
      <StepButtons>
        <Button
          variant="default"
          size="md"
          onClick={() => form.change({ newPassword: "", confirmPassword: "" })}
        >
          {text("default_reset", "Reset")}
        </Button>
        <Button type="submit" size="md">
          {text("createaccount_headertitle", "Create Account")}
        </Button>
      </StepButtons>
    </Step>
  );
}

// A registration from records opens the step directly, while one from keys has to pass checkValid
// first. If it does not pass, no step is opened here and firstUserName keeps its value.
if (byRecords || checkValid()) {
  session.set("firstUserName", "");
  openLaterStep(FirstPassword);
}
