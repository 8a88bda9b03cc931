/*
 * Checks how workbooks and CSV files are read and written, with real files built in memory but for
 * one fixture. A reading case passes the bytes of a workbook through `readSpreadsheet`, and so
 * through its child process, then compares row numbers and texts. Only the sheet "Data" is read,
 * which is why `bookOf` gives its sheet that name. CSV cases compare the written bytes as text.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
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
    // The headings take row 1, so the examples stand in rows 2 to 4. The empty row 3 is dropped,
    // yet the next keeps its number 4. The space after "Zoë" is trimmed.
    const file = await writeTemplate(columns, [["Zoë ", 442079460958], [], ["=1+1"]], kind);
    expect(await read(file)).toMatchObject([
      { rowNumber: 2, cells: { name: "Zoë", zip: "442079460958" } },
      { rowNumber: 4, cells: { name: "=1+1", zip: "" } },
    ]);
  },
);

const bookOf = (rows: unknown[][], merges: string[] = []) => {
  const book = utils.book_new();
  const sheet = utils.aoa_to_sheet(rows);
  sheet["!merges"] = merges.map(utils.decode_range);
  utils.book_append_sheet(book, sheet, "Data");
  return write(book, { type: "buffer" }) as Buffer;
};

test("hidden rows of both kinds of workbook give nothing but their place", async () => {
  const sheet = utils.aoa_to_sheet([
    ["Name", "Zip"],
    ["Ada"],
    ["Bea"],
    [],
    ["Cleo"],
    [null, "x"],
    [null, null, "Yes"],
  ]);
  // Row 5 is hidden but holds the text of the merge, so merges must be spread before hidden rows
  // are blanked, or row 6 would lose "Cleo". Rows 4 and 7 are hidden too, but drop out, having no
  // text under a heading.
  sheet["!merges"] = [utils.decode_range("A5:A6")];
  // The values of a drop-down stand beside the table, and nobody looks for them in it.
  sheet["!rows"] = [true, false, true, true, true, false, true].map((hidden) => ({ hidden }));
  const written = write({ SheetNames: ["Data"], Sheets: { Data: sheet } }, { type: "buffer" });
  const filtered = readFileSync(join(import.meta.dirname, "fixtures/filtered.xls"));
  const hidden = { isHidden: true, cells: { name: "", zip: "" } };
  for (const file of [written, filtered])
    expect(await read(file)).toMatchObject([
      { rowNumber: 2, cells: { name: "Ada", zip: "" } },
      { rowNumber: 3, ...hidden },
      { rowNumber: 5, ...hidden },
      // The merged cell shows its text in the row that is left of it.
      { rowNumber: 6, cells: { name: "Cleo", zip: "x" } },
    ]);
});

test("codes, dates and times are read as people see them, other numbers by their value", async () => {
  // "1.10" keeps its zero, as it equals the value and has a digit other than 0 behind the point;
  // "3.00" has none and becomes "3". The text of 2.345 is rounded and no longer equals it, so the
  // value counts. A time such as 0.75 falls before 1900, so its shown text is taken.
  const cases: [value: number, format: string, text: string][] = [
    [1067, "00000", "01067"],
    [4711, "[$-407]00000", "04711"],
    [1067, '"D-"00000', "D-01067"],
    [42, '"P"000', "P042"],
    [4711, '"SEK" 0', "4711"],
    [2079460958, "000 0000 0000", "020 7946 0958"],
    [442079460958, "+00 00 0000 0000", "+44 20 7946 0958"],
    [2079460958, '"(0"00")" 0000 0000', "(020) 7946 0958"],
    [1000001, '"〒"000-0000', "〒100-0001"],
    [1234567, '000"–"0000', "123-4567"],
    [1.1, "0.00", "1.10"],
    [1.1, "General", "1.1"],
    [442079460958, "General", "442079460958"],
    [3, "0.00", "3"],
    [2.345, "0.00", "2.345"],
    [1234.5, "#,##0.00", "1234.5"],
    [12.5, '"$"0.00', "12.5"],
    [-7, "0_);(0)", "-7"],
    [0.5, "0%", "0.5"],
    [0.5, "# ?/?", "0.5"],
    [0, "0.0", "0"],
    [32874, "m/d/yy", "1990-01-01"],
    [32874.5, "dd/mm/yyyy", "1990-01-01"],
    [0.75, "hh:mm", "18:00"],
  ];
  const rows = await read(bookOf([["Name"], ...cases.map(([v, z]) => [{ t: "n", v, z }])]));
  expect(rows.map(({ cells }) => cells.name)).toEqual(cases.map(([, , text]) => text));
});

test("columns are found by headings as offices write them, and errors and merged cells have their meaning", async () => {
  const missing = { t: "e", v: 42 };
  const rows = [
    ["ZIP\u00a0Code", "Zip", " Full\r\nname *:", "Company?"],
    ["-", "1", "Ada", "Yard"],
    ["-", missing, "Bea"],
    // Nobody stands here, though a formula was filled down and cells are merged.
    [null, missing, null, missing],
    [null, null, "Cleo", { t: "e", f: "A1#" }],
    [null, null, "Cora", { t: "z", f: "1+1" }],
    [null, "5", "Dora", "Dock"],
    ...Array(50_000).fill([null, missing]),
  ];
  const columns = [
    { key: "name", heading: "Full Name", required: true },
    { key: "zip", heading: "Zip" },
    { key: "company", heading: "Company", keepsErrors: true },
  ] as const;
  // D1:D2 starts in the headings and is not spread, or "Company?" would replace "Yard"; D2:D4
  // gives "Yard" to Bea. At most 50,002 of the 50,007 rows are read, and those below Dora are cut
  // off, or 50,001 rows under the headings would be refused as too many.
  const file = bookOf(rows, ["D1:D2", "D2:D4", "B2:C2", "B7:B900"]).toString("base64");
  expect((await readSpreadsheet(file, columns, { userId: 1 })).map(({ cells }) => cells)).toEqual([
    { name: "Ada", zip: "1", company: "Yard" },
    { name: "Bea", zip: "", company: "Yard" },
    { name: "Cleo", zip: "", company: "#N/A" },
    { name: "Cora", zip: "", company: "#N/A" },
    { name: "Dora", zip: "5", company: "Dock" },
  ]);
});

// The torn file still begins with the zip signature, so it fails only in the child process. Each
// long text takes 30,001 characters of room, one for the cell itself, and 700 make 21,000,700.
// Copies of a merged text count alike, though the file holds it once.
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
  [
    "one with a long text in a merged cell",
    async () => bookOf([["Name"], ["y".repeat(30_000)], ...Array(700).fill([null, "x"])], ["A2:A999"]),
    "20 million characters",
  ],
])("%s is refused with a reason", async (_case, make, reason) => {
  await expect(read(await make())).rejects.toThrow(reason);
});

// An apostrophe goes before a sign that begins the cell or follows ";" or a tab, so the one in
// "b=" stays bare. Texts of only digits, spaces and ()+.,- pass.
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
  // Read by the library itself, as `readSpreadsheet` gives only texts. The day is stored as 20,517
  // days since 1970 plus 25,569, which is 46,086.
  const sheet = xlsx.read(await writeWorkbook({ Data: [row] }), { cellDates: true, UTC: true }).Sheets.Data;
  expect([sheet?.A1?.v, sheet?.B1?.v, sheet?.B1?.w]).toEqual([new Date("2026-03-05"), 0.125, "12.5%"]);
  expect(writeCsv([row]).toString()).toBe('\ufeff5. März,"12,5 %"\n');
});
