import { whileBusy } from "../../../common/screen/busy";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { isApplication } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { downloadBlob } from "../../../parts/download";
import type { CaseData } from "./case-layout";

async function whenMade(data: CaseData, show: (pdf: Blob) => void, giveUp = () => {}) {
  // The writer of PDF files and its fonts are large: they load when somebody asks for a document.
  const loading = whileBusy(() => import("./case-document"));
  // After an upgrade this page's writer is gone, and only a reload brings the new one: `showFailure` offers it.
  loading.catch(giveUp);
  const { makeCasePdf } = await loading;
  try {
    show(await whileBusy(() => makeCasePdf(data)));
  } catch (error) {
    giveUp();
    console.error(error);
    await onShowMsgDialog(text("inbox_pdf_failed", "The PDF could not be made. Please try again."));
  }
}

/** Saves the case as a file that is named after it. */
export function saveCasePdf(data: CaseData) {
  const download = `${data.heading}(#${data.concern.voxtrelId}).pdf`;
  return whenMade(data, (pdf) => downloadBlob(pdf, download));
}

/** Opens the case in a window of its own, where the browser prints it. */
export async function printCasePdf(data: CaseData) {
  // The phone application has no other window, and prints from the phone's files.
  if (isApplication) return saveCasePdf(data);
  // Open it within the click, or the pop-up blocker stops it.
  const shown = window.open("", "_blank");
  if (shown)
    await whenMade(
      data,
      (pdf) => shown.location.replace(URL.createObjectURL(pdf)),
      () => shown.close(),
    );
  else await onShowMsgDialog(text("inbox_popup_blocked", "Please disable your popup blocker"));
}
