import { stringify } from "csv-stringify/sync";
import { limiter, oneFileAtATime } from "../core/limiter";
import { Refusal } from "../core/refusal";
import { mapInSlices } from "../core/slices";
import { entryKey } from "../core/text";
import { askChildProcess } from "./child-process";
import { formulaError, isFilled } from "./formula-error";

export interface SheetColumn<Key extends string = string> {
  key: Key;
  heading: string;
  /** The file is refused without this column. */
  required?: boolean;
  /** An error such as #N/A is read as "#N/A", not as an empty cell. */
  keepsErrors?: boolean;
  /** For the sheet "Instruction" of a template. */
  hint?: string;
}

/**
 * A row that holds anything, with its number in the sheet. Dates come as YYYY-MM-DD. The cells of a hidden row are empty:
 * whoever filters out those who have left does not mean them.
 */
export type SheetRow<Key extends string> = {
  rowNumber: number;
  isHidden?: boolean;
  cells: Record<Key, string>;
};

/** What offices write between several entries in one cell. */
export const cellSeparator = /[,;、\r\n]/;

/** People read the text; in a workbook the cell holds the value, which sorts and adds up. */
export class ShownValue {
  constructor(
    readonly text: string,
    readonly value: number,
    readonly format: string,
  ) {}
  toString() {
    return this.text;
  }
}
/** Days are YYYY-MM-DD. The default format follows the settings of whoever opens the workbook. */
export const shownDate = (text: string, day: string, format = "m/d/yy") =>
  new ShownValue(text, Date.parse(day) / 86_400_000 + 25_569, format);
export const shownShare = (text: string, share: number) => new ShownValue(text, share, "0.0%");

type Table = (string | number | ShownValue | null | undefined)[][];

const maxRows = 50_000;
const limited = limiter(2);

type Result = {
  /** `null` stands for a hidden row. */
  rows?: (string[] | null)[];
  fault?: "encrypted" | "unreadable" | "tooLarge" | "manyCharacters";
};

const faults = {
  empty: "The file is empty.",
  encrypted: "The workbook is protected by a password. Please save it without one.",
  unreadable: "The file is not a workbook that can be read. Please save it as .xlsx.",
  tooLarge: "The workbook is too large. Please split it into several files.",
  noData: "The workbook has no sheet “Data”. Please use the template.",
  manyRows: "The workbook has more than 50,000 rows. Please split it into several files.",
  manyCharacters:
    "The workbook has more than 20 million characters. Please split it into several files, or shorten its texts.",
  columns: "The first row lacks: {columns}. Please use the template.",
  noRows: "The workbook has no rows below its headings.",
};

async function readInProcess(bytes: Buffer): Promise<Result> {
  const script = new URL("./spreadsheet-process.ts", import.meta.url);
  return (
    (await askChildProcess<Result>(script, { bytes, sheetRows: maxRows + 2 }, 30)) ?? { fault: "tooLarge" }
  );
}

/** Without a zip or OLE signature the library would take any bytes for CSV. */
const isWorkbook = (bytes: Buffer) => /^(504b0304|d0cf11e0a1b11ae1)/.test(bytes.toString("hex", 0, 8));

/** Offices break headings into lines, and add signs such as "*" and "?". A very long one would hold the service up. */
const headingKey = (heading: string) => entryKey(heading.slice(0, 99)).replace(/[ ?:*]/g, "");

/** Reads the sheet "Data" of an uploaded .xlsx or .xls by its headings, or refuses it under `refusalCode` with the reason. */
export async function readSpreadsheet<Key extends string>(
  base64: string,
  columns: readonly SheetColumn<Key>[],
  sender: { userId: number },
  refusalCode = 400,
): Promise<SheetRow<Key>[]> {
  const refuse = (fault: keyof typeof faults, messageValues = {}) =>
    new Refusal(refusalCode, faults[fault], { messageKey: `workbook_${fault}`, messageValues });
  const bytes = Buffer.from(base64.replace(/^data:[^,]*,/, ""), "base64");
  if (bytes.length === 0) throw refuse("empty");
  if (!isWorkbook(bytes)) throw refuse("unreadable");
  const { rows, fault } = await oneFileAtATime(sender, () => limited(() => readInProcess(bytes)));
  if (fault) throw refuse(fault);
  if (!rows) throw refuse("noData");
  const [head, ...body] = rows;
  if (body.length > maxRows) throw refuse("manyRows");
  const headings = (head ?? []).map(headingKey);
  const places = columns.map((column) => ({ ...column, at: headings.indexOf(headingKey(column.heading)) }));
  const missing = places.filter(({ required, at }) => required && at < 0).map(({ heading }) => heading);
  if (missing.length > 0) throw refuse("columns", { columns: missing.join(", ") });
  const cellOf = (text = "", keepsErrors = false) => (text === formulaError && !keepsErrors ? "" : text);
  const numbered = await mapInSlices(body, (row, i) => ({
    rowNumber: i + 2,
    isHidden: row === null,
    cells: Object.fromEntries(
      places.map(({ key, at, keepsErrors }) => [key, cellOf(row?.[at], keepsErrors)]),
    ) as Record<Key, string>,
  }));
  const filled = numbered.filter(
    ({ isHidden }, i) => isHidden || places.some(({ at }) => isFilled(body[i]?.[at])),
  );
  if (filled.length === 0) throw refuse("noRows");
  return filled;
}

const workbookCell = (cell: Table[number][number]) =>
  cell instanceof ShownValue ? { t: "n", v: cell.value, z: cell.format } : cell;

/** Texts stay texts: nothing in a cell becomes a formula. */
export async function writeWorkbook(
  sheets: Record<string, Table>,
  kind: "xlsx" | "xls" = "xlsx",
): Promise<Buffer> {
  const { utils, write } = await import("@e965/xlsx");
  const book = utils.book_new();
  for (const [name, table] of Object.entries(sheets)) {
    const sheet = utils.aoa_to_sheet(
      table.map((row) => row.map(workbookCell)),
      { dense: true },
    );
    const widthOf = (i: number) =>
      Math.max(10, ...table.slice(0, 100).map((row) => String(row[i] ?? "").length + 2));
    sheet["!cols"] = table[0]?.map((_, i) => ({ wch: Math.min(70, widthOf(i)) }));
    utils.book_append_sheet(book, sheet, name);
  }
  return write(book, { type: "buffer", bookType: kind === "xls" ? "biff8" : "xlsx", compression: true });
}

/** The workbook that `readSpreadsheet` expects for these columns. */
export const writeTemplate = (columns: readonly SheetColumn[], examples: Table = [], kind?: "xlsx" | "xls") =>
  writeWorkbook(
    {
      Data: [columns.map(({ heading }) => heading), ...examples],
      Instruction: [
        ["Column", "Required", "What to enter"],
        ...columns.map(({ heading, required, hint }) => [heading, required ? "Yes" : "No", hint]),
      ],
    },
    kind,
  );

/** A telephone number and a negative amount begin like a formula, but are none. */
const isFormula = (text: string) => /^[=+\-@\t\r＝＋－＠]/.test(text) && !/^[\d ()+.,-]+$/.test(text);

/** Where ";" or a tab separates cells, the part behind it is a cell of its own, in spite of the quotes around both. */
const hiddenFormula = /(?=[=+\-@＝＋－＠])(?<=[;\t\r\n][\s"]*)/g;

export const writeCsv = (table: Table) => {
  const csvCell = (cell: Table[number][number]) => {
    if (typeof cell === "number") return cell;
    const text = String(cell ?? "").replace(hiddenFormula, "'");
    return isFormula(text) ? `'${text}` : text;
  };
  return Buffer.from(
    stringify(
      table.map((row) => row.map(csvCell)),
      { bom: true },
    ),
  );
};
