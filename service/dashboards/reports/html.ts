import { escapeMarkup } from "../../core/text";
import type { Words } from "../texts";
import type { ReportTable } from "./catalogue";

export interface ReportDocument {
  title: string;
  /** What it covers. */
  subtitle: string;
  words: Pick<Words, "noRecords" | "languageTag">;
  sections: (ReportTable & { title?: string })[];
}

/** The cells as people read them, and which columns hold numbers. */
export function shownCells({ table: [headings, ...rows], decimals = [] }: ReportTable) {
  return {
    headings,
    rows: rows.map((row) =>
      row.map((cell, i) => (typeof cell === "number" ? cell.toFixed(decimals[i]) : String(cell))),
    ),
    isNumber: headings.map((_, i) => i > 0 && typeof rows[0]?.[i] === "number"),
  };
}

const style = `body{margin:16px;color:#1d2b30;background:#fff;font:14px/1.45 system-ui,sans-serif}
h1{margin:0;font-size:20px}h2{margin:24px 0 0;font-size:16px}p{margin:2px 0 0;color:#52646a}
div{margin-top:10px;overflow-x:auto}table{width:100%;border-collapse:collapse;font-variant-numeric:tabular-nums}
th,td{padding:7px 10px;border-bottom:1px solid #d3dee1;text-align:left;vertical-align:top}
th{background:#f2f6f7;color:#52646a;font-size:13px;vertical-align:bottom}td:first-child,.short{white-space:nowrap}
.long{min-width:240px}.number{text-align:right}.total td{border-top:2px solid #0f6478;border-bottom:0;font-weight:650}
.bar{width:25%;min-width:60px;vertical-align:middle}i{display:block;height:10px;border-radius:3px;background:#5aaec1;print-color-adjust:exact}
@media (max-width:480px){body{margin:4px}th,td{padding:7px 6px}.bar{display:none}}`;

function tableHtml(section: ReportTable, noRecords: string) {
  const { headings, rows, isNumber } = shownCells(section);
  if (rows.length === 0) return `<div>${escapeMarkup(noRecords)}</div>`;
  const kindOf = (cell: string, i: number) =>
    isNumber[i] ? "number" : cell.length > 40 ? "long" : cell.length < 14 ? "short" : "";
  const cells = (row: string[], tag: string) =>
    row.map((cell, i) => `<${tag} class="${kindOf(cell, i)}">${escapeMarkup(cell)}</${tag}>`).join("");
  const isTotal = (r: number) => section.hasTotal && r === rows.length - 1;
  // Where the last column is summed up, a bar shows each row against the largest.
  const sizes = section.hasTotal ? rows.slice(0, -1).map((row) => Number(row.at(-1))) : [];
  const bar = (r: number) => {
    const width = Math.max(0, Math.round(((sizes[r] ?? 0) / Math.max(1, ...sizes)) * 100));
    return section.hasTotal ? `<td class="bar"><i style="width:${width}%"></i></td>` : "";
  };
  const body = rows.map(
    (row, r) => `<tr${isTotal(r) ? ' class="total"' : ""}>${cells(row, "td")}${bar(r)}</tr>`,
  );
  const head = `<tr>${cells(headings, "th")}${section.hasTotal ? '<th class="bar"></th>' : ""}</tr>`;
  return `<div tabindex="0"><table><thead>${head}</thead><tbody>${body.join("\n")}</tbody></table></div>`;
}

/** A page without scripts. */
export const writeHtml = ({ title, subtitle, words, sections }: ReportDocument) =>
  `<!doctype html><html lang="${escapeMarkup(words.languageTag)}"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeMarkup(title)}</title><style>${style}</style><h1>${escapeMarkup(title)}</h1><p>${escapeMarkup(subtitle)}</p>
${sections.map((one) => (one.title ? `<h2>${escapeMarkup(one.title)}</h2>` : "") + tableHtml(one, words.noRecords)).join("\n")}</html>`;
