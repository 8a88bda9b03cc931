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
    const data = name === undefined ? undefined : (book.Sheets[name]?.["!data"] ?? []);
    process.send?.({ rows: data && Array.from(data, (row = []) => Array.from(row.slice(0, 200), cellText)) });
  } catch (error) {
    process.send?.({ fault: /password|encrypt/i.test(String(error)) ? "encrypted" : "unreadable" });
  }
});
