export { ImportForm } from "./import-form";
export { type Template, TemplateDialog } from "./template-dialog";
export { WorkbookField, workbookBody } from "./workbook-field";
