/*
 * Leads the holder of an invite code from typed details to the password page. Submitting checks
 * the fields, then the user name with the service, stores the details in the tab and has the
 * mailbox proved. Only after that is the service asked whether the address is free, and a yes
 * opens the password page. The two registration pages share this form and differ in the props they
 * pass.
 */
import { Button } from "@mantine/core";
import { plainAddress } from "../../../../contract/contact-rules";
import { useService } from "../../../common/request/use-service";
import { leaveFor, whileBusy } from "../../../common/screen/busy";
import { text } from "../../../common/texts/labels";
import { MailboxCode } from "../steps/mailbox-code";
import { useMailboxStep } from "../steps/mailbox-step";
import { sessionLanguage } from "../steps/requests";
import { Step, StepButtons } from "../steps/step";
import { handOn } from "./hand-over";
import { InviteeFields } from "./invitee-fields";
import { type Invitee, type Required, useInviteeForm } from "./invitee-form";

interface Props {
  inviteCode: string;
  title: string;
  submitLabel: string;
  /**
   * Also decides whether the user type select is shown: it appears only if `gradeId` is in the
   * list.
   */
  required: Required[];
  hasMiddleName?: boolean;
  hasReset?: boolean;
  /** The page in front. */
  back: string;
  /** What the password page gets. `gradeId` is the user type of the code. */
  handedOn(typed: Invitee, gradeId?: string): Record<string, string>;
}

/** The form for the holder of an invite code. It leads to the password page by way of a mailed code. */
export function RegistrationForm({ inviteCode, title, submitLabel, required, back, ...props }: Props) {
  const form = useInviteeForm(required);
  // Built anew on each render, so it follows the address as it is typed.
  const mailbox = { name: plainAddress(form.values.email), inviteCode };
  const step = useMailboxStep(mailbox, goOn);
  const request = { inviteCode, languageId: sessionLanguage() };
  // Loaded even where no select is shown, because the key of the first type is passed to
  // `handedOn`.
  const userTypes = useService("restAdminWsUrl", "getGradesByInviteCode", request, { anonymous: true });

  /** Only the owner of a mailbox is told that it has an account. */
  async function goOn() {
    // Closes the code step first, so that a refusal of the address appears at its field in the
    // visible form.
    step.setOpen(false);
    if (await form.isEmailFree(inviteCode)) leaveFor("createPassword");
  }
  async function validateEmailID() {
    // The checks that need no service come first. A name already found free when its field was
    // left is not asked about again.
    if (form.validate().hasErrors || !(await whileBusy(form.validateUserName))) return;
    // Has to happen before the mailbox is proved, since `goOn` leaves for the password page, which
    // reads these details from the tab's store.
    handOn(props.handedOn(form.values, userTypes.data?.grade[0]?.key));
    await step.prove();
  }

  // The code form takes the place of the fields, but their values live in the hook above, so going
  // back shows them as typed.
  if (step.isOpen)
    return (
      <MailboxCode mailbox={mailbox} onVerified={goOn} onBack={() => step.setOpen(false)}>
        <p>
          {text(
            "credentials_whyCode",
            "If you forget your password, a new one is emailed to this address. Please confirm that it is yours.",
          )}
        </p>
      </MailboxCode>
    );
  return (
    <Step
      title={title}
      titleId="lblSelfRegisteration"
      onBack={() => leaveFor(back)}
      onSubmit={validateEmailID}
    >
      <InviteeFields
        form={form}
        hasMiddleName={props.hasMiddleName}
        userTypes={required.includes("gradeId") ? userTypes : undefined}
      />
      <StepButtons main={submitLabel} id="lblCreateAccountBtn">
        {props.hasReset && (
          <Button variant="default" size="md" onClick={form.empty}>
            {text("default_reset", "Reset")}
          </Button>
        )}
      </StepButtons>
    </Step>
  );
}
