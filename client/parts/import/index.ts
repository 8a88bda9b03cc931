export { ImportForm } from "./import-form";
export { WorkbookField, workbookBody } from "./workbook-field";
