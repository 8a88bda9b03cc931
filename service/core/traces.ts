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

const ownerKeys = /\/(?:Author|Title|Subject|Keywords|Company|Manager)\s*/g;
const ownerElements = ["dc:creator", "dc:title", "dc:description", "pdfx:Company", "pdf:Keywords"];

/** The end of a value: a text in round brackets, which may hold others, or one in digits. */
function endOfValue(properties: string, start: number): number {
  if (properties[start] !== "(") return properties.indexOf(">", start);
  let depth = 0;
  for (let at = start; at < properties.length; at++) {
    if (properties[at] === "\\") at++;
    else if (properties[at] === "(") depth++;
    else if (properties[at] === ")" && --depth === 0) return at;
  }
  return -1;
}

/** Blanks who wrote a document, place for place: nothing in it moves, and what people read in it stays. */
function documentWithoutOwner(document: Buffer): Buffer {
  const plain = Buffer.from(document);
  const text = document.toString("latin1");
  const blank = (from: number, to: number) => to > from && plain.fill(" ", from, to);

  const numbers = new Set([...text.matchAll(/\/Info\s+(\d+)\s+\d+\s+R/g)].map(([, number]) => number));
  for (const number of [...numbers].slice(0, 10))
    for (const { index: start } of text.matchAll(new RegExp(`\\b${number}\\s+\\d+\\s+obj\\b`, "g"))) {
      const properties = text.slice(start, Math.min(text.indexOf("endobj", start), start + 20_000));
      for (const { 0: key, index } of properties.matchAll(ownerKeys)) {
        const value = index + key.length;
        blank(start + value + 1, start + endOfValue(properties, value));
      }
    }
  for (const element of ownerElements)
    for (let from = text.indexOf(`<${element}`); from >= 0; ) {
      const to = text.indexOf(`</${element}>`, from);
      if (to < 0) break;
      for (const { 0: words, index } of text.slice(from, to).matchAll(/(?<=>)[^<]+/g))
        blank(from + index, from + index + words.length);
      from = text.indexOf(`<${element}`, to);
    }
  return plain;
}

/**
 * The file without what it tells besides its content: where a picture was taken, and by whom. Of a document that
 * goes with an anonymous concern, the names in its properties. What cannot be read here is left as it is.
 */
export function withoutTraces(file: Buffer, kind: string, anonymous = false): Buffer {
  try {
    if (kind === "jpeg") return plainJpeg(file);
    if (kind === "png") return plainPng(file);
    if (kind === "pdf" && anonymous) return documentWithoutOwner(file);
  } catch (error) {
    if (!(error instanceof RangeError)) throw error;
  }
  return file;
}
