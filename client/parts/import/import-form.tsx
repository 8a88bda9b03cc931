import { Button } from "@mantine/core";
import { type ReactNode, useState } from "react";
import { plainAddress } from "../../../contract/contact-rules";
import { confirmation, onShowMsgDialog, showDialog } from "../../common/screen/dialogs";
import { text } from "../../common/texts/labels";
import { IsValidEmail } from "../../common/typed/validators";
import { AsyncButton } from "../busy-button";
import { Fields, FormButtons } from "../form/record-form";
import { EmailChips, noEmails } from "./email-chips";
import { WorkbookField, workbookFault } from "./workbook-field";

interface Props {
  /** Leads to the workbook that people fill in. */
  template: ReactNode;
  fileId: string;
  /** The id of the field for the addresses that are mailed the outcome. Without it there is none. */
  recipientsId?: string;
  /** What to know before the upload. */
  hint?: string;
  /** The addresses are joined by ",". */
  send(file: File, recipients: string): Promise<unknown>;
}

/** No clears the form by `reset`. Escape or a click beside the question keeps what was chosen. */
async function confirmUpload(reset: () => void, hint?: string): Promise<boolean> {
  const answer = await showDialog({
    ...confirmation(text("import_ask", "Do you want to upload the selected file?")),
    hint,
    buttons: { no: text("default_no", "No"), yes: text("default_yes", "Yes") },
  });
  if (answer === "no") reset();
  return answer === "yes";
}

/** Takes a workbook to the service. What was chosen stays until the dialog around it is closed. */
export function ImportForm({ template, fileId, recipientsId, hint, send }: Props) {
  const [file, setFile] = useState<File>();
  const [emails, setEmails] = useState(noEmails);
  const reset = () => {
    setFile(undefined);
    setEmails(noEmails);
  };
  const onUpload = async () => {
    const recipients = [...emails.chips, plainAddress(emails.typed)].filter(Boolean);
    const isAddressed = !recipientsId || (recipients.length > 0 && recipients.every(IsValidEmail));
    const fault =
      workbookFault(file) ??
      (isAddressed ? undefined : text("import_recipientInvalid", "Please enter a valid Email Id"));
    if (!file || fault) return onShowMsgDialog(fault ?? "");
    if (await confirmUpload(reset, hint)) await send(file, recipients.join());
  };
  return (
    <>
      <Fields>
        {template}
        <WorkbookField id={fileId} file={file} onChange={setFile} />
        {recipientsId && <EmailChips id={recipientsId} value={emails} onChange={setEmails} />}
      </Fields>
      <FormButtons>
        <Button variant="default" onClick={reset}>
          {text("default_reset", "Reset")}
        </Button>
        <AsyncButton onClick={onUpload}>{text("default_upload", "Upload")}</AsyncButton>
      </FormButtons>
    </>
  );
}
