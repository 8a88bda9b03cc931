import { type Paper, pageSize } from "./paper";

const margin = { left: 20, right: 10, foot: 40 };
const padding = 5;
const lineHeight = 11.5;
const leastHeight = 50;
/** So many lines of a cell fit on a page below the heads; a longer one goes on in another row. */
const mostLines = 55;

/** Lines of a text in size 10 for a column of this width, and a text's width in it. */
interface Measure {
  lines(text: string, width: number): string[];
  widthOf(text: string): number;
}

/** Each column as wide as its content, up to a limit; the wide one takes the rest. */
function columnWidths(rows: string[][], wide: number, { widthOf }: Measure): number[] {
  const limit = 125;
  const widths = (rows[0] ?? []).map((_, column) =>
    Math.min(limit, Math.max(...rows.map((row) => widthOf(row[column] ?? ""))) + 2 * padding + 1),
  );
  const others = widths.reduce((sum, width, column) => sum + (column === wide ? 0 : width), 0);
  const rest = pageSize.width - margin.left - margin.right - others;
  return widths.map((width, column) => (column === wide ? rest : width));
}

function drawRow(paper: Paper, cells: string[][], widths: number[], fill: string) {
  const height = heightOf(cells);
  let x = margin.left;
  for (const [column, lines] of cells.entries()) {
    const width = widths[column] ?? 0;
    paper.add({ kind: "box", x, y: paper.y, width, height, fill, edge: "#c8c8c8" });
    const top = paper.y + (height - lines.length * lineHeight) / 2;
    for (const [i, text] of lines.entries())
      paper.add({
        kind: "text",
        x: x + padding,
        y: top + 9 + i * lineHeight,
        text,
        size: 10,
        color: "#141414",
      });
    x += width;
  }
  paper.y += height;
}

const heightOf = (cells: string[][]) =>
  Math.max(leastHeight, Math.max(...cells.map((lines) => lines.length)) * lineHeight + 2 * padding);

/** A table over the whole page from the paper's place on. Its heads are repeated on each page. */
export function addTable(paper: Paper, heads: string[], rows: string[][], wide: number, measure: Measure) {
  const widths = columnWidths([heads, ...rows], wide, measure);
  const linesOf = (row: string[]) =>
    row.map((text, column) => measure.lines(text, (widths[column] ?? 0) - 2 * padding));
  const parts = rows.map(linesOf).flatMap((cells) => {
    const count = Math.max(...cells.map((lines) => lines.length));
    return Array.from({ length: Math.ceil(count / mostLines) }, (_, i) =>
      cells.map((lines) => lines.slice(i * mostLines, (i + 1) * mostLines)),
    );
  });
  const headCells = linesOf(heads);
  const drawHeads = () => drawRow(paper, headCells, widths, "#c0c0c0");
  const isFull = (height: number) => paper.y + height > pageSize.height - margin.foot;

  if (isFull(heightOf(headCells) + heightOf(parts[0] ?? [[]]))) paper.turn(40);
  drawHeads();
  for (const [i, cells] of parts.entries()) {
    if (isFull(heightOf(cells))) {
      paper.turn(40);
      drawHeads();
    }
    drawRow(paper, cells, widths, i % 2 === 0 ? "#f5f5f5" : "#ffffff");
  }
}
