import {
  PDFArray,
  type PDFContext,
  PDFDict,
  PDFDocument,
  PDFName,
  type PDFObject,
  PDFRawStream,
  PDFRef,
  PDFStream,
} from "pdf-lib";
import { plainJpeg } from "./pictures";

/** What lies directly in an object of the file. */
function partsOf(entry: PDFObject): PDFObject[] {
  if (entry instanceof PDFStream) return entry.dict.values();
  if (entry instanceof PDFDict) return entry.values();
  return entry instanceof PDFArray ? entry.asArray() : [];
}

/** Properties, what programs keep for themselves, and certificates. */
const telling = ["Metadata", "PieceInfo", "Creator", "Perms", "DSS"];

function forgetOwner(dictionary: PDFDict) {
  const value = (key: string) => String(dictionary.get(PDFName.of(key)) ?? "");
  for (const key of telling) dictionary.delete(PDFName.of(key));
  // Notes and marks name there who made them; of a field in a form it is the name.
  const kind = value("Subtype");
  if (kind && kind !== "/Widget") dictionary.delete(PDFName.of("T"));
  if (value("FT") === "/Sig") dictionary.delete(PDFName.of("V"));
  if (dictionary.has(PDFName.of("EF"))) throw new Error("An attached file may name anybody.");
}

/** Photos keep the camera's notes also inside of a document. */
function withoutCameraNotes(entry: PDFObject): PDFObject {
  if (!(entry instanceof PDFRawStream)) return entry;
  const isPhoto = /^(\[ )?\/DCTDecode( \])?$/.test(String(entry.dict.get(PDFName.of("Filter"))));
  return isPhoto ? PDFRawStream.of(entry.dict, plainJpeg(Buffer.from(entry.contents))) : entry;
}

/** Drops what nothing leads to: earlier versions of the document, and what was just cut off. */
function sweep(context: PDFContext) {
  const reached = new Set<PDFRef>();
  const open = [context.trailerInfo.Root];
  while (open.length > 0) {
    const entry = open.pop();
    if (!entry || (entry instanceof PDFRef && reached.has(entry))) continue;
    if (entry instanceof PDFRef) {
      reached.add(entry);
      open.push(context.lookup(entry));
    } else for (const part of partsOf(entry)) open.push(part);
  }
  for (const [reference] of context.enumerateIndirectObjects())
    if (!reached.has(reference)) context.delete(reference);
}

/** The document without who wrote, signed or commented it, and by what programs it went. Fails where that cannot be. */
export async function documentWithoutOwner(document: Uint8Array): Promise<Uint8Array> {
  const read = await PDFDocument.load(document, { updateMetadata: false, parseSpeed: Infinity });
  // Fails for what only begins like a document.
  read.getPageCount();
  const { context } = read;
  context.trailerInfo.Info = undefined;
  context.trailerInfo.ID = undefined;
  for (const [reference, entry] of context.enumerateIndirectObjects()) {
    context.assign(reference, withoutCameraNotes(entry));
    const open = [entry];
    for (let part = open.pop(); part; part = open.pop()) {
      if (part instanceof PDFStream) forgetOwner(part.dict);
      else if (part instanceof PDFDict) forgetOwner(part);
      for (const inner of partsOf(part)) open.push(inner);
    }
  }
  sweep(context);
  return read.save({ addDefaultPage: false, objectsPerTick: Infinity });
}
