/*
 * Turns one case into a PDF Blob: its pictures and fonts are loaded first, then the pages are laid
 * out with their measures and written.
 */
import { browserWidth, drawText } from "./browser-text";
import { type CaseData, layOutCase, picturesOf, titleOf } from "./case-layout";
import { caseWords } from "./case-words";
import { loadPictures } from "./pictures";
import { loadFonts, Type } from "./type";
import { writePdf } from "./write";

async function readFont(address: string) {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
  return new Uint8Array(await answer.arrayBuffer());
}

/** The case as a PDF file. */
export async function makeCasePdf(data: CaseData): Promise<Blob> {
  const title = titleOf(data);
  const pictures = await loadPictures(picturesOf(data));
  // The fonts are picked from this text, so it must hold whatever can be printed: title, captions
  // and the whole record.
  const fonts = await loadFonts(JSON.stringify([title, caseWords(), data]), readFont);
  const type = new Type(fonts, browserWidth);
  // Only addresses that did load are passed on; the layout gives them 80 points, and a missing one
  // a line of text.
  const pages = layOutCase(data, new Set(pictures.keys()), type.widthOf);
  const bytes = await writePdf({ title, pages, pictures, type, drawText });
  return new Blob(bytes as BlobPart[], { type: "application/pdf" });
}
