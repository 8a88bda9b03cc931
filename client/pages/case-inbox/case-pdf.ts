import { whileBusy } from "../../common/busy";
import { onShowMsgDialog } from "../../common/dialogs";
import { text } from "../../common/labels";
import type { CaseData } from "./case-data";
import { layOutCase, picturesOf, titleOf } from "./case-layout";
import { caseWords } from "./case-words";
import { browserWidth, drawText } from "./pdf/browser-text";
import { loadPictures } from "./pdf/pictures";
import { loadFonts, Type } from "./pdf/type";
import { writePdf } from "./pdf/write";

async function readFont(address: string) {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
  return new Uint8Array(await answer.arrayBuffer());
}

async function makePdf(data: CaseData): Promise<string> {
  const words = caseWords();
  const title = titleOf(data);
  const pictures = await loadPictures(picturesOf(data));
  const fonts = await loadFonts(JSON.stringify([title, words, data]), readFont);
  const type = new Type(fonts, browserWidth);
  const pages = layOutCase(data, words, new Set(pictures.keys()), type.widthOf);
  const bytes = await writePdf({ title, pages, pictures, type, drawText });
  return URL.createObjectURL(new Blob(bytes as BlobPart[], { type: "application/pdf" }));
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
    Object.assign(document.createElement("a"), { href, download }).click();
    setTimeout(() => URL.revokeObjectURL(href), 60_000);
  });
}

/** Opens the case in a window of its own, where the browser prints it. */
export async function printCasePdf(data: CaseData) {
  // Opened before anything is loaded: a window that comes long after the click is taken for an advertisement.
  const shown = window.open("", "_blank");
  if (shown)
    await whenMade(
      data,
      (address) => shown.location.replace(address),
      () => shown.close(),
    );
  else await onShowMsgDialog(text("inbox_popup_blocked", "Please disable your popup blocker"));
}
