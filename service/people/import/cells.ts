import { plainAddress } from "../../../contract/contact-rules";
import { mapInSlices } from "../../core/slices";
import type { SheetRow } from "../../files/spreadsheets";
import type { MemberKey } from "./columns";

export type Row = SheetRow<MemberKey>;
export type Cells = Row["cells"];

export const maxCell = 254;

function cleaned(cells: Cells): Cells {
  const plain = Object.fromEntries(
    Object.entries(cells).map(([key, cell]) => [
      key,
      cell
        .slice(0, maxCell + 1)
        .replace(/[\p{Cc}\p{Cs}]+/gu, " ")
        .trim(),
    ]),
  ) as Cells;
  return { ...plain, email: plainAddress(plain.email), reportToEmail: plainAddress(plain.reportToEmail) };
}

/** The rows of a workbook as they are understood. */
export const readRows = (sheet: Row[]) =>
  mapInSlices(sheet, (row) => ({ ...row, cells: cleaned(row.cells) }));
