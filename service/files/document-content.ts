import { deflateSync } from "node:zlib";
import { decodePDFRawStream, PDFName, PDFRawStream } from "@cantoo/pdf-lib";
import { stripJpeg } from "./pictures";

const name = String.raw`/[^\s/<>()[\]{}%]+`;
const text = String.raw`\((?:[^()\\]|\\[\s\S]|\((?:[^()\\]|\\[\s\S])*\))*\)`;
const entry = `[^<>(]|${text}|<[^<>]*>`;
/** What is noted about a part of the drawing, such as the path of a photo. Only layers ("OC") need it. */
const notes = new RegExp(
  String.raw`(?!/OC\b)(${name})\s*(?:<<(?:${entry}|<<(?:${entry})*>>){0,9999}>>|${name}\s)\s*(?:BDC|(DP))\b`,
  "g",
);
const photoStart = /\bBI\s[\s\S]{0,2000}?\/DCT[\s\S]{0,500}?\sID\s/g;

/** Photos may stand within the drawing itself. Throws for one that is packed in a way that is not read here. */
function withoutInlineNotes(drawing: string): string {
  const parts: string[] = [];
  let done = 0;
  for (const { 0: opening, index } of drawing.matchAll(photoStart)) {
    const start = index + opening.length;
    if (start < done) continue;
    const end = /\xff\xd9\s*EI(?!\w)/g;
    end.lastIndex = start;
    const found = end.exec(drawing);
    if (!drawing.startsWith("\xff\xd8", start) || !found) throw new Error("A photo cannot be read.");
    const photo = Buffer.from(drawing.slice(start, found.index + 2), "latin1");
    parts.push(drawing.slice(done, start), stripJpeg(photo).toString("latin1"));
    done = found.index + 2;
  }
  return parts.join("") + drawing.slice(done);
}

const has = ({ dict }: PDFRawStream, ...keys: string[]) => keys.some((key) => dict.has(PDFName.of(key)));

/** What a page or a part of it draws, without the notes of its photos and the names of their files. */
export function withoutDrawnNotes(stream: PDFRawStream): PDFRawStream {
  const { dict } = stream;
  const kind = String(dict.get(PDFName.of("Subtype")) ?? "");
  // Pictures, fonts and colour profiles draw nothing.
  if (!["", "/Form"].includes(kind) || has(stream, "Length1", "Length2", "N")) return stream;
  const drawing = Buffer.from(decodePDFRawStream(stream).decode()).toString("latin1");
  const cleaned = withoutInlineNotes(
    drawing.replace(notes, (_, tag, isPoint) => `${tag} ${isPoint ? "MP" : "BMC"}`),
  );
  if (cleaned === drawing) return stream;
  dict.set(PDFName.of("Filter"), PDFName.of("FlateDecode"));
  dict.delete(PDFName.of("DecodeParms"));
  return PDFRawStream.of(dict, deflateSync(Buffer.from(cleaned, "latin1")));
}
