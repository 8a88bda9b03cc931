/*
 * Offers two ways of importing users from a workbook, both built on `ImportForm`, which checks the
 * input, asks for confirmation and then calls the `send` it was given. `ListImport` gets its
 * result in the answer and shows row by row what was left out. `BackgroundImport` only learns that
 * the upload has started, and so asks for addresses to mail the outcome to. Both build their
 * request with `uploadBody`.
 */
import { Button } from "@mantine/core";
import { type ReactNode, useState } from "react";
import type { Envelope } from "../../../contract/endpoint";
import { unknownCompany } from "../../../contract/member-rules";
import { asOperation } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { currentUser, requestContext } from "../../common/signed-in/user";
import { session } from "../../common/stores";
import { text } from "../../common/texts/labels";
import { AsyncButton } from "../../parts/async-button";
import { openFile } from "../../parts/download";
import { FormButtons } from "../../parts/form/record-form";
import {
  confirmUpload,
  EmailChips,
  noEmails,
  WorkbookField,
  workbookBody,
  workbookFault,
} from "../../parts/import";
import { TemplateLink } from "../lookup-lists/shared";
import { administration, mailsWait, saveOptions, showDone, showError, showNotice } from "./messages";
import classes from "./people.module.css";

/**
 * The order of the spreads matters: a field of the request context replaces one of the same name
 * from the workbook. The company is the first of the session's client list, or else the signed-in
 * user's own, while a missing project is sent as null.
 */
async function uploadBody(file: File, emailList: string) {
  return {
    ...(await workbookBody(file)),
    dtsId: 0,
    ...requestContext(),
    emailList,
    uploadType: "BulkUpload",
    clientName:
      session.read<{ clientName: string }[]>("clientList")?.[0]?.clientName ?? currentUser().clientName,
    projectName: session.read<{ projectName: string }[]>("projectList")?.[0]?.projectName ?? null,
  };
}

const movesPeople = () =>
  text(
    "people_importMoves",
    "People whose only row names another company move there, and get a message about it.",
  );

interface Props {
  templateLink: ReactNode;
  /** Asks for the addresses that are mailed the outcome. */
  hasRecipients?: boolean;
  send(file: File, emailList: string): Promise<unknown>;
}

function ImportForm({ templateLink, hasRecipients, send }: Props) {
  const [file, setFile] = useState<File>();
  const [emails, setEmails] = useState(noEmails);
  const resetFields = () => {
    setFile(undefined);
    setEmails(noEmails);
  };
  const onUpload = async () => {
    // Finished chips win and are joined by commas, so two chips give "a,b". Text still in the
    // input counts only when there is no chip at all.
    const emailList = emails.chips.join() || emails.typed;
    // Addresses are checked only once a file is chosen. Before that, or when they are not needed,
    // `workbookFault` has the say.
    const fault =
      file && hasRecipients && !emailList
        ? text("people_recipientInvalid", "Please enter a valid Email Id")
        : workbookFault(file);
    // The test for `!file` also tells TypeScript that a file exists in the lines below.
    if (fault || !file) return showNotice(fault ?? "", "alert", 5000);
    // `file` and `emailList` belong to this render, so emptying the fields does not change what is
    // sent. Nothing is sent unless the confirmation is given.
    if (await confirmUpload(resetFields, movesPeople())) await send(file, emailList);
  };
  // The first of the six texts is the heading and the other five are the notes. A text without a
  // label is empty and leaves a blank line.
  const [heading, ...notes] = ([0, 1, 2, 3, 4, 5] as const).map((line) =>
    text(`userlist_bulkinstuction${line}`, ""),
  );
  return (
    <div className={classes.stack}>
      {templateLink}
      <WorkbookField id="bulkfileInput" file={file} onChange={setFile} />
      {hasRecipients && <EmailChips id="recipient_email" value={emails} onChange={setEmails} />}
      <FormButtons>
        <Button variant="default" onClick={resetFields}>
          {text("default_reset", "Reset")}
        </Button>
        <AsyncButton onClick={onUpload}>{text("default_upload", "Upload")}</AsyncButton>
      </FormButtons>
      <div className={classes.notes}>
        <strong>{heading}</strong>
        {notes.join("\n")}
      </div>
    </div>
  );
}

/** What was left out stays on the screen until it has been read. */
function showImportResult(
  message: string,
  answer?: Envelope & { faults?: string[]; moves?: string[]; daysToWait?: number },
) {
  // An answer may lack any of these lists, and there may be no answer at all. The defaults make
  // both cases look like "nothing to remark".
  const { faults = [], moves = [], daysToWait } = answer ?? {};
  const notImported = text("people_notImported", "These rows were not imported:");
  const remarks = text("people_importRemarks", "Imported, but please note:");
  const parts = [
    faults.length > 0 && [notImported, ...faults],
    moves.length > 0 && [remarks, ...moves],
    mailsWait(daysToWait),
  ];
  // Each part becomes a block of lines, with a blank line between blocks. A fault "Row 3" gives
  // the heading "These rows were not imported:" with "Row 3" below it. `flat` lets a single string
  // pass as a block of one line.
  const hint = parts
    .filter(Boolean)
    .map((part) => [part].flat().join("\n"))
    .join("\n\n");
  // Rows left out make it an error whatever the response code says. Remarks and waiting mails
  // alone still count as done.
  if (hint) return faults.length > 0 ? showError(message, hint) : showDone(message, hint);
  // With nothing to remark the code decides. The service's own message is added only for code
  // 1000.
  return answer?.responseCode === 100
    ? showNotice(message)
    : showError(message, answer?.responseCode === 1000 ? answer.responseMessage : undefined);
}

/** Of the user list: the rows are in when it is answered. */
export function ListImport({ onClose }: { onClose(): void }) {
  const { emailId, regType } = currentUser();
  // There is no field for recipients here, so the signed-in user's own address is sent, or an
  // empty text if there is none.
  const send = async (file: File) =>
    save(
      administration,
      "importBulkUser",
      { ...(await uploadBody(file, emailId ?? "")), regType },
      {
        ...asOperation(" importDataWithDts", {
          100: text("default_fileuploadsuccessfuly", "File uploaded successfully."),
          1000: text("people_wrongFile", "You have uploaded wrong file, Please follow standard template."),
          1001: ({ responseMessage }) => unknownCompany(responseMessage),
          refused: text("default_filenotuploadsuccessfully", "File is not uploaded successfully."),
        }),
        notify: showImportResult,
        // Any answer closes the form, a refusal included. Without an answer it stays open with the
        // file still chosen.
        onSettled: (answer) => answer && onClose(),
      },
    );
  // The template is opened only if its address begins with "http:" or "https:". For any other
  // value the click opens nothing.
  const templateLink = (
    <TemplateLink
      name="User_SelfRegistration.xlsx"
      label={text("default_downloadimporttemplate", "Download Import Template")}
      title={text("default_downloadimporttemplate", "Download Import Template")}
      regType={regType}
      onDownload={({ fileUrl }) => /^https?:/.test(fileUrl) && openFile(fileUrl)}
    />
  );
  return <ImportForm templateLink={templateLink} send={send} />;
}

/** Of the page `bulkUpload`: the rows go in afterwards, and the outcome is mailed. */
export function BackgroundImport({ onClose }: { onClose(): void }) {
  const started = text(
    "default_bulkImport",
    "File upload is in progress, status will be notified through email",
  );
  // Code 100 means here that the upload was accepted, not that the rows are in, hence the text
  // about progress.
  const send = async (file: File, emailList: string) =>
    save(administration, "sftpBulkUpload", await uploadBody(file, emailList), {
      ...saveOptions("sftpBulkUpload", { 100: started }),
      onSettled: (answer) => answer && onClose(),
    });
  const templateLink = (
    <TemplateLink name="Employee_Data.xlsx" label="Download Import Template(s)" title="Download Templates" />
  );
  return <ImportForm templateLink={templateLink} hasRecipients send={send} />;
}
