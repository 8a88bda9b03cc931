/*
 * Lays out a report's sections as tables on landscape A4 pages and returns the PDF as one buffer.
 * A `Sheet` holds the document, the widths measured so far and `y`, the place of the next row,
 * which rows move down and page breaks reset. Column widths are settled before a table's first
 * row, because wrapping, and so the height of a row, depends on them. Page numbers come last, when
 * the number of pages is known.
 */
import { buffer } from "node:stream/consumers";
import { setImmediate } from "node:timers/promises";
import PDFDocument from "pdfkit";
import { wrap } from "../../../contract/pdf/wrap";
import { sum } from "../shape";
import { type ReportDocument, shownCells } from "./html";
import { runsOf } from "./pdf-fonts";

const margin = 36;
const padding = 5;
const lineHeight = 12;
/** Of one cell, so that every row fits on a page. */
const maxLines = 16;
/** Longer texts take all the width there is, and measuring them would hold up the others. */
const maxMeasured = 400;

export class Sheet {
  /**
   * `bufferPages` keeps finished pages open, without which `writePdf` could not go back to number
   * them.
   */
  readonly pdf = new PDFDocument({ size: "A4", layout: "landscape", margin: 0, bufferPages: true });
  /**
   * In points: landscape A4 is about 841.89 wide, which leaves 769.89. It reads `pdf`, so it has
   * to be declared after it.
   */
  readonly width = this.pdf.page.width - 2 * margin;
  y = margin;

  private use(run: ReturnType<typeof runsOf>[number], size: number, isBold: boolean) {
    const builtIn = isBold ? "Helvetica-Bold" : "Helvetica";
    return this.pdf.font((run.font as unknown as PDFKit.Mixins.PDFFontSource) ?? builtIn).fontSize(size);
  }

  private readonly widths = new Map<string, number>();
  /** Remembers the words, which a report holds again and again: looking up their fonts takes long. */
  widthOf = (text: string, isBold = true) => {
    const key = `${isBold} ${text}`;
    const width =
      this.widths.get(key) ??
      runsOf(text).reduce((sum, run) => sum + this.use(run, 9, isBold).widthOfString(run.text), 0);
    if (text.length < 50) this.widths.set(key, width);
    return width;
  };

  write(text: string, x: number, y: number, { size = 9, isBold = false, color = "#1d2b30" } = {}) {
    let at = x;
    for (const run of runsOf(text)) {
      this.use(run, size, isBold)
        .fillColor(color)
        .text(run.text, at, y, { lineBreak: false, baseline: "alphabetic" });
      // Measured in the font and size that `use` has just set, so that the next run begins where
      // this one ends.
      at += this.pdf.widthOfString(run.text);
    }
  }

  wrap(text: string, width: number, isBold: boolean): string[] {
    const line = text.normalize().replace(/[\s\p{Cc}]+/gu, " ");
    const lines = wrap(line, 9, width, (part) => this.widthOf(part, isBold), maxLines);
    // Of 17 lines or more, the first 15 stay and "…" is the sixteenth. A row is thus at most 16 *
    // 12 + 2 * 5 = 202 points high.
    return lines.length > maxLines ? [...lines.slice(0, maxLines - 1), "…"] : lines;
  }
}

/** Narrow columns get what they need, and the wide ones share the rest. No heading is broken within a word, if possible. */
export function columnWidths(sheet: Sheet, rows: string[][]) {
  const widthOf = (text: string) => (text.length > maxMeasured ? sheet.width : sheet.widthOf(text));
  const widest = (texts: string[]) => Math.max(...texts.map(widthOf)) + 2 * padding + 4;
  const [headings = []] = rows;
  const longestWords = headings.map((heading) => widest(heading.split(" ")));
  // If even the longest words do not fit side by side, all columns start from zero and words may
  // be broken.
  const widths = sum(longestWords) < sheet.width ? longestWords : headings.map(() => 0);
  let left = sheet.width - sum(widths);
  const lacking = widths.map((width, i) => widest(rows.map((row) => row[i] ?? "")) - width);
  const narrowestFirst = [...lacking.entries()].sort(([, a], [, b]) => a - b);
  // Each column takes at most an equal part of what is left, so what a narrow one spares goes to
  // those after it. With 100 left and 10, 50 and 90 lacking, they get 10, 45 and 45.
  for (const [n, [i, more]] of narrowestFirst.entries()) {
    const given = Math.min(more, left / (lacking.length - n));
    widths[i] = (widths[i] ?? 0) + given;
    left -= given;
  }
  return widths.map((width) => width + left / widths.length);
}

async function writeTable(sheet: Sheet, section: ReportDocument["sections"][number], noRecords: string) {
  const { headings, rows, isNumber } = shownCells(section);
  if (rows.length === 0) return sheet.write(noRecords, margin, sheet.y + lineHeight);
  // The last row may be the total, with the longest numbers. Longer cells in rows that are not
  // measured just wrap.
  const widths = columnWidths(sheet, [headings, ...rows.slice(0, 200), ...rows.slice(-1)]);
  const writeRow = async (row: string[], isBold: boolean) => {
    const cells = row.map((cell, i) => sheet.wrap(cell, (widths[i] ?? 0) - 2 * padding, isBold));
    const height = Math.max(...cells.map(({ length }) => length)) * lineHeight + 2 * padding;
    // A row moves to the next page as a whole. The nested call for the headings goes no deeper: a
    // new page has about 523 points of room, and they need 202 at most.
    if (sheet.y + height > sheet.pdf.page.height - margin) {
      // A long report takes seconds, in which others want their answers.
      await setImmediate();
      sheet.pdf.addPage();
      sheet.y = margin;
      await writeRow(headings, true);
    }
    // Painted before the texts, which it would cover otherwise.
    if (isBold) sheet.pdf.rect(margin, sheet.y, sheet.width, height).fill("#e4f1f3");
    let x = margin;
    for (const [i, lines] of cells.entries()) {
      const width = widths[i] ?? 0;
      for (const [n, line] of lines.entries()) {
        const indent = isNumber[i] ? width - padding - sheet.widthOf(line, isBold) : padding;
        sheet.write(line, x + indent, sheet.y + padding + 9 + n * lineHeight, { isBold });
      }
      x += width;
    }
    sheet.y += height;
    sheet.pdf.lineWidth(0.5).moveTo(margin, sheet.y).lineTo(x, sheet.y).stroke("#d3dee1");
  };
  await writeRow(headings, true);
  for (const [r, row] of rows.entries())
    await writeRow(row, Boolean(section.hasTotal) && r === rows.length - 1);
}

export async function writePdf({ title, subtitle, words, sections }: ReportDocument): Promise<Buffer> {
  const sheet = new Sheet();
  const { pdf } = sheet;
  pdf.info.Title = title;
  sheet.write(title, margin, margin + 14, { size: 16, isBold: true });
  sheet.write(subtitle, margin, margin + 30, { size: 10, color: "#52646a" });
  sheet.y = margin + 44;
  for (const section of sections) await writeTable(sheet, section, words.noRecords);
  const { count } = pdf.bufferedPageRange();
  for (let page = 0; page < count; page++) {
    pdf.switchToPage(page);
    sheet.write(`${page + 1} / ${count}`, margin, pdf.page.height - 18, { color: "#52646a" });
  }
  // Ending writes out the buffered pages, so the numbers have to be on them by now.
  pdf.end();
  return buffer(pdf);
}
