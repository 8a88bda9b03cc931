import { escapeMarkup } from "../../core/text";
import { sum } from "../shape";
import type { Words } from "../texts";
import type { ReportTable } from "./catalogue";

export interface ReportDocument {
  title: string;
  /** What it covers. */
  subtitle: string;
  words: Pick<Words, "noRecords" | "languageTag" | "data" | "selection">;
  sections: (ReportTable & { title?: string })[];
}

/** The cells as people read them, and which columns hold numbers. */
export function shownCells({ table: [headings, ...rows], decimals = [], decimalSign = "." }: ReportTable) {
  const shown = (cell: (typeof rows)[number][number], i: number) => {
    if (typeof cell === "number") return cell.toFixed(decimals[i]).replace(".", decimalSign);
    // No `String`: the worker that writes PDFs gets copies, which have lost their class.
    return typeof cell === "string" ? cell : cell.text;
  };
  return {
    headings,
    rows: rows.map((row) => row.map(shown)),
    isNumber: headings.map((_, i) => i > 0 && typeof rows[0]?.[i] === "number"),
  };
}

// In a container query, em is the container's own type size. That is set to a pixel for each em that the table needs, so
// that the headings of numbers are turned where the type would be smaller than 10px.
// The shadow at the right shows that a table goes on; what is white covers it at the table's end.
const style = `body,:host{margin:16px;color:#1d2b30;background:#fff;font:14px/1.45 system-ui,sans-serif;word-break:normal}
h1{margin:0;font-size:20px}h2{margin:24px 0 0;font-size:16px}p{margin:2px 0 0;color:#52646a}
div{margin-top:10px;overflow-x:auto;container-type:inline-size;font-size:calc(1px*var(--ems))}
table{width:100%;border-collapse:collapse;font-size:clamp(10px,100cqi/var(--ems),14px);font-variant-numeric:tabular-nums}
th,td{padding:.5em .4em;border-bottom:1px solid #d3dee1;text-align:start;unicode-bidi:plaintext;vertical-align:top}
thead{background:#f2f6f7}th{color:#52646a;font-size:.93em;vertical-align:bottom}.short{white-space:nowrap}
.long{min-width:17em;overflow-wrap:anywhere}.number{text-align:right}.total td{border-top:2px solid #0f6478;border-bottom:0;font-weight:650}
.bar{width:25%;vertical-align:middle}i{display:block;height:10px;border-radius:3px;background:#5aaec1;-webkit-print-color-adjust:exact;print-color-adjust:exact}
@media screen{div{background:linear-gradient(#fff,#fff) right/16px 100% no-repeat local,linear-gradient(270deg,#1d2b3059,#1d2b3000) right/16px calc(100% - 2px) no-repeat}}
@container (width<10em){table{--ems:var(--turned)}
th.number{writing-mode:vertical-rl;text-orientation:sideways;rotate:180deg;text-align:left;white-space:nowrap}}
@media (max-width:480px){body{margin:4px}:host{margin:0}.bar{display:none}}
@media print{body,:host{margin:0;line-height:1.35}h2{margin-top:18px;break-after:avoid}div{overflow:visible}tr{break-inside:avoid}
table{font-size:min(100cqi/var(--ems),13px)}th,td{padding-block:.25em}}`;

/** A short text and a date stay on one line. */
const isShort = (cell: string) => cell.length < (/\d/.test(cell) ? 16 : 14);
const kindOf = (cell: string, isNumber = false) =>
  isNumber ? "number" : cell.length > 40 ? "long" : isShort(cell) ? "short" : "";

/** How many ems a table needs, so that no word is broken. The more these are, the smaller is its type. */
function emsOf(rows: string[][], isNumber: boolean[]) {
  const letters = isNumber.map(() => 0);
  for (const row of rows)
    for (const [i, cell] of row.entries()) {
      const kind = kindOf(cell, isNumber[i]);
      // Japanese signs are about as wide as two letters, and a line may end after each.
      const unbroken = kind === "short" ? [cell] : cell.split(/[ -]|(?<=[\u3000-\u9fff])/);
      const widths = unbroken.map((part) => part.replace(/[\u3000-\u9fff]/g, "mm").length);
      letters[i] = Math.max(letters[i] ?? 0, ...(kind === "long" ? [28] : widths));
    }
  return Math.ceil(sum(letters) * 0.6 + letters.length);
}

function tableHtml(section: ReportTable, noRecords: string) {
  const { headings, rows, isNumber } = shownCells(section);
  if (rows.length === 0) return `<div>${escapeMarkup(noRecords)}</div>`;
  const cells = (row: string[], tag: string) =>
    row
      .map((cell, i) => `<${tag} class="${kindOf(cell, isNumber[i])}">${escapeMarkup(cell)}</${tag}>`)
      .join("");
  const ems = emsOf([headings, ...rows], isNumber);
  const turned = emsOf([headings.map((heading, i) => (isNumber[i] ? "" : heading)), ...rows], isNumber);
  const isTotal = (r: number) => section.hasTotal && r === rows.length - 1;
  // Where the last column is summed up and there is room, a bar shows each row against the largest.
  const hasBars = section.hasTotal && ems < 40;
  const sizes = hasBars ? section.table.slice(1, -1).map((row) => Number(row.at(-1))) : [];
  const bar = (r: number) => {
    const width = Math.max(0, Math.round(((sizes[r] ?? 0) / Math.max(1, ...sizes)) * 100));
    return hasBars ? `<td class="bar"><i style="width:${width}%"></i></td>` : "";
  };
  const body = rows.map(
    (row, r) => `<tr${isTotal(r) ? ' class="total"' : ""}>${cells(row, "td")}${bar(r)}</tr>`,
  );
  const head = `<tr>${cells(headings, "th")}${hasBars ? '<th class="bar"></th>' : ""}</tr>`;
  return `<div tabindex="0" style="--ems:${ems};--turned:${turned}"><table>
<thead>${head}</thead><tbody>${body.join("\n")}</tbody></table></div>`;
}

/** A page without scripts. */
export const writeHtml = ({ title, subtitle, words, sections }: ReportDocument) =>
  `<!doctype html><html lang="${escapeMarkup(words.languageTag)}"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeMarkup(title)}</title><style>${style}</style><h1>${escapeMarkup(title)}</h1><p>${escapeMarkup(subtitle)}</p>
${sections.map((one) => (one.title ? `<h2>${escapeMarkup(one.title)}</h2>` : "") + tableHtml(one, words.noRecords)).join("\n")}</html>`;
