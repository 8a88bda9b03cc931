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
} from "@cantoo/pdf-lib";
import { withoutDrawnNotes } from "./document-content";
import { withoutPhotoNotes } from "./document-photos";

/** The direct children of a PDF object. */
function childrenOf(entry: PDFObject): PDFObject[] {
  if (entry instanceof PDFStream) return entry.dict.values();
  if (entry instanceof PDFDict) return entry.values();
  return entry instanceof PDFArray ? entry.asArray() : [];
}

const keysOf = (names: string) => new Set(names.split(" ").map((name) => `/${name}`));

/**
 * What is needed to draw the pages. All else is removed, whatever it is: bookmarks and named places hold names of files,
 * structure trees the titles of pictures, and newer programs add what nobody here knows yet.
 */
const needed: Record<string, Set<string>> = {
  "/Catalog": keysOf("Type Version Pages OCProperties AcroForm"),
  "/Pages": keysOf("Type Parent Kids Count Resources MediaBox CropBox Rotate"),
  "/Page": keysOf(
    "Type Parent Resources MediaBox CropBox BleedBox TrimBox ArtBox Rotate Contents Annots Group UserUnit",
  ),
  "/Image": keysOf(
    "Type Subtype Width Height ColorSpace BitsPerComponent Intent ImageMask Mask Decode Interpolate SMask SMaskInData Matte Filter DecodeParms Length OC",
  ),
  "/Form": keysOf("Type Subtype FormType BBox Matrix Resources Group Filter DecodeParms Length OC"),
};

/** Metadata, private application data, certificates, and the sources of pictures. */
const metadataKeys = [
  "Metadata",
  "PieceInfo",
  "Creator",
  "Perms",
  "DSS",
  "Alt",
  "OPI",
  "XFA",
  "LastModified",
];

/** Links and sources on somebody's own machine hold the name of the account there. */
const isLocalPath = (value: PDFObject) =>
  (value instanceof PDFString || value instanceof PDFHexString) &&
  /^\s*(file:|[a-z]:[\\/]|\\\\|~\/|\/([a-z]\/)?(users|home)\/)/i.test(value.decodeText());

const isName = (value?: PDFObject) =>
  value instanceof PDFString || value instanceof PDFHexString || value instanceof PDFName;

/** What the pages' drawings refer to: only layers are needed. */
function removeNotes(resources: PDFDict) {
  const notes = resources.lookup(PDFName.of("Properties"));
  if (!(notes instanceof PDFDict)) return;
  for (const key of notes.keys()) {
    const note = notes.lookup(key);
    const isLayer = note instanceof PDFDict && String(note.get(PDFName.of("Type"))).startsWith("/OC");
    if (!isLayer) notes.delete(key);
  }
}

/** Programs name a layer after the file that it came from. What is shown does not depend on names. */
function renameLayers(dictionary: PDFDict) {
  if (String(dictionary.get(PDFName.of("Type"))) === "/OCG") {
    dictionary.set(PDFName.of("Name"), PDFString.of("Layer"));
    const usage = dictionary.lookup(PDFName.of("Usage"));
    if (usage instanceof PDFDict) usage.delete(PDFName.of("User"));
  }
  const shown = dictionary.has(PDFName.of("OCGs")) && dictionary.lookup(PDFName.of("D"));
  if (!(shown instanceof PDFDict)) return;
  dictionary.delete(PDFName.of("Configs"));
  for (const key of ["Name", "Order"]) shown.delete(PDFName.of(key));
}

function removeAuthor(dictionary: PDFDict) {
  const value = (key: string) => String(dictionary.get(PDFName.of(key)) ?? "");
  const remove = (...keys: string[]) => {
    for (const key of keys) dictionary.delete(PDFName.of(key));
  };
  removeNotes(dictionary);
  renameLayers(dictionary);
  if (dictionary.has(PDFName.of("EF"))) throw new Error("An attached file may name anybody.");
  const neededKeys = needed[value("Subtype")] ?? needed[value("Type")];
  for (const [key, entry] of dictionary.entries())
    if ((neededKeys && !neededKeys.has(String(key))) || isLocalPath(entry)) dictionary.delete(key);
  remove(...metadataKeys);
  // When something was noted, and scripts. Elsewhere such a short key may be the name of a letter.
  if (value("Subtype") && dictionary.has(PDFName.of("Rect"))) remove("M", "NM", "CreationDate", "AA");
  // The author of an annotation, but the name of a form field.
  if (value("Subtype") && value("Subtype") !== "/Widget") remove("T");
  if (value("FT") === "/Sig") remove("V");
  if (isName(dictionary.get(PDFName.of("Dest")))) remove("Dest");
  if (value("S") === "/GoTo" && isName(dictionary.get(PDFName.of("D")))) remove("D");
  // Other files.
  if (["/GoToR", "/GoToE", "/Launch"].includes(value("S"))) remove("F", "D", "T", "Win", "Mac", "Unix");
}

const deviceColours: Record<string, string> = { 1: "DeviceGray", 3: "DeviceRGB", 4: "DeviceCMYK" };

/** A colour profile may be that of somebody's own screen, under its name. */
function removeProfile(list: PDFArray) {
  if (list.size() !== 2 || String(list.get(0)) !== "/ICCBased") return;
  const profile = list.lookup(1);
  const colours = profile instanceof PDFStream && deviceColours[String(profile.dict.get(PDFName.of("N")))];
  if (!colours) throw new Error("A colour profile cannot be read.");
  list.remove(1);
  list.set(0, PDFName.of(colours));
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
  // Without a password, many are still locked against changes.
  const read = await PDFDocument.load(document, {
    password: "",
    updateMetadata: false,
    parseSpeed: Infinity,
  });
  // Throws for a file that only has a PDF header.
  read.getPageCount();
  const { context } = read;
  context.trailerInfo.Info = undefined;
  context.trailerInfo.ID = undefined;
  for (const [reference, entry] of context.enumerateIndirectObjects()) {
    if (entry instanceof PDFRawStream) context.assign(reference, withoutDrawnNotes(withoutPhotoNotes(entry)));
    const open = [entry];
    for (let part = open.pop(); part; part = open.pop()) {
      if (part instanceof PDFStream) removeAuthor(part.dict);
      else if (part instanceof PDFDict) removeAuthor(part);
      else if (part instanceof PDFArray) removeProfile(part);
      for (const inner of childrenOf(part)) open.push(inner);
    }
  }
  sweep(context);
  return read.save({ addDefaultPage: false, objectsPerTick: Infinity });
}
