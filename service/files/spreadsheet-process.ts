import { type CellObject, read } from "@e965/xlsx";
import { storable } from "../core/bodies";

/** Runs in a process of its own, which may be killed: a small workbook can unpack to gigabytes. */
function cellText(cell: CellObject | undefined): string {
  if (cell?.v === undefined || cell.t === "e") return "";
  if (cell.v instanceof Date) return cell.v.toISOString().slice(0, 10);
  // The shown text has leading zeros; the value has the digits that "4.42079E+11" loses.
  if (cell.t === "n" && /^\d+$/.test(cell.w ?? "") && Number(cell.w) === cell.v) return cell.w as string;
  return storable(String(cell.v)).trim();
}

/** A text that stands in many cells is packed once, so a workbook of a few kilobytes can hold gigabytes of it. */
const maxCharacters = 20_000_000;

/** Gives nothing where the sheet has more text than that. */
function textsOf(data: (CellObject[] | undefined)[]): string[][] | undefined {
  const rows: string[][] = [];
  let characters = 0;
  for (const row of data) {
    const texts = Array.from(row?.slice(0, 200) ?? [], cellText);
    // An empty cell takes room too.
    for (const text of texts) characters += text.length + 1;
    if (characters > maxCharacters) return undefined;
    rows.push(texts);
  }
  return rows;
}

process.once("message", ({ bytes, sheetRows }: { bytes: Uint8Array; sheetRows: number }) => {
  try {
    const book = read(bytes, {
      dense: true,
      sheetRows,
      cellDates: true,
      UTC: true,
      cellFormula: false,
      cellHTML: false,
    });
    const name = book.SheetNames.find((sheet) => sheet.trim().toLowerCase() === "data");
    if (name === undefined) return void process.send?.({});
    const rows = textsOf(book.Sheets[name]?.["!data"] ?? []);
    process.send?.(rows ? { rows } : { fault: "manyCharacters" });
  } catch (error) {
    process.send?.({ fault: /password|encrypt/i.test(String(error)) ? "encrypted" : "unreadable" });
  }
});
