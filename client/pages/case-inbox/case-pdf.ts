import { whileBusy } from "../../common/busy";
import { onShowMsgDialog } from "../../common/dialogs";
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

/** Saves the case as a file that is named after it. */
export async function saveCasePdf(data: CaseData) {
  const address = await whileBusy(() => makePdf(data));
  const name = `${data.heading}(#${data.concern.voxtrelId}).pdf`;
  Object.assign(document.createElement("a"), { href: address, download: name }).click();
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
}

/** Opens the case in a window of its own, where the browser prints it. */
export async function printCasePdf(data: CaseData) {
  // Opened before anything is loaded: a window that comes later than the click is taken for an advertisement.
  const shown = window.open("", "_blank");
  if (!shown) {
    await onShowMsgDialog("Please disable your popup blocker");
    return;
  }
  try {
    shown.location.replace(await whileBusy(() => makePdf(data)));
  } catch (error) {
    shown.close();
    throw error;
  }
}
