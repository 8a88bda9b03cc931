import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import type { Request } from "../../../../contract/subjects";
import { confirm } from "../../../common/screen/dialogs";
import { text } from "../../../common/texts/labels";
import classes from "../steps/credentials.module.css";
import { MailboxCode } from "../steps/mailbox-code";
import { type Mailbox, useMailboxStep } from "../steps/mailbox-step";
import { PasswordField, type PasswordForm, UserNameField, usePasswords } from "../steps/password-fields";
import { registrationQuestion } from "../steps/requests";
import { SecurityQuestions, useSecurityQuestions } from "../steps/security-questions";
import { Step, StepButtons } from "../steps/step";

export type Answers = Request<"restAdminWsUrl", "changePassword">["questionAnswerList"];

/** An account that gets its first password. */
export interface NewAccount {
  loginName: string;
  asksQuestions: boolean;
  /** It must be proved. */
  mailbox: Mailbox;
  /** "unproved" where the proof of the mailbox has run out meanwhile; false where all else has been told. */
  open(form: PasswordForm, answers?: Answers): Promise<boolean | "unproved">;
}

interface Props {
  account: NewAccount;
  /** The last step of a registration, where the form comes before, and making the account is confirmed. */
  isRegistration?: boolean;
  title: string;
  /** Whose account it is: relatives may share a mailbox. */
  owner?: string;
  note?: ReactNode;
}

export function FirstPassword({ account, isRegistration, title, owner, note }: Props) {
  const { loginName, asksQuestions, mailbox, open } = account;
  const form = usePasswords("registration", loginName);
  const questions = useSecurityQuestions(asksQuestions);
  const code = useMailboxStep(mailbox, openAccount);

  async function openAccount() {
    code.setOpen(false);
    // A reload while the code was looked up has emptied them.
    if (form.validate().hasErrors || (asksQuestions && questions.validate().hasErrors)) return;
    const isOpen = await open(form, asksQuestions ? questions.values : undefined);
    if (isOpen === "unproved") await code.prove();
    else if (isOpen) form.reset();
  }
  async function onSaveInfo() {
    if (!form.validate().hasErrors && (!isRegistration || (await confirm(registrationQuestion()))))
      await openAccount();
  }

  if (code.isOpen)
    return <MailboxCode mailbox={mailbox} onVerified={openAccount} onBack={() => code.setOpen(false)} />;
  return (
    <Step title={title} onBack={isRegistration ? () => history.back() : undefined} onSubmit={onSaveInfo}>
      {owner && <strong>{owner}</strong>}
      <UserNameField form={form} />
      <PasswordField form={form} field="newPassword" />
      <PasswordField form={form} field="confirmPassword" />
      <div id="QuestionsListVal" className={classes.step} hidden={!asksQuestions}>
        <SecurityQuestions form={questions} />
      </div>
      {note && <p>{note}</p>}
      <StepButtons
        main={
          isRegistration ? text("createaccount_headertitle", "Create Account") : text("default_save", "Save")
        }
      >
        {isRegistration && (
          <Button
            variant="default"
            size="md"
            onClick={() => form.setValues({ newPassword: "", confirmPassword: "" })}
          >
            {text("default_reset", "Reset")}
          </Button>
        )}
      </StepButtons>
    </Step>
  );
}
