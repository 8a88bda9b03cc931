import { leaveFor } from "../../../common/busy";
import { text } from "../../../common/labels";
import { MailboxCode } from "../steps/mailbox-code";
import { useMailboxStep } from "../steps/mailbox-step";
import type { InviteeForm } from "./invitee-form";

/** The way from a registration form to its password page. The service tells who has an account only to its mailbox. */
export function useInviteeMailbox(form: InviteeForm, inviteCode: string) {
  const mailbox = { name: form.values.email.trim(), inviteCode };
  const step = useMailboxStep(mailbox, goOn);
  async function goOn() {
    step.setOpen(false);
    if (await form.isEmailFree(inviteCode)) leaveFor("createPassword");
  }
  const codeForm = step.isOpen && (
    <MailboxCode mailbox={mailbox} onVerified={goOn} onBack={() => step.setOpen(false)}>
      <p>
        {text(
          "credentials_whyCode",
          "A forgotten password will be mailed to this address, so please confirm that it is yours.",
        )}
      </p>
    </MailboxCode>
  );
  return { codeForm, prove: step.prove };
}
