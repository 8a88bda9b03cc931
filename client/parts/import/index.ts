export { EmailChips, type Emails, noEmails, validateEmail } from "./email-chips";
export { saveTemplate, type Template, TemplateDialog } from "./template-dialog";
export { uploadQuestion, WorkbookField, workbookBody, workbookFault } from "./workbook-field";
