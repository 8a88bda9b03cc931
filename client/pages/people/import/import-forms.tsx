/*
 * Provides the two ways to import people from a workbook, both drawn by the same form with the
 * same notes. ListImport sends the rows and reports their outcome at once, including partly
 * imported files, while BackgroundImport only confirms that the upload was taken in. Both build
 * their request with uploadBody and call onClose only when save reports success, so a failed
 * import leaves the form open for another try.
 */
import type { ComponentProps } from "react";
import type { Envelope } from "../../../../contract/endpoint";
import { unknownCompany } from "../../../../contract/member-rules";
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { showDialog, showError } from "../../../common/screen/dialogs";
import { companyName } from "../../../common/signed-in/company";
import { currentUser, requestContext } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { messagesWait } from "../../../common/texts/days";
import { text } from "../../../common/texts/labels";
import { openFile } from "../../../parts/download";
import { ImportForm, workbookBody } from "../../../parts/import";
import { Note } from "../../../parts/note";
import { TemplateLink } from "../../lookup-lists/shared";
import { administration, invitationLanguage, saveOptions, showNotice } from "../messages";
import classes from "../people.module.css";

/**
 * Joins the workbook with the sender's context. Later keys win, so the fixed values below replace
 * any of the same name from workbookBody or requestContext. The client name comes from the first
 * entry of the stored list and falls back to the signed-in user's when the list is missing, empty
 * or has no name.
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
    projectName: companyName() ?? null,
  };
}

/** What the workbook's author should know, below the form. */
function Notes() {
  const [heading, ...notes] = ([0, 1, 2, 3, 4, 5] as const).map((line) =>
    text(`userlist_bulkinstuction${line}`, ""),
  );
  return (
    <div className={classes.notes}>
      <strong>{heading}</strong>
      {notes.join("\n")}
    </div>
  );
}

/**
 * The caller supplies the template, the send function and, if wanted, a recipients field. The file
 * id and hint are left out of the props because both imports must share them.
 */
const PeopleImport = (props: Omit<ComponentProps<typeof ImportForm>, "fileId" | "hint">) => (
  <div className={classes.stack}>
    <ImportForm
      fileId="bulkfileInput"
      hint={[
        text(
          "people_importMoves",
          "Anyone listed only under another company is moved there and gets a message about it.",
        ),
        text(
          "people_importLeaves",
          "People who are not in the file stay active. Set those who have left to inactive.",
        ),
      ].join("\n\n")}
      {...props}
    />
    <Note>{invitationLanguage()}</Note>
    <Notes />
  </div>
);

/** What was left out stays on the screen until it has been read. */
function showImportResult(
  message: string,
  answer?: Envelope & { faults?: string[]; moves?: string[]; daysToWait?: number },
) {
  // The defaults let an answer without lists, or no answer at all, pass through the same steps.
  const { responseCode, responseMessage, faults = [], moves = [], daysToWait } = answer ?? {};
  const notImported = text("people_notImported", "These rows were not imported:");
  const remarks = text("people_importRemarks", "Imported, but please note:");
  // Each entry is a block of the hint or something falsy. With code 100, two faults and no moves,
  // only the heading and its two faults remain, on three lines, followed by the waiting message if
  // there is one.
  const parts = [
    responseCode === 1000 && [responseMessage],
    faults.length > 0 && [notImported, ...faults],
    moves.length > 0 && [remarks, ...moves],
    messagesWait(daysToWait),
  ];
  // Wrapping and flattening treats a single string and a list of lines alike. Lines within a block
  // are separated by one break, blocks by an empty line.
  const hint = parts
    .filter(Boolean)
    .map((part) => [part].flat().join("\n"))
    .join("\n\n");
  // Any code but 100 is an error, and so is a missing answer, whose code is undefined.
  if (responseCode !== 100) return showError(message, hint);
  // Neither a success nor a failure: some rows are in, others are not.
  return faults.length > 0 ? showDialog({ id: "account-modal", message, hint }) : showNotice(message, hint);
}

/** Of the user list: the rows are in when it is answered. */
export function ListImport({ onClose }: { onClose(): void }) {
  const { emailId, regType } = currentUser();
  const send = async (file: File) => {
    const texts = {
      100: text("default_fileuploadsuccessfuly", "File uploaded successfully."),
      1000: text("people_wrongFile", "You have uploaded wrong file, Please follow standard template."),
      // For this code the service puts the company into responseMessage, so the text is built from
      // the answer instead of being fixed.
      1001: ({ responseMessage }: Envelope) =>
        text("people_unknownCompany", unknownCompany, { company: responseMessage }),
      refused: text("default_filenotuploadsuccessfully", "File is not uploaded successfully."),
    };
    // The user's own address fills the email list, since this form has no recipients field.
    // regType comes last so that it wins over a value from the shared body.
    const body = { ...(await uploadBody(file, emailId ?? "")), regType };
    const options = { ...asOperation(" importDataWithDts", texts), notify: showImportResult };
    // notify hands the outcome to showImportResult, which can list the rows left out even though
    // the form closes after a success.
    if (await save(administration, "importBulkUser", body, options)) onClose();
  };
  const label = text("default_downloadimporttemplate", "Download Import Template");
  // The template is opened only when its address begins with http: or https:; any other value does
  // nothing.
  const template = (
    <TemplateLink
      name="User_SelfRegistration.xlsx"
      label={label}
      title={label}
      regType={regType}
      onDownload={({ fileUrl }) => /^https?:/.test(fileUrl) && openFile(fileUrl)}
    />
  );
  return <PeopleImport template={template} send={send} />;
}

/** Of the page `bulkUpload`: the rows go in afterwards, and the outcome is mailed. */
export function BackgroundImport({ onClose }: { onClose(): void }) {
  // Shown for code 100, which here means the upload has started and not that any row is in.
  const started = text(
    "default_bulkImport",
    "File upload is in progress, status will be notified through email",
  );
  // Unlike ListImport, this passes on the addresses typed into the form's recipients field.
  const send = async (file: File, recipients: string) => {
    const options = saveOptions("sftpBulkUpload", { 100: started });
    if (await save(administration, "sftpBulkUpload", await uploadBody(file, recipients), options)) onClose();
  };
  const template = (
    <TemplateLink name="Employee_Data.xlsx" label="Download Import Template(s)" title="Download Templates" />
  );
  return <PeopleImport template={template} recipientsId="recipient_email" send={send} />;
}
