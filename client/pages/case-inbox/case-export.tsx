/*
 * Draws the print and download buttons of a case and hands the case to the PDF writer on a click.
 * Both buttons come from one table that pairs label, icon and event with the function to run, so
 * they share their markup and get the same data. The component keeps no state: its caller says
 * through isReady when the case is complete, and on a mobile device nothing is drawn.
 */
import { ActionIcon } from "@mantine/core";
import { IconDownload, IconPrinter } from "@tabler/icons-react";
import { isMobileDevice } from "../../common/phone";
import { text } from "../../common/texts/labels";
import type { CaseData } from "./case-data";
import { printCasePdf, saveCasePdf } from "./case-pdf";
import { statuses } from "./statuses";

interface Props {
  data: CaseData;
  /** A document made earlier would lack what is still on its way. */
  isReady: boolean;
}

/**
 * The order here is the order of the buttons. The two parts of a label go to text() as its first
 * and second argument.
 */
const controls = [
  {
    id: "lblPrintDocument",
    label: ["default_printtext", "Print"],
    event: "inboxPagePrint",
    Icon: IconPrinter,
    run: printCasePdf,
  },
  {
    id: "lblDownloadDocument",
    label: ["inbox_download", "Download"],
    event: "inboxPageDownload",
    Icon: IconDownload,
    run: saveCasePdf,
  },
] as const;

/** The case as a document, on desks only. */
export function CaseExport({ data, isReady }: Props) {
  if (isMobileDevice()) return null;
  // Where a tab does not let the manager respond, the event is undefined and React leaves the
  // attribute out.
  const isTracked = Boolean(statuses[data.tab].can.respond);
  return (
    <div id="displayonlyforbrowser" className="case-export">
      {controls.map(({ id, label, event, Icon, run }) => (
        <ActionIcon
          key={id}
          variant="subtle"
          size={40}
          disabled={!isReady}
          id={id}
          title={text(label[0], label[1])}
          aria-label={text(label[0], label[1])}
          data-button-name={isTracked ? event : undefined}
          onClick={() => run(data)}
        >
          <Icon size={21} />
        </ActionIcon>
      ))}
    </div>
  );
}
