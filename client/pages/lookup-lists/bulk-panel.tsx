/*
 * Offers the import of a workbook into one lookup list: BulkPanel shows the form with a template
 * link, and upload sends the file. The page decides the service, the endpoint and the extra
 * fields, while both ways share the workbook body, the user's context and the notify handler. The
 * panel closes only after save gives a truthy result, so a failed upload leaves the form open.
 */
import { asOperation } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { leaveFor } from "../../common/screen/busy";
import { contextWithLanguage, currentUser, isStakeholder } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { isInMenu } from "../../frame/permitted";
import { ImportForm, workbookBody } from "../../parts/import";
import { type Kind, kinds, type Page } from "./kinds";
import { showError, showSuccess } from "./messages";
import { TemplateLink } from "./template-link";

const endpoints = {
  category: "categoryBulkUpload",
  location: "locationBulkUpload",
  action: "reportActionBulkUpload",
  department: "departmentBulkUpload",
} as const;

/** The main page has the outcome mailed to the administrator, the other one to the addresses typed. */
async function upload(kind: Kind, page: Page, file: File, emailList: string) {
  const { emailId, regType } = currentUser();
  const body = { ...(await workbookBody(file)), ...contextWithLanguage() };
  const started = text(
    "default_bulkImport",
    "File upload is in progress, status will be notified through email",
  );
  const options = {
    ...asOperation("importDataWithDts", { 100: started }),
    // Code 100 alone counts as success; another code, or no answer at all, is shown as an error.
    // The success dialog is awaited, so that the page is not left before showSuccess settles.
    async notify(message: string, answer?: { responseCode: number }) {
      if (answer?.responseCode !== 100) return showError(message);
      await showSuccess("bulkUpload_Alert", message, 4000);
      if (!page.isMain && isInMenu("bulkUpload")) leaveFor("bulkUpload");
    },
  };
  if (page.isMain) {
    // The flag travels as the text "true" or "false", and a missing address as an empty text.
    const own = { emailId: emailId ?? "", reqstackHolderFlag: String(isStakeholder()), regType };
    return save("restVoxtrelWsUrl", endpoints[kind], { ...body, ...own }, options);
  }
  const own = { dtsId: "0", emailList, uploadType: "BulkUpload" };
  // Every kind but category goes to the location endpoint, so a page other than the main one
  // should offer templates for these two lists only.
  const name = kind === "category" ? endpoints.category : endpoints.location;
  return save("restDtsUtilityWsUrl", name, { ...body, ...own }, options);
}

interface Props {
  kind: Kind;
  page: Page;
  template: string;
  onClose(): void;
}

export function BulkPanel({ kind, page, template, onClose }: Props) {
  // The suffix keeps element ids apart: category has an empty one and gives "bulkfileInput",
  // location gives "bulkfileInput_Location".
  const { choice } = kinds[kind];
  const send = async (file: File, emailList: string) => {
    if (await upload(kind, page, file, emailList)) onClose();
  };
  const link = page.isMain
    ? { label: "Download Template", title: "Download Template", regType: currentUser().regType }
    : { label: "Download Import Template(s)", title: "Download Templates" };
  return (
    <ImportForm
      template={<TemplateLink name={template} {...link} />}
      fileId={`bulkfileInput${choice}`}
      recipientsId={page.isMain ? undefined : `recipient_email${choice}`}
      send={send}
    />
  );
}
