/*
 * Runs small handmade files through `stripMetadata` and checks what is gone and what is left.
 * Pictures are joined from byte-level helpers, so the expected file is mostly built from the same
 * pieces and compared exactly. PDFs are judged by content instead: `document` puts one author's
 * name in many places, and `everythingIn` turns a file into text that can be searched. The last
 * tests take documents that need a password or unpack to far more than their size.
 */
import { readFileSync } from "node:fs";
import { deflateSync } from "node:zlib";
import { decodePDFRawStream, PDFDocument, PDFName, PDFRawStream, PDFString } from "@cantoo/pdf-lib";
import { describe, expect, test } from "vitest";
import * as metadata from "./metadata";

const sender = { userId: 1 };
/**
 * `whenDue` needs a sender for anonymous PDFs and for pictures above 256 KiB; the small pictures
 * here are stripped directly.
 */
const stripMetadata = metadata.stripMetadata.bind(null, sender);

/**
 * The length counts its own two bytes but not the marker: 65 bytes of content give a length of 67
 * and a segment of 69.
 */
const segment = (marker: number, content: Buffer) => {
  const head = Buffer.from([0xff, marker, 0, 0]);
  head.writeUInt16BE(content.length + 2, 2);
  return Buffer.concat([head, content]);
};
/** EXIF data in the byte order of phones: the orientation, and a place as text. */
const cameraNotes = (orientation: number) =>
  segment(
    0xe1,
    Buffer.concat([
      Buffer.from("4578696600004d4d002a00000008000101120003000000010000000000000000", "hex").fill(
        orientation,
        25,
        26,
      ),
      Buffer.from("51.5007,-0.1246"),
    ]),
  );
const profile = segment(0xe2, Buffer.from("ICC_PROFILE\0 Mara's screen"));
const tables = segment(0xdb, Buffer.alloc(65, 1));
/**
 * `ff00` and `ffd0` belong to the scan's data. A stripper that took either for the next marker
 * would cut the picture short.
 */
const scan = Buffer.concat([segment(0xda, Buffer.alloc(10, 1)), Buffer.from("12ff0034ffd056", "hex")]);
const start = Buffer.from("ffd8", "hex");
const end = Buffer.from("ffd9", "hex");

describe("a picture loses where it was taken, and keeps how it stands", () => {
  test("from a phone, with a film behind it", async () => {
    const sent = Buffer.concat([start, cameraNotes(6), tables, scan, end, Buffer.from("film 51.5007")]);
    const kept = (await stripMetadata(sent, "jpeg")) ?? sent;
    expect(kept.toString("latin1")).not.toContain("51.5007");
    expect(kept.subarray(-scan.length - 2)).toEqual(Buffer.concat([scan, end]));
    // The EXIF data that it writes can be read again: a second pass changes nothing.
    expect(await stripMetadata(kept, "jpeg")).toEqual(kept);
    expect(kept.length).toBe(2 + 36 + tables.length + scan.length + 2);
  });

  test("upright, it needs no notes at all", async () => {
    const plain = Buffer.concat([start, tables, scan, end]);
    expect(await stripMetadata(Buffer.concat([start, cameraNotes(1), tables, scan, end]), "jpeg")).toEqual(
      plain,
    );
  });

  // The first case has an offset of 0x7f000000, far beyond the segment; the read throws a
  // `RangeError`, which counts as upright. In the second, `ffffff007a` holds no usable marker and
  // is skipped up to the next `ff`.
  test.each([
    ["notes that lead nowhere", [segment(0xe1, Buffer.from("Exif\0\0MM\0*\x7f\0\0\0 51.5007", "latin1"))]],
    ["filling and junk before the notes", [Buffer.from("ffffff007a", "hex"), cameraNotes(1)]],
    ["notes of another maker, and a screen's profile", [segment(0xeb, Buffer.from("51.5007")), profile]],
  ])("with %s", async (_case, before) => {
    const sent = Buffer.concat([start, ...before, tables, scan, end]);
    expect(await stripMetadata(sent, "jpeg")).toEqual(Buffer.concat([start, tables, scan, end]));
  });
});

/**
 * The length fits one byte, so content must stay below 256 bytes. It leaves out the kind and the
 * checksum, whose four bytes `sum.` merely fills, as the stripper does not verify them.
 */
const chunk = (kind: string, content = "") =>
  Buffer.concat([Buffer.from([0, 0, 0, content.length]), Buffer.from(`${kind}${content}sum.`)]);
/**
 * Unlike a PNG chunk, a box counts its own head: four bytes of content give a size of 12.
 */
const box = (kind: string, content = "") =>
  Buffer.concat([Buffer.from([0, 0, 0, 8 + content.length]), Buffer.from(kind + content)]);
const signature = Buffer.from("89504e470d0a1a0a", "hex");
/**
 * Byte 10 is 0x80, a colour table of two entries: six bytes follow the first 13, and the blocks
 * start at 19.
 */
const gifStart = Buffer.concat([Buffer.from("GIF89a"), Buffer.from("0100010080000000000000ffff", "hex")]);
const repeats = Buffer.concat([Buffer.from("21ff0b", "hex"), Buffer.from("NETSCAPE2.0\x03\x01\0\0\0")]);
/** Names the colour profile that stands behind its dots. */
const bitmap = (colours: string, offset: number, profile: string) => {
  const head = Buffer.alloc(138);
  head.write("BM");
  head.writeUInt32LE(124, 14);
  head.write(colours, 70);
  // Counted from byte 14, so 128 leads to byte 142: after the 138 of the head and the four of
  // `dots`.
  head.writeUInt32LE(offset, 126);
  head.writeUInt32LE(offset && profile.length, 130);
  return [head, Buffer.from(`dots${profile}`)];
};
/**
 * A frame delay, an image of one pixel and the end mark `3b`. The stripper stops at that mark and
 * writes its own, so a name behind it is dropped.
 */
const gifImage = Buffer.from("21f90400000000002c00000000010001000002024401003b", "hex");

// Each case gives the pieces sent, then those expected. The bitmap keeps its length, because its
// profile is overwritten with zeros where it stands.
test.each([
  [
    "png",
    [signature, chunk("IHDR", "size"), chunk("tEXt", "Author Mara"), chunk("IDAT", "dots"), chunk("IEND")],
    [signature, chunk("IHDR", "size"), chunk("IDAT", "dots"), chunk("IEND")],
  ],
  [
    "gif",
    [gifStart, repeats, Buffer.from("!\xfe\x04Mara\0", "latin1"), gifImage, Buffer.from("Mara")],
    [gifStart, repeats, gifImage],
  ],
  ["bmp", bitmap("DEBM", 128, "Mara"), bitmap("BGRs", 0, "\0\0\0\0")],
  [
    "jp2",
    [box("jP  "), box("ftyp", "jp2 "), box("uuid", "51.5007"), box("jp2h", "size"), box("jp2c", "dots")],
    [box("jP  "), box("ftyp", "jp2 "), box("jp2h", "size"), box("jp2c", "dots")],
  ],
])("a %s keeps what is seen, and nothing else", async (kind, sent, kept) => {
  expect(await stripMetadata(Buffer.concat(sent), kind)).toEqual(Buffer.concat(kept));
});

/** A document as office programs write it: properties and comments packed away, out of reach for a plain search. */
async function document(author: string) {
  const made = await PDFDocument.create();
  const page = made.addPage([300, 200]);
  page.drawText("What happened");
  made.setAuthor(author);
  made.setTitle(`Notes of ${author}`);
  const xmp = `<x:xmpmeta><dc:creator>${author}</dc:creator></x:xmpmeta>`;
  made.catalog.set(
    PDFName.of("Metadata"),
    made.context.register(made.context.stream(xmp, { Type: "Metadata", Subtype: "XML" })),
  );
  const comment = {
    Type: "Annot",
    Subtype: "Text",
    Rect: [10, 10, 20, 20],
    T: PDFString.of(author),
    Contents: PDFString.of("Here"),
  };
  // This comment has no `Type` and stands in the list itself, while the first is referred to, so
  // both forms are covered.
  const mark = { ...comment, Type: undefined, Subtype: "Square" };
  const annotations = [made.context.register(made.context.obj(comment)), made.context.obj(mark)];
  page.node.set(PDFName.of("Annots"), made.context.obj(annotations));
  const photo = Buffer.concat([start, segment(0xe1, Buffer.from(`Exif ${author}`)), tables, scan, end]);
  const drawing = made.context.stream(photo, { Type: "XObject", Subtype: "Image", Filter: "DCTDecode" });
  page.node.newXObject("Photo", made.context.register(drawing));
  // A photo within the drawing, a bookmark, a named place, the photo's source, and the profile of a screen.
  const inline = Buffer.concat([
    Buffer.from("/P <</MCID 0 /Alt (C:\\Mara Lindqvist (1).jpg)>> BDC BI /W 1 /H 1 /F /DCT ID "),
    photo,
    Buffer.from(" EI EMC 0 0 1 rg"),
  ]);
  // The path in the alternative text is fixed and does not follow `author`. Its inner brackets are
  // balanced, so the PDF string does not end at the first closing one.
  page.node.addContentStream(made.context.register(made.context.flateStream(inline)));
  const notes = made.context.obj({ MC0: { Title: PDFString.of(`Notes of ${author}`) } });
  page.node.Resources()?.set(PDFName.of("Properties"), notes);
  const place = made.context.obj([PDFString.of(`file:///C:/Users/${author}/a.htm#b`), [page.ref, "Fit"]]);
  made.catalog.set(PDFName.of("Names"), made.context.obj({ Dests: { Names: place } }));
  made.catalog.set(PDFName.of("Outlines"), made.context.obj({ Title: PDFString.of(`${author}.docx`) }));
  drawing.dict.set(PDFName.of("OPI"), made.context.obj({ F: PDFString.of(`${author}.tif`) }));
  const profile = made.context.register(made.context.stream(`Screen of ${author}`, { N: 3 }));
  drawing.dict.set(PDFName.of("ColorSpace"), made.context.obj(["ICCBased", profile]));
  const sign = made.context.register(made.context.obj({ Type: "Sig", Name: PDFString.of(author) }));
  made.catalog.set(PDFName.of("AcroForm"), made.context.obj({ Fields: [{ FT: "Sig", V: sign }] }));
  // Programs name a layer after the file that it came from.
  const usage = { User: { Type: "Ind", Name: PDFString.of(author) }, View: { ViewState: "OFF" } };
  const layer = made.context.register(
    made.context.obj({ Type: "OCG", Name: PDFString.of(`${author}.dwg`), Usage: usage }),
  );
  // Serves as default and as alternative settings. The names must go but `OFF` must stay, or a
  // hidden layer would show.
  const shown = { Name: PDFString.of(author), Order: [PDFString.of(author), layer], OFF: [layer] };
  made.catalog.set(
    PDFName.of("OCProperties"),
    made.context.obj({ OCGs: [layer], D: shown, Configs: [shown] }),
  );
  // What an earlier version of the document has left in the file.
  made.context.register(made.context.obj({ Title: PDFString.of(`Notes of ${author}`) }));
  return Buffer.from(await made.save({ useObjectStreams: true }));
}

/**
 * Includes objects that nothing refers to, so leftovers of earlier versions are searched too.
 * Latin-1 gives one character per byte, which lets the tests look for JPEG markers.
 */
async function everythingIn(file: Buffer) {
  const read = await PDFDocument.load(file, { updateMetadata: false });
  // Unpacks a stream only if Flate is its single filter; a photo under `DCTDecode` stays as JPEG
  // data.
  const unpacked = (stream: PDFRawStream) =>
    String(stream.dict.get(PDFName.of("Filter"))) === "/FlateDecode"
      ? decodePDFRawStream(stream).decode()
      : stream.contents;
  return (
    read.context
      .enumerateIndirectObjects()
      // The objects that a stream packs are listed by themselves, too.
      .filter(([, entry]) => !(entry instanceof PDFRawStream && String(entry.dict).includes("/ObjStm")))
      .map(([, entry]) =>
        entry instanceof PDFRawStream
          ? `${entry.dict} ${Buffer.from(unpacked(entry)).toString("latin1")}`
          : String(entry),
      )
      .join("\n")
  );
}

test("an anonymous document loses who wrote it and who commented it, and keeps its content", async () => {
  const sent = await document("Mara Lindqvist");
  // Shows that the search can find the name, without which its absence below would prove nothing.
  expect(await everythingIn(sent)).toContain("Lindqvist");
  const plain = await everythingIn((await stripMetadata(sent, "pdf", true)) ?? sent);
  // `FEFF004D` begins a hexadecimal UTF-16 string whose first letter is M, the form in which the
  // library writes the author.
  expect(plain).not.toMatch(/Lindqvist|FEFF004D/i);
  expect(plain.match(/\(Here\)/g)).toHaveLength(2);
  expect(plain).toContain("DCTDecode");
  expect(plain).toMatch(/\/OFF \[/);
  expect(plain).toContain("/ViewState /OFF");
  expect(plain).toMatch(/ID \xff\xd8[\s\S]* EI EMC 0 0 1 rg/);
  expect(await stripMetadata(sent, "pdf", false)).toBe(sent);
  expect(await stripMetadata(Buffer.from("%PDF-1.7 nothing"), "pdf", true)).toBeUndefined();
});

test.each([
  ["a photo that was packed once more", "packed-photo.pdf"],
  ["a tagged page with the photo's path in its alternative text and a link to a local file", "tagged.pdf"],
  ["the same page, encrypted against changes", "locked.pdf"],
])("%s names nobody", async (_what, name) => {
  const sent = readFileSync(new URL(`./fixtures/${name}`, import.meta.url));
  const stripped = (await stripMetadata(sent, "pdf", true)) ?? sent;
  const plain = await everythingIn(stripped);
  expect(plain).not.toMatch(/mara|exif/i);
  // `DCTDecode` must be the single filter and the data must start with the JPEG marker, so an
  // outer packing has to be gone.
  expect(plain).toMatch(/\/Filter \/DCTDecode[^>]*>> \xff\xd8/);
});

test("a document that opens with a password alone cannot be cleaned", async () => {
  const made = await PDFDocument.create();
  made.addPage();
  made.encrypt({ userPassword: "Summer" });
  expect(await stripMetadata(Buffer.from(await made.save()), "pdf", true)).toBeUndefined();
});

test("a small document that unpacks to gigabytes holds nobody up", async () => {
  const packed = deflateSync(Buffer.alloc(100_000_000, " "));
  const sent = Buffer.concat([
    Buffer.from(
      "%PDF-1.5\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj 2 0 obj <</Type/Pages/Kids[]/Count 0>> endobj\n",
    ),
    Buffer.from(`3 0 obj <</Type/ObjStm/N 0/First 0/Filter/FlateDecode/Length ${packed.length}>> stream\n`),
    packed,
    Buffer.from("\nendstream endobj trailer <</Root 1 0 R>>"),
  ]);
  // Work in this thread would hold the timer back. More than ten turns need the thread to be free
  // for about 100 ms while the document is handled.
  let turns = 0;
  const others = setInterval(() => turns++, 10);
  await stripMetadata(sent, "pdf", true).finally(() => clearInterval(others));
  expect(turns).toBeGreaterThan(10);
});

test("a small document does not become a file of many megabytes", async () => {
  // The first 14 bytes of `scan` are its header alone; the 21 MiB of zeros behind it deflate to a
  // small fraction.
  const photo = deflateSync(
    Buffer.concat([start, scan.subarray(0, 14), Buffer.alloc(21 * 1024 * 1024), end]),
  );
  const sent = Buffer.concat([
    Buffer.from(`%PDF-1.5
      1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
      2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
      3 0 obj <</Type/Page/Parent 2 0 R/Resources<</XObject<</Photo 4 0 R>>>>>> endobj
      4 0 obj <</Subtype/Image/Filter[/FlateDecode/DCTDecode]/Length ${photo.length}>> stream\n`),
    photo,
    Buffer.from("\nendstream endobj trailer <</Root 1 0 R>>"),
  ]);
  // Expects no result at all, since without its outer packing the photo alone would take over 21
  // MiB. Comparing the length keeps such a buffer out of a failure's message.
  expect((await stripMetadata(sent, "pdf", true))?.length).toBeUndefined();
});
