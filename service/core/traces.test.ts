import { describe, expect, test } from "vitest";
import { withoutTraces } from "./traces";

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
const scan = Buffer.concat([segment(0xda, Buffer.alloc(10, 1)), Buffer.from("12ff0034ffd056", "hex")]);
const start = Buffer.from("ffd8", "hex");
const end = Buffer.from("ffd9", "hex");

describe("a picture loses where it was taken, and keeps how it stands", () => {
  test("from a phone, with a film behind it", () => {
    const sent = Buffer.concat([start, cameraNotes(6), tables, scan, end, Buffer.from("film 51.5007")]);
    const kept = withoutTraces(sent, "jpeg");
    expect(kept.toString("latin1")).not.toContain("51.5007");
    expect(kept.subarray(-scan.length - 2)).toEqual(Buffer.concat([scan, end]));
    // Its own notes are understood by the same reader: a second pass changes nothing.
    expect(withoutTraces(kept, "jpeg")).toEqual(kept);
    expect(kept.length).toBe(2 + 36 + tables.length + scan.length + 2);
  });

  test("upright, it needs no notes at all", () => {
    const plain = Buffer.concat([start, tables, scan, end]);
    expect(withoutTraces(Buffer.concat([start, cameraNotes(1), tables, scan, end]), "jpeg")).toEqual(plain);
  });

  test("cut off in the middle, it is left as it is", () => {
    const broken = Buffer.concat([start, cameraNotes(6)]).subarray(0, 20);
    expect(withoutTraces(broken, "jpeg")).toEqual(broken);
  });
});

test("an anonymous document loses its author and keeps its length and its text", () => {
  const document = (info: string, author: string) =>
    `%PDF-1.4\n1 0 obj <</Title (Chapter of Mara)>> endobj\n7 0 obj\n<<${info}/Producer (Writer 7)>>\nendobj\n` +
    `<rdf><dc:creator><rdf:Seq><rdf:li>${author}</rdf:li></rdf:Seq></dc:creator></rdf>\ntrailer <</Info 7 0 R>>`;
  const info = "/Author (Mara \\) \\(L. (x))/Title <4d617261>";
  const plain = document("/Author (                )/Title <        >", "    ");
  expect(withoutTraces(Buffer.from(document(info, "Mara")), "pdf", true).toString()).toBe(plain);
  const open = Buffer.from(document(info, "Mara"));
  expect(withoutTraces(open, "pdf", false)).toBe(open);
});
