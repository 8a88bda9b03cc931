import { ActionIcon } from "@mantine/core";
import { IconDownload, IconPrinter } from "@tabler/icons-react";
import { text } from "../../common/labels";
import { isMobileDevice } from "../../common/phone";
import type { CaseData } from "./case-data";
import { printCasePdf, saveCasePdf } from "./case-pdf";
import { statuses } from "./statuses";

interface Props {
  data: CaseData;
  /** A document made earlier would lack what is still on its way. */
  isReady: boolean;
}

/** The case as a document, on desks only. */
export function CaseExport({ data, isReady }: Props) {
  if (isMobileDevice()) return null;
  const isTracked = Boolean(statuses[data.tab].can.respond);
  return (
    <div id="displayonlyforbrowser" className="case-export">
      <ActionIcon
        variant="subtle"
        size={40}
        disabled={!isReady}
        id="lblPrintDocument"
        title={text("default_printtext", "Print")}
        aria-label={text("default_printtext", "Print")}
        data-button-name={isTracked ? "inboxPagePrint" : undefined}
        onClick={() => printCasePdf(data)}
      >
        <IconPrinter size={21} />
      </ActionIcon>
      <ActionIcon
        variant="subtle"
        size={40}
        disabled={!isReady}
        id="lblDownloadDocument"
        title={text("inbox_download", "Download")}
        aria-label={text("inbox_download", "Download")}
        data-button-name={isTracked ? "inboxPageDownload" : undefined}
        onClick={() => saveCasePdf(data)}
      >
        <IconDownload size={21} />
      </ActionIcon>
    </div>
  );
}
