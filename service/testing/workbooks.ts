import { read, write } from "@e965/xlsx";

/** The workbook as a filter leaves it that hides one row. */
export function withHiddenRow(workbook: Buffer, rowNumber: number): Buffer {
  const book = read(workbook);
  for (const sheet of Object.values(book.Sheets))
    sheet["!rows"] = [...Array(rowNumber - 1).fill({}), { hidden: true }];
  return write(book, { type: "buffer", bookType: "xlsx" });
}
