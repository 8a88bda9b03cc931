/*
 * Draws finished pages of placed marks into a PDF with pdfkit and collects the bytes in memory.
 * Marks are drawn in their order, so a later one covers an earlier one where they meet. Text goes
 * run by run: with an embedded font as real text, without one as a picture that the browser has
 * drawn.
 */
import PDFDocument from "pdfkit";
import type { DrawnText } from "./browser-text";
import type { Mark } from "./paper";
import type { Type } from "./type";

interface Content {
  title: string;
  pages: Mark[][];
  pictures: ReadonlyMap<string, Uint8Array>;
  type: Type;
  drawText(text: string, size: number, color: string): DrawnText;
}

type Document = InstanceType<typeof PDFDocument>;
type TextMark = Extract<Mark, { kind: "text" }>;

function writeText(document: Document, { text, x, y, size, color }: TextMark, { type, drawText }: Content) {
  // Each run starts where the one before ends, by the same widths that Type.widthOf adds up: runs
  // of 30 and 12 from x 20 start at 20 and 50.
  let at = x;
  for (const run of type.runs(text)) {
    if (run.font)
      document
        .font(run.font as unknown as PDFKit.Mixins.PDFFontSource)
        .fontSize(size)
        .fillColor(color)
        .text(run.text, at, y, { lineBreak: false, baseline: "alphabetic" });
    else {
      // A picture is placed by its top edge but y is the baseline: with y 100 and an ascent of 9
      // it starts at 91.
      const { png, ascent, width, height } = drawText(run.text, size, color);
      document.image(png, at, y - ascent, { width, height });
    }
    at += type.widthOfRun(run, size);
  }
}

function write(document: Document, mark: Mark, content: Content) {
  if (mark.kind === "text") writeText(document, mark, content);
  else if (mark.kind === "line")
    document.lineWidth(mark.width).moveTo(mark.x, mark.y).lineTo(mark.toX, mark.toY).stroke(mark.color);
  else if (mark.kind === "box")
    document.lineWidth(0.1).rect(mark.x, mark.y, mark.width, mark.height).fillAndStroke(mark.fill, mark.edge);
  else {
    // A picture that could not be loaded has no entry, and its place stays empty.
    const picture = content.pictures.get(mark.address);
    if (picture) document.image(picture as Buffer, mark.x, mark.y, { fit: [mark.side, mark.side] });
  }
}

/** The bytes of a PDF file with these pages. */
export async function writePdf(content: Content): Promise<Uint8Array[]> {
  const info = { Title: content.title, Creator: "Quorvane", Producer: "Quorvane" };
  const document = new PDFDocument({ size: "A4", margin: 0, autoFirstPage: false, font: "", info });
  const chunks: Uint8Array[] = [];
  // The listeners are set before anything is drawn, so that no chunk or error is missed. The
  // promise settles only after end() below.
  const done = new Promise<void>((resolve, reject) => {
    document.on("data", (chunk: Uint8Array) => chunks.push(chunk));
    document.on("end", resolve);
    document.on("error", reject);
  });
  for (const page of content.pages) {
    document.addPage();
    for (const mark of page) write(document, mark, content);
  }
  document.end();
  await done;
  return chunks;
}
