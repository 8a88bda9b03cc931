import * as xlsx from "@e965/xlsx";
import { expect, test } from "vitest";
import {
  readSpreadsheet,
  shownDate,
  shownShare,
  writeCsv,
  writeTemplate,
  writeWorkbook,
} from "./spreadsheets";

const { utils, write } = xlsx;

const columns = [
  { key: "name", heading: "Name", required: true },
  { key: "zip", heading: "Zip" },
] as const;
const read = (bytes: Buffer) => readSpreadsheet(bytes.toString("base64"), columns, { userId: 1 });

test.each(["xlsx", "xls"] as const)(
  "a filled %s template is read back with its row numbers",
  async (kind) => {
    expect(await read(await writeTemplate(columns, [["Zoë ", 442079460958], [], ["=1+1"]], kind))).toEqual([
      { rowNumber: 2, cells: { name: "Zoë", zip: "442079460958" } },
      { rowNumber: 4, cells: { name: "=1+1", zip: "" } },
    ]);
  },
);

test("columns are found by heading, and numbers and dates are read as people see them", async () => {
  const book = utils.book_new();
  const row = [
    { t: "n", v: 1067, z: "00000" },
    { t: "n", v: 32874, z: "m/d/yy" },
  ];
  utils.book_append_sheet(book, utils.aoa_to_sheet([["ZIP", "name"], row]), "Data");
  expect((await read(write(book, { type: "buffer" })))[0]?.cells).toEqual({
    zip: "01067",
    name: "1990-01-01",
  });
});

test.each<[string, () => Promise<Buffer>, string]>([
  ["nothing", async () => Buffer.alloc(0), "empty"],
  ["a text", async () => Buffer.from("Name\nHall"), "not a workbook"],
  ["a torn workbook", async () => (await writeTemplate(columns, [["a"]])).subarray(0, 900), "not a workbook"],
  ["another workbook", () => writeWorkbook({ Sheet1: [["Name"], ["a"]] }), "no sheet “Data”"],
  ["other headings", () => writeWorkbook({ Data: [["Zip"], ["1"]] }), "lacks: Name"],
  ["an untouched template", () => writeTemplate(columns), "no rows"],
  [
    "a small workbook with one long text in many cells",
    () => writeWorkbook({ Data: [["Name"], ...Array(700).fill(["y".repeat(30_000)])] }),
    "20 million characters",
  ],
])("%s is refused with a reason", async (_case, make, reason) => {
  await expect(read(await make())).rejects.toThrow(reason);
});

test.each([
  ["=cmd()", "'=cmd()"],
  ["+49 (0)30 123-45", "+49 (0)30 123-45"],
  ["-12.50", "-12.50"],
  ["-12,50", '"-12,50"'],
  ["-1+cmd|x", "'-1+cmd|x"],
  ["@SUM(1)", "'@SUM(1)"],
  ["＝1", "'＝1"],
  ["text;=cmd|x", "text;'=cmd|x"],
  ["a;b\t@SUM(1)", "a;b\t'@SUM(1)"],
  ["a;\t \t=1;b= ;+2", "a;\t \t'=1;b= ;'+2"],
  [-1.5, "-1.5"],
  [null, ""],
])("in a CSV file %s runs no formula, and telephone numbers and amounts keep their form", (cell, written) => {
  expect(writeCsv([["a", cell]]).toString()).toBe(`\ufeffa,${written}\n`);
});

test("dates and shares are values in a workbook, and texts elsewhere", async () => {
  const row = [shownDate("5. März", "2026-03-05"), shownShare("12,5 %", 0.125)];
  const sheet = xlsx.read(await writeWorkbook({ Data: [row] }), { cellDates: true, UTC: true }).Sheets.Data;
  expect([sheet?.A1?.v, sheet?.B1?.v, sheet?.B1?.w]).toEqual([new Date("2026-03-05"), 0.125, "12.5%"]);
  expect(writeCsv([row]).toString()).toBe('\ufeff5. März,"12,5 %"\n');
});
