import { IconFileSpreadsheet, IconUpload } from "@tabler/icons-react";
import { text } from "../../common/texts/labels";
import { asBase64 } from "../encode-attachment";
import classes from "./import.module.css";

interface Props {
  id: string;
  file: File | undefined;
  onChange(file: File): void;
}

/** Takes a workbook by a click or a drop, and shows its name. */
export const WorkbookField = ({ id, file, onChange }: Props) => (
  <div className={classes.box} data-chosen={file ? true : undefined}>
    {file ? <IconFileSpreadsheet size={28} aria-hidden /> : <IconUpload size={28} aria-hidden />}
    <strong role="status">{file?.name ?? text("default_importfile", "Import File")}</strong>
    <span>{text("attachment_largest", "Maximum file size: 100MB")}</span>
    <span>{text("import_types", "Supported file types: xls, xlsx")}</span>
    <input
      id={id}
      type="file"
      aria-label={text("default_importfile", "Import File")}
      title=""
      onChange={({ currentTarget: input }) => {
        const chosen = input.files?.[0];
        if (chosen) onChange(chosen);
        // Otherwise choosing the same file again would not count as a change.
        input.value = "";
      }}
    />
  </div>
);

/** Why a choice cannot be uploaded, if so. */
export function workbookFault(file: File | undefined): string | undefined {
  if (!file) return text("import_noFile", "Please Upload a File.");
  if (!file.type.includes("application")) return text("import_excelOnly", "Please Upload Excel File Only.");
  return /xls/i.test(file.name) ? undefined : text("import_excelNeeded", "Please Upload a Excel File.");
}

/** The first two fields of an import request. The file is read now, so that name and content belong together. */
export const workbookBody = async (file: File) => ({
  importFileData: await asBase64(file),
  fileName: file.name,
});
