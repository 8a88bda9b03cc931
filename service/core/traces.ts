import type { PDFDict as Dictionary } from "pdf-lib";

const orientationTag = 0x0112;

/** How the camera was held: the one thing of its notes that a viewer needs. */
function orientationOf(notes: Buffer): number {
  const tiff = notes.subarray(6);
  const isLittle = tiff.toString("latin1", 0, 2) === "II";
  const short = (at: number) => (isLittle ? tiff.readUInt16LE(at) : tiff.readUInt16BE(at));
  const start = isLittle ? tiff.readUInt32LE(4) : tiff.readUInt32BE(4);
  for (let entry = start + 2; entry < start + 2 + short(start) * 12; entry += 12)
    if (short(entry) === orientationTag) return short(entry + 8);
  return 1;
}

function notesWith(orientation: number): Buffer {
  const notes = Buffer.from(
    "ffe1002245786966000049492a0008000000010012010300010000000000000000000000",
    "hex",
  );
  notes[28] = orientation;
  return notes;
}

/** Where the picture's data ends: at the next marker that is not part of them. */
function endOfScan(picture: Buffer, from: number): number {
  let at = picture.indexOf(0xff, from);
  while (at >= 0) {
    const next = picture[at + 1] ?? 0xd9;
    if (next !== 0 && next !== 0xff && (next < 0xd0 || next > 0xd7)) return at;
    at = picture.indexOf(0xff, at + 1);
  }
  return picture.length;
}

/** Notes of cameras and editors, with place, time and owner; comments. */
const tellingSegments = [0xe1, 0xed, 0xfe];

function plainJpeg(picture: Buffer): Buffer {
  const kept = [picture.subarray(0, 2)];
  for (let at = 2; at < picture.length; ) {
    const marker = picture[at + 1] ?? 0;
    // Phones append films and second pictures behind the end.
    if (marker === 0xd9) break;
    const end = at + 2 + picture.readUInt16BE(at + 2);
    if (marker === 0xe1 && picture.toString("latin1", at + 4, at + 8) === "Exif") {
      const orientation = orientationOf(picture.subarray(at + 4, end));
      if (orientation > 1 && orientation <= 8) kept.push(notesWith(orientation));
    }
    const next = marker === 0xda ? endOfScan(picture, end) : end;
    if (!tellingSegments.includes(marker)) kept.push(picture.subarray(at, next));
    at = next;
  }
  return Buffer.concat([...kept, Buffer.from("ffd9", "hex")]);
}

const tellingChunks = ["eXIf", "tEXt", "iTXt", "zTXt", "tIME"];

function plainPng(picture: Buffer): Buffer {
  const kept = [picture.subarray(0, 8)];
  for (let at = 8; at < picture.length; ) {
    const end = at + 12 + picture.readUInt32BE(at);
    const kind = picture.toString("latin1", at + 4, at + 8);
    if (!tellingChunks.includes(kind)) kept.push(picture.subarray(at, end));
    if (kind === "IEND") break;
    at = end;
  }
  return Buffer.concat(kept);
}

/** Notes and marks in a document, which name who made them. Fields of forms have names of another kind there. */
const remarks = [
  "Text",
  "FreeText",
  "Highlight",
  "Underline",
  "Squiggly",
  "StrikeOut",
  "Ink",
  "Stamp",
  "Popup",
];

/** The document without who wrote it, by what programs it went, and who commented it. */
async function documentWithoutOwner(document: Buffer): Promise<Buffer> {
  const { PDFDict, PDFDocument, PDFName, PDFStream } = await import("pdf-lib");
  const read = await PDFDocument.load(document, { updateMetadata: false });
  const { context } = read;
  const name = (dictionary: Dictionary, key: string) =>
    String(dictionary.get(PDFName.of(key)) ?? "").slice(1);
  if (context.trailerInfo.Info) context.delete(context.trailerInfo.Info as never);
  context.trailerInfo.Info = undefined;
  // Also those that an earlier version of the document has left in the file.
  for (const [reference, entry] of context.enumerateIndirectObjects()) {
    const dictionary = entry instanceof PDFStream ? entry.dict : entry;
    if (!(dictionary instanceof PDFDict)) continue;
    if (name(dictionary, "Type") === "Metadata") context.delete(reference);
    else if (dictionary.has(PDFName.of("Author")) || dictionary.has(PDFName.of("Creator")))
      context.delete(reference);
    dictionary.delete(PDFName.of("Metadata"));
    if (remarks.includes(name(dictionary, "Subtype"))) dictionary.delete(PDFName.of("T"));
  }
  return Buffer.from(await read.save());
}

/**
 * The file without what it tells besides its content: where a picture was taken, and by whom. A document that goes
 * with an anonymous concern loses its author; nothing is given for one from which that cannot be taken.
 */
export async function withoutTraces(
  file: Buffer,
  kind: string,
  anonymous = false,
): Promise<Buffer | undefined> {
  if (kind === "pdf") return anonymous ? documentWithoutOwner(file).catch(() => undefined) : file;
  try {
    if (kind === "jpeg") return plainJpeg(file);
    if (kind === "png") return plainPng(file);
  } catch (error) {
    if (!(error instanceof RangeError)) throw error;
  }
  return file;
}
