/*
 * Shows the buttons that print or save a case, both built from one table. A click hands the case
 * to the run function of its entry, and until isReady holds both stay disabled.
 */
import { IconDownload, IconPrinter } from "@tabler/icons-react";
import { isMobileDevice } from "../../../common/phone";
import { text } from "../../../common/texts/labels";
import { IconButton } from "../../../parts/icon-button";
import { statuses } from "../statuses";
import type { CaseData } from "./case-layout";
import { printCasePdf, saveCasePdf } from "./case-pdf";

interface Props {
  data: CaseData;
  /** A document made earlier would lack what is still on its way. */
  isReady: boolean;
}

/**
 * The constant type keeps each label a pair of text key and English wording, which the component
 * passes on as two arguments.
 */
const controls = [
  {
    id: "lblPrintDocument",
    label: ["default_printtext", "Print"],
    event: "inboxPagePrint",
    icon: IconPrinter,
    run: printCasePdf,
  },
  {
    id: "lblDownloadDocument",
    label: ["inbox_download", "Download"],
    event: "inboxPageDownload",
    icon: IconDownload,
    run: saveCasePdf,
  },
] as const;

/** The case as a document, on desks only. */
export function CaseExport({ data, isReady }: Props) {
  if (isMobileDevice()) return null;
  // Where the tab's status allows no response, the attribute is undefined and React leaves it out,
  // so the button carries no event name.
  const isTracked = Boolean(statuses[data.tab].can.respond);
  return (
    <div id="displayonlyforbrowser" className="case-export">
      {controls.map(({ id, label, event, icon, run }) => (
        <IconButton
          key={id}
          id={id}
          icon={icon}
          label={text(label[0], label[1])}
          disabled={!isReady}
          data-button-name={isTracked ? event : undefined}
          onClick={() => run(data)}
        />
      ))}
    </div>
  );
}
