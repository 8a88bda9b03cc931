export { EmailChips, type Emails, noEmails, validateEmail } from "./email-chips";
export { saveTemplate, type Template, TemplateDialog } from "./template-dialog";
export { confirmUpload, WorkbookField, workbookBody, workbookFault } from "./workbook-field";
