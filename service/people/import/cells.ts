import { plainAddress, plainNumber } from "../../../contract/contact-rules";
import { parseDay } from "../../core/days";
import { mapInSlices } from "../../core/slices";
import { cellSeparator, type SheetRow } from "../../files/spreadsheets";
import type { MemberKey } from "./columns";

export type Row = SheetRow<MemberKey>;
export type Cells = Row["cells"];

export const maxCell = 254;

const oneLine = (cell: string) =>
  cell
    .slice(0, maxCell + 1)
    .replace(/[\p{Cc}\p{Cs}]+/gu, " ")
    .trim();

function cleaned(cells: Cells): Cells {
  const plain = Object.fromEntries(Object.entries(cells).map(([key, cell]) => [key, oneLine(cell)])) as Cells;
  return {
    ...plain,
    empId: plainNumber(plain.empId),
    email: plainAddress(plain.email),
    reportToEmail: plainAddress(oneLine(cells.reportToEmail.split(cellSeparator).join(","))),
  };
}

const withDayFirst = (typed: string) => typed.replace(/^(\d\d?)\/(\d\d?)(?=\/\d{4}$)/, "$2/$1");

/** Whether a date such as 13/04/1990 or 04/13/1990 can be read in one order alone. */
function onlyOrderOf(typed: string) {
  const plain = plainNumber(typed);
  const [isMonthFirst, isDayFirst] = [plain, withDayFirst(plain)].map((day) => Boolean(parseDay(day)));
  if (isMonthFirst !== isDayFirst) return isDayFirst ? "day" : "month";
}

/** Also understands 31.12.1990, 1990/12/31 and 1990年12月31日. What is no date stays as it was typed. */
function readDay(typed: string, isDayFirst: boolean) {
  const plain = plainNumber(typed);
  const monthFirst = (isDayFirst ? withDayFirst(plain) : plain)
    .replace(/^(\d\d?)\.(\d\d?)\.(\d{4})$/, "$2/$1/$3")
    .replace(/^(\d{4})(?:\/(\d\d?)\/(\d\d?)|年(\d\d?)月(\d\d?)日)$/, "$2$4/$3$5/$1");
  return parseDay(monthFirst) ?? typed;
}

/** The rows of a workbook as they are understood. Its dates have one order: British lists put the day first. */
export async function readRows(sheet: Row[]): Promise<Row[]> {
  const rows = await mapInSlices(sheet, (row) => ({ ...row, cells: cleaned(row.cells) }));
  const orders = new Set(await mapInSlices(rows, ({ cells }) => onlyOrderOf(cells.dob)));
  const isDayFirst = orders.has("day") && !orders.has("month");
  return mapInSlices(rows, ({ cells, ...row }) => ({
    ...row,
    cells: { ...cells, dob: readDay(cells.dob, isDayFirst) },
  }));
}
