import {
  PDFArray,
  type PDFContext,
  PDFDict,
  PDFDocument,
  PDFHexString,
  PDFName,
  type PDFObject,
  PDFRawStream,
  PDFRef,
  PDFStream,
  PDFString,
} from "pdf-lib";
import { withoutPhotoNotes } from "./document-photos";

/** The direct children of a PDF object. */
function childrenOf(entry: PDFObject): PDFObject[] {
  if (entry instanceof PDFStream) return entry.dict.values();
  if (entry instanceof PDFDict) return entry.values();
  return entry instanceof PDFArray ? entry.asArray() : [];
}

/** Metadata, private application data and certificates; and "Alt", where office programs put a picture's file name. */
const metadataKeys = ["Metadata", "PieceInfo", "Creator", "Perms", "DSS", "Alt"];

/** Links and sources on somebody's own machine hold the name of the account there. */
const isLocalPath = (value: PDFObject) =>
  (value instanceof PDFString || value instanceof PDFHexString) &&
  /^\s*(file:|[a-z]:[\\/]|\\\\|~\/|\/([a-z]\/)?(users|home)\/)/i.test(value.decodeText());

function removeAuthor(dictionary: PDFDict) {
  const value = (key: string) => String(dictionary.get(PDFName.of(key)) ?? "");
  for (const key of metadataKeys) dictionary.delete(PDFName.of(key));
  for (const [key, entry] of dictionary.entries()) if (isLocalPath(entry)) dictionary.delete(key);
  // "T" is the author of an annotation and the title of a structure element, but the name of a form field.
  const kind = value("Subtype");
  const isStructure = value("S") !== "" && dictionary.has(PDFName.of("P"));
  if (kind ? kind !== "/Widget" : isStructure) dictionary.delete(PDFName.of("T"));
  if (value("FT") === "/Sig") dictionary.delete(PDFName.of("V"));
  if (dictionary.has(PDFName.of("EF"))) throw new Error("An attached file may name anybody.");
}

/** Deletes unreferenced objects, such as earlier versions and removed metadata. */
function sweep(context: PDFContext) {
  const reached = new Set<PDFRef>();
  const open = [context.trailerInfo.Root];
  while (open.length > 0) {
    const entry = open.pop();
    if (!entry || (entry instanceof PDFRef && reached.has(entry))) continue;
    if (entry instanceof PDFRef) {
      reached.add(entry);
      open.push(context.lookup(entry));
    } else for (const part of childrenOf(entry)) open.push(part);
  }
  for (const [reference] of context.enumerateIndirectObjects())
    if (!reached.has(reference)) context.delete(reference);
}

/** Removes authors, signatures and producer from a PDF. Throws where that is not possible. */
export async function stripDocument(document: Uint8Array): Promise<Uint8Array> {
  const read = await PDFDocument.load(document, { updateMetadata: false, parseSpeed: Infinity });
  // Throws for a file that only has a PDF header.
  read.getPageCount();
  const { context } = read;
  context.trailerInfo.Info = undefined;
  context.trailerInfo.ID = undefined;
  for (const [reference, entry] of context.enumerateIndirectObjects()) {
    if (entry instanceof PDFRawStream) context.assign(reference, withoutPhotoNotes(entry));
    const open = [entry];
    for (let part = open.pop(); part; part = open.pop()) {
      if (part instanceof PDFStream) removeAuthor(part.dict);
      else if (part instanceof PDFDict) removeAuthor(part);
      for (const inner of childrenOf(part)) open.push(inner);
    }
  }
  sweep(context);
  return read.save({ addDefaultPage: false, objectsPerTick: Infinity });
}
