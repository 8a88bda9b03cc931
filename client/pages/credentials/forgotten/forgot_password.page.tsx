/*
 * Recovers a password from a name, which is typed here or handed over by another page. useRecovery
 * holds the state: `prove` of the mailbox step comes first, and its success runs `recover`, which
 * requests the password. The outcome is a mail, two questions, a move to the page for a first
 * password, or a refusal over the form. The mailbox step and `asked` together decide what is on
 * view.
 */
import { TextInput } from "@mantine/core";
import { useEffect, useState } from "react";
import { firstPasswordDue, severalOrganisations } from "../../../../contract/code-step";
import { outdatePages } from "../../../common/signed-in/across-tabs";
import { session } from "../../../common/stores";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { usePageState } from "../../../common/typed/page-state";
import { askOrganisation, recoveryStart } from "../../sign-in/shared";
import { type Added, openFirstPassword } from "../first-password/hand-over";
import { MailboxCode } from "../steps/mailbox-code";
import { useMailboxStep } from "../steps/mailbox-step";
import { openEntryPage, send, sessionLanguage, showResult } from "../steps/requests";
import {
  asTyped,
  BackToLogin,
  CodeOfOther,
  fieldMessage,
  HaveAccount,
  Step,
  StepButtons,
} from "../steps/step";
import { openFirstStep } from "../steps/visitor-page";
import { type Asked, loadOwnQuestions, RecoveryQuestions } from "./recovery-questions";
import { showRecoveryRefusal } from "./recovery-texts";

const startName = recoveryStart();
/**
 * Kept outside the component, so that a new render cannot set it again. The effect below clears it
 * after its first run.
 */
let startsAtOnce = Boolean(startName);
const nameBefore = startName || session.get("typedName") || "";

/** Where the mailbox is proved: has the password mailed, or leads to the questions or to a first password. */
async function wsForgotPassword(
  loginName: string,
  accountId?: number,
): Promise<Asked | "mailed" | undefined> {
  const request = { loginName, languageId: sessionLanguage(), accountId };
  const answer = await send("restAdminWsUrl", "forgotPassword", request);
  if (!answer) return undefined;
  const code = Number(answer.responseCode);
  // The name fits accounts of more than one organisation. The same request is repeated with the
  // accountId that was chosen; if nothing was chosen, it ends here without a result.
  if (code === severalOrganisations) {
    const chosen = await askOrganisation(answer.organisations);
    return chosen && wsForgotPassword(loginName, chosen.accountId);
  }
  if (code === firstPasswordDue) return void openFirstPassword(answer as Added);
  // Passes accountId on, so that the questions and the check of the answers concern the account
  // chosen above.
  if (code === 101) return loadOwnQuestions({ loginName, accountId });
  if (code !== 100) return void showRecoveryRefusal(answer);
  outdatePages();
  const mailed = text("credentials_passwordMailed", "Password has been emailed to you.");
  void showResult(mailed, "done").then(openEntryPage);
  return "mailed";
}

function useRecovery() {
  const [name, setName] = usePageState("name", nameBefore);
  const [message, setMessage] = useState("");
  const [asked, setAsked] = usePageState<Asked | null>("asked", null);
  const step = useMailboxStep({ name, isRecovery: true }, recover);

  async function recover() {
    const result = await wsForgotPassword(name);
    // The questions stand over the form as the code did: the way back leads to the form.
    setAsked(typeof result === "object" ? result : null);
    // Only questions keep the step open. For "mailed", `asked` becomes null, the step closes and
    // the name is emptied; after a refusal the name stays for another try.
    step.setOpen(typeof result === "object");
    if (result === "mailed") setName("");
  }
  async function funForgotPassword() {
    // Old questions must go first: with the step open they would be shown in place of the code
    // field.
    setAsked(null);
    setMessage(name ? "" : text("forgotpass_validationpleseenteruname", "Please enter username/email id."));
    if (name) await step.prove();
  }
  // Has no dependency list and so runs after every render; the flag limits the request to the
  // first one.
  useEffect(() => {
    if (startsAtOnce) void funForgotPassword();
    startsAtOnce = false;
  });
  return { name, setName, message, asked, step, recover, funForgotPassword };
}

function ForgottenPassword() {
  const { name, setName, message, asked, step, recover, funForgotPassword } = useRecovery();
  // Needs both conditions, because a lost proof closes the step but leaves `asked` filled.
  if (step.isOpen && asked) return <RecoveryQuestions {...asked} onProofLost={() => step.setOpen(false)} />;
  if (step.isOpen)
    return (
      <MailboxCode
        mailbox={{ name, isRecovery: true }}
        onVerified={recover}
        onBack={() => step.setOpen(false)}
      >
        <CodeOfOther />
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
      <StepButtons main={text("createaccount_send", "Send")} />
      <HaveAccount />
    </Step>
  );
}

openFirstStep(ForgottenPassword);
