export { EmailChips, type Emails, noEmails } from "./email-chips";
export { saveTemplate, type Template, TemplateDialog } from "./template-dialog";
export { confirmUpload, WorkbookField, workbookBody, workbookFault } from "./workbook-field";
