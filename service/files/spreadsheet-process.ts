import { type CellObject, type DenseWorkSheet, type ParsingOptions, read, type WorkBook } from "@e965/xlsx";
import { digitsOf, plainNumber } from "../../contract/contact-rules";
import { storable } from "../core/bodies";
import { formulaError, isFilled } from "./formula-error";

/** Such as 01067, D-01067, P042, +44 20 7946 0958, (020) 7946 0958, 〒100-0001 and 12-345. */
const code = /^(?:[A-Z]+-?(?=\d)|(?!0\.)(?=[0+(〒]|\d+-))[\d ()+./〒-]*\d$/;

/**
 * The shown text of a number has the zeros of a code, and tells room 1.10 from 1.1. The value has the digits that
 * "4.42079E+11" loses, and is what an amount, a share or a rounded number means.
 */
function numberText(value: number, shown = ""): string {
  if (/^(\d+|\d+\.\d*[1-9]\d*)$/.test(shown) && Number(shown) === value) return shown;
  // The library writes the language of a format, such as [$-407], as "$".
  const plain = plainNumber(shown).replace("$", "").trim();
  return code.test(plain) && Number(digitsOf(plain)) === value ? plain : String(value);
}

/** No cell of a spreadsheet program holds more. A longer one would hold the service up. */
const maxCellLength = 32_767;

/** Runs in a process of its own, which may be killed: a small workbook can unpack to gigabytes. */
function cellText(cell: CellObject | undefined): string {
  // Programs write formulas whose result is first calculated as the file is opened: such a cell only looks empty here.
  if (cell?.t === "e" || (cell?.t === "z" && cell.f)) return formulaError;
  if (cell?.v === undefined) return "";
  // A time alone has no day.
  if (cell.v instanceof Date)
    return (cell.v.getUTCFullYear() < 1900 && cell.w) || cell.v.toISOString().slice(0, 10);
  if (typeof cell.v === "number") return numberText(cell.v, cell.w);
  return storable(String(cell.v).slice(0, maxCellLength)).trim();
}

/** A text that stands in many cells is packed once, so a workbook of a few kilobytes can hold gigabytes of it. */
const maxCharacters = 20_000_000;

/**
 * The texts of the rows, with `null` for a hidden one that has any under a heading: beside the table, people hide the values
 * of their drop-downs. Gives nothing where the sheet has more text than that.
 */
function textsOf({
  "!data": data = [],
  "!merges": merges = [],
  "!rows": settings = [],
}: Partial<DenseWorkSheet>) {
  const rows: string[][] = [];
  let room = maxCharacters;
  for (const row of data) {
    const texts = Array.from(row?.slice(0, 200) ?? [], cellText);
    // An empty cell takes room too.
    for (const text of texts) room -= text.length + 1;
    if (room < 0) return undefined;
    rows.push(texts);
  }
  const hasText = rows.map((texts) => texts.some(isFilled));
  // Borders and formulas often go on far below the last entry.
  rows.length = hasText.lastIndexOf(true) + 1;
  // A merged cell below the headings holds for each of its rows that has anything else.
  for (const { s: start, e: end } of merges) {
    const text = start.r > 0 && rows[start.r]?.[start.c];
    if (!text) continue;
    for (let r = start.r + 1; r <= end.r && r < rows.length; r++) {
      room -= text.length + 1;
      if (room < 0) return undefined;
      const row = rows[r];
      if (row && hasText[r]) row[start.c] = text;
    }
  }
  const [headings = []] = rows;
  const shown = rows.map((texts, r) => {
    if (r === 0 || !settings[r]?.hidden) return texts;
    return texts.some((text, i) => isFilled(text) && isFilled(headings[i])) ? null : [];
  });
  return { rows: shown };
}

interface Job {
  bytes: Uint8Array;
  sheetRows: number;
}

function bookOf({ bytes, sheetRows }: Job, more: ParsingOptions) {
  const isXls = bytes[0] !== "P".charCodeAt(0);
  return read(bytes, {
    dense: true,
    sheetRows,
    cellDates: true,
    UTC: true,
    // An old .xls keeps every result, and the library fails on some of its formulas.
    cellFormula: !isXls,
    sheetStubs: true,
    cellHTML: false,
    ...more,
  });
}

/**
 * Gives nothing where rows of an .xlsx may be hidden: the library tells which only with the styles. They take it several
 * times as long in some workbooks, and it fails on some themes.
 */
function bookWithoutStyles(job: Job) {
  const marks = ['hidden="1"', 'hidden="true"'];
  const book: WorkBook & { files?: Record<string, { content?: Buffer }> } = bookOf(job, { bookFiles: true });
  // The file of the workbook itself hides the names of filters.
  const hides = Object.entries(book.files ?? {}).some(
    ([path, { content }]) =>
      path.endsWith("workbook.bin") ||
      (!path.endsWith("workbook.xml") && marks.some((mark) => content?.includes(mark))),
  );
  return hides ? undefined : book;
}

process.once("message", (job: Job) => {
  try {
    const book = bookWithoutStyles(job) ?? bookOf(job, { cellStyles: true });
    const name = book.SheetNames.find((sheet) => sheet.trim().toLowerCase() === "data");
    if (name === undefined) return void process.send?.({});
    process.send?.(textsOf(book.Sheets[name] ?? {}) ?? { fault: "manyCharacters" });
  } catch (error) {
    process.send?.({ fault: /password|encrypt/i.test(String(error)) ? "encrypted" : "unreadable" });
  }
});
