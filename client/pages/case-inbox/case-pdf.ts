import { whileBusy } from "../../common/busy";
import { onShowMsgDialog } from "../../common/dialogs";
import { element } from "../../common/element";
import { text } from "../../common/labels";
import type { CaseData } from "./case-data";

/** The writer of PDF files and its fonts are large: they load when somebody asks for a document. */
async function makePdf(data: CaseData) {
  const { makeCasePdf } = await import("./case-document");
  return URL.createObjectURL(await makeCasePdf(data));
}

async function whenMade(data: CaseData, show: (address: string) => void, giveUp = () => {}) {
  try {
    show(await whileBusy(() => makePdf(data)));
  } catch (error) {
    giveUp();
    console.error(error);
    await onShowMsgDialog(text("inbox_pdf_failed", "The PDF could not be made. Please try again."));
  }
}

/** Saves the case as a file that is named after it. */
export function saveCasePdf(data: CaseData) {
  const download = `${data.heading}(#${data.concern.voxtrelId}).pdf`;
  return whenMade(data, (href) => {
    element("a", { href, download }).click();
    setTimeout(() => URL.revokeObjectURL(href), 60_000);
  });
}

/** Opens the case in a window of its own, where the browser prints it. */
export async function printCasePdf(data: CaseData) {
  // Opened within the click: browsers take a window that comes later for an advertisement.
  const shown = window.open("", "_blank");
  if (shown)
    await whenMade(
      data,
      (address) => shown.location.replace(address),
      () => shown.close(),
    );
  else await onShowMsgDialog(text("inbox_popup_blocked", "Please disable your popup blocker"));
}
