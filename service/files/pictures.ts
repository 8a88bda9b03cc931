const orientationTag = 0x0112;

/** The EXIF orientation, the only metadata that a viewer needs. */
function orientationOf(exif: Buffer): number {
  const tiff = exif.subarray(6);
  const isLittle = tiff.toString("latin1", 0, 2) === "II";
  const short = (at: number) => (isLittle ? tiff.readUInt16LE(at) : tiff.readUInt16BE(at));
  try {
    const start = isLittle ? tiff.readUInt32LE(4) : tiff.readUInt32BE(4);
    for (let entry = start + 2; entry < start + 2 + short(start) * 12; entry += 12)
      if (short(entry) === orientationTag) return short(entry + 8);
  } catch (error) {
    if (!(error instanceof RangeError)) throw error;
  }
  return 1;
}

function exifWith(orientation: number): Buffer {
  const exif = Buffer.from("ffe1002245786966000049492a0008000000010012010300010000000000000000000000", "hex");
  exif[28] = orientation;
  return exif;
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

/** The segments with their markers, each scan with its data. What stands between them is skipped, as viewers do. */
function* segmentsOf(picture: Buffer) {
  for (let at = 2; at >= 0 && at + 4 <= picture.length; ) {
    const marker = picture[at + 1] ?? 0;
    if (picture[at] !== 0xff || marker === 0xff || marker === 0) {
      at = picture.indexOf(0xff, at + 1);
      continue;
    }
    // Phones append videos and second pictures after the end marker.
    if (marker === 0xd9) return;
    const head = at + 2 + picture.readUInt16BE(at + 2);
    const end = marker === 0xda ? endOfScan(picture, head) : head;
    yield { marker, segment: picture.subarray(at, end) };
    at = end;
  }
}

/** APP and comment segments can reveal place, time, owner and device. Only APP14, the colour transform, is needed. */
const isNeeded = (marker: number) => marker === 0xee || (marker !== 0xfe && (marker < 0xe0 || marker > 0xef));

export function stripJpeg(picture: Buffer): Buffer {
  const kept = [picture.subarray(0, 2)];
  for (const { marker, segment } of segmentsOf(picture)) {
    if (isNeeded(marker)) kept.push(segment);
    if (marker !== 0xe1 || segment.toString("latin1", 4, 8) !== "Exif") continue;
    const orientation = orientationOf(segment.subarray(4));
    if (orientation > 1 && orientation <= 8) kept.push(exifWith(orientation));
  }
  return Buffer.concat([...kept, Buffer.from("ffd9", "hex")]);
}

/** A file of JPEG 2000 is a row of boxes. The pixels may also come without any. */
export function stripJpeg2000(picture: Buffer): Buffer {
  if (picture.toString("latin1", 4, 8) !== "jP  ") return picture;
  const kept: Buffer[] = [];
  for (let at = 0; at + 8 <= picture.length; ) {
    const length = picture.readUInt32BE(at);
    const size = length === 1 ? Number(picture.readBigUInt64BE(at + 8)) : length || picture.length;
    const box = picture.subarray(at, at + Math.max(size, 8));
    if (["jP  ", "ftyp", "jp2h", "jp2c"].includes(box.toString("latin1", 4, 8))) kept.push(box);
    at += box.length;
  }
  return Buffer.concat(kept);
}

/** The chunks for pixels, colours and animation. */
const drawingChunks = "IHDR PLTE IDAT IEND tRNS gAMA cHRM sRGB sBIT bKGD pHYs acTL fcTL fdAT".split(" ");

function stripPng(picture: Buffer): Buffer {
  const kept = [picture.subarray(0, 8)];
  for (let at = 8; at + 8 <= picture.length; ) {
    const end = at + 12 + picture.readUInt32BE(at);
    const kind = picture.toString("latin1", at + 4, at + 8);
    if (drawingChunks.includes(kind)) kept.push(picture.subarray(at, end));
    if (kind === "IEND") break;
    at = end;
  }
  return Buffer.concat(kept);
}

/** The offset after a chain of length-prefixed sub-blocks, which an empty one ends. */
function endOfBlocks(picture: Buffer, from: number): number {
  let at = from;
  for (let length = picture[at]; length; length = picture[at]) at += 1 + length;
  return at + 1;
}

function stripGif(picture: Buffer): Buffer {
  const coloursOf = (flags = 0) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);
  const start = 13 + coloursOf(picture[10]);
  const kept = [picture.subarray(0, start)];
  for (let at = start; picture[at] === 0x2c || picture[at] === 0x21; ) {
    const isImage = picture[at] === 0x2c;
    const end = endOfBlocks(picture, isImage ? at + 11 + coloursOf(picture[at + 9]) : at + 2);
    // The extensions for frame delay and looping.
    const isMoving = picture[at + 1] === 0xf9 || picture.toString("latin1", at + 3, at + 11) === "NETSCAPE";
    if (isImage || isMoving) kept.push(picture.subarray(at, end));
    at = end;
  }
  return Buffer.concat([...kept, Buffer.from(";")]);
}

/** Only the longest kind of header names a colour profile, which can tell whose screen it is. */
function stripBmp(picture: Buffer): Buffer {
  if (picture.length < 138 || picture.readUInt32LE(14) !== 124) return picture;
  const kept = Buffer.from(picture);
  const profile = 14 + picture.readUInt32LE(126);
  kept.subarray(profile, profile + picture.readUInt32LE(130)).fill(0);
  kept.fill(0, 126, 134);
  // The usual colours, as the format writes "sRGB".
  kept.write("BGRs", 70, "latin1");
  return kept;
}

const strippers: Record<string, (picture: Buffer) => Buffer> = {
  jpeg: stripJpeg,
  png: stripPng,
  gif: stripGif,
  bmp: stripBmp,
  jp2: stripJpeg2000,
};

/** In a worker, the picture arrives as a plain array. */
export function stripPicture(picture: Uint8Array, kind: string): Buffer {
  const whole = Buffer.from(picture.buffer, picture.byteOffset, picture.length);
  return strippers[kind]?.(whole) ?? whole;
}
