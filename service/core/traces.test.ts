/*
 * Builds small JPEG and PDF files in memory with a place or a name hidden in them, passes them
 * through `withoutTraces`, and checks both what is gone and what is still there. The pictures are
 * put together from raw segments; the documents are made and read back with pdf-lib.
 */
import { PDFDocument, PDFName, PDFRawStream, PDFString } from "pdf-lib";
import { describe, expect, test } from "vitest";
import { withoutTraces } from "./traces";

/**
 * The length in a JPEG segment counts its own two bytes but not the marker: 65 bytes of content
 * are written as 67.
 */
const segment = (marker: number, content: Buffer) => {
  const head = Buffer.from([0xff, marker, 0, 0]);
  head.writeUInt16BE(content.length + 2, 2);
  return Buffer.concat([head, content]);
};
/** A camera's notes in the byte order of phones: how the picture stands, and a place as text. */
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
const tables = segment(0xdb, Buffer.alloc(65, 1));
/**
 * The picture data holds ff00 and ffd0, which belong to it and must not be taken for the start of
 * a new segment.
 */
const scan = Buffer.concat([segment(0xda, Buffer.alloc(10, 1)), Buffer.from("12ff0034ffd056", "hex")]);
const start = Buffer.from("ffd8", "hex");
const end = Buffer.from("ffd9", "hex");

describe("a picture loses where it was taken, and keeps how it stands", () => {
  test("from a phone, with a film behind it", async () => {
    const sent = Buffer.concat([start, cameraNotes(6), tables, scan, end, Buffer.from("film 51.5007")]);
    // If nothing came back, `sent` would be checked and would fail, as it still holds the place.
    const kept = (await withoutTraces(sent, "jpeg")) ?? sent;
    expect(kept.toString("latin1")).not.toContain("51.5007");
    // The file now stops at the end marker, so the film is gone and the picture data is unchanged.
    expect(kept.subarray(-scan.length - 2)).toEqual(Buffer.concat([scan, end]));
    // Its own notes are understood by the same reader: a second pass changes nothing.
    expect(await withoutTraces(kept, "jpeg")).toEqual(kept);
    // 36 is the notes' 4 bytes of head and 32 of content, without the place as text behind them.
    expect(kept.length).toBe(2 + 36 + tables.length + scan.length + 2);
  });

  test("upright, it needs no notes at all", async () => {
    const plain = Buffer.concat([start, tables, scan, end]);
    expect(await withoutTraces(Buffer.concat([start, cameraNotes(1), tables, scan, end]), "jpeg")).toEqual(
      plain,
    );
  });

  test("cut off in the middle, it is left as it is", async () => {
    // The notes claim 49 bytes after their marker, but the file ends after 20 in all.
    const broken = Buffer.concat([start, cameraNotes(6)]).subarray(0, 20);
    expect(await withoutTraces(broken, "jpeg")).toEqual(broken);
  });
});

/** A document as office programs write it: properties and comments packed away, out of reach for a plain search. */
async function document(author: string) {
  const made = await PDFDocument.create();
  const page = made.addPage([300, 200]);
  page.drawText("What happened");
  made.setAuthor(author);
  made.setTitle(`Notes of ${author}`);
  // The author stands in four places: the properties, the title, this XML and the comment.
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
  page.node.set(PDFName.of("Annots"), made.context.obj([made.context.register(made.context.obj(comment))]));
  // Object streams pack the objects together compressed, so a search of the file's bytes would
  // prove nothing.
  return Buffer.from(await made.save({ useObjectStreams: true }));
}

async function everythingIn(file: Buffer) {
  // By default pdf-lib writes its own properties while loading, which would alter what is
  // examined.
  const read = await PDFDocument.load(file, { updateMetadata: false });
  return read.context
    .enumerateIndirectObjects()
    .map(([, entry]) =>
      entry instanceof PDFRawStream ? `${entry.dict} ${Buffer.from(entry.contents)}` : String(entry),
    )
    .join("\n");
}

test("an anonymous document loses who wrote it and who commented it, and keeps its content", async () => {
  const sent = await document("Mara Lindqvist");
  // Shows that this search does find the name, or its absence below would mean nothing.
  expect(await everythingIn(sent)).toContain("Lindqvist");
  const plain = await everythingIn((await withoutTraces(sent, "pdf", true)) ?? sent);
  // pdf-lib writes properties as UTF-16 in hex, so the author would begin with FEFF and 004D, an
  // "M".
  expect(plain).not.toMatch(/Lindqvist|FEFF004D/i);
  expect(plain).toContain("(Here)");
  // Without the last argument's `true`, the very same buffer comes back.
  expect(await withoutTraces(sent, "pdf", false)).toBe(sent);
  // A file that cannot be read as a PDF gives undefined, not the original.
  expect(await withoutTraces(Buffer.from("%PDF-1.7 nothing"), "pdf", true)).toBeUndefined();
});
