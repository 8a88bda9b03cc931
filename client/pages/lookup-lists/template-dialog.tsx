/*
 * Shows one template as a grid with a single row, whose button hands it to onDownload. A caller
 * without a handler of its own gets saveTemplate, which stores the content that came with the
 * template: as base64 in the application, as decoded bytes in a browser.
 */
import { IconDownload } from "@tabler/icons-react";
import { isApplication } from "../../common/stores";
import { DialogFrame } from "../../parts/dialog-frame";
import { downloadBlob, saveToDownloads } from "../../parts/download";
import { DataGrid } from "../../parts/grid";
import { IconButton } from "../../parts/icon-button";

export interface Template {
  fileName: string;
  fileType: string;
  filesize: string;
  /** In base64. */
  fileContent: string;
  fileUrl: string;
}

const spreadsheetType = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";

/** A browser gets the name without its ending and adds that of the type; a phone's file system does not. */
async function saveTemplate({ fileName, fileContent }: Template) {
  // Line breaks and blanks are removed once for both ways of saving.
  const base64 = fileContent.replace(/\s/g, "");
  if (isApplication) return saveToDownloads(fileName, base64);
  // The string from atob has one character per byte, with codes from 0 to 255, so each code is a
  // byte: "UEs=" gives 80 and 75.
  const bytes = Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0));
  // Only the last ending goes: "Category.v2.xlsx" becomes "Category.v2".
  downloadBlob(new Blob([bytes], { type: spreadsheetType }), fileName.replace(/\.\w+$/, ""));
}

interface Props {
  title: string;
  /** The dialog is open while there is one. */
  template: Template | undefined;
  onDownload?(template: Template): unknown;
  onClose(): void;
}

export const TemplateDialog = ({ title, template, onDownload = saveTemplate, onClose }: Props) => (
  <DialogFrame
    id="download-template"
    title={title}
    size="md"
    opened={Boolean(template)}
    onClose={onClose}
    persistent
  >
    <DataGrid<Template>
      label={title}
      rows={template ? [template] : []}
      pageSize={false}
      sortable={false}
      columns={[
        { header: "File name", value: (row) => row.fileName },
        { header: "File Type", value: (row) => row.fileType },
        { header: "File Size", value: (row) => row.filesize },
        {
          header: "Download File",
          stays: true,
          align: "right",
          minWidth: 100,
          cell: (row) => (
            <IconButton icon={IconDownload} label="Download Result" onClick={() => onDownload(row)} />
          ),
        },
      ]}
    />
  </DialogFrame>
);
