/*
 * Runs reports against a test service: who may read them, which concerns and payments they count,
 * and how each file format shows them. Most tests ask for a report by its name and parameters, get
 * the address of a file in return, and fetch that as the same person. All share one service and
 * its database, so rows added or changed by one test stay for those after it. Days of their own,
 * such as 7 March, keep their figures apart.
 */
import { PDFDocument } from "@cantoo/pdf-lib";
import { read, utils } from "@e965/xlsx";
import { and, eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { shownDay } from "../../core/dates";
import { todayIn } from "../../core/days";
import { shownDate } from "../../files/spreadsheets";
import { concern } from "../../tables/concerns";
import { customerPayment } from "../../tables/customers";
import { account, person } from "../../tables/people";
import { addConcern } from "../../testing/concerns";
import { type Person, startTestService, type TestService } from "../../testing/service";
import { type PanelTable, sum } from "../shape";
import { shownCells } from "./html";
import { columnWidths, Sheet } from "./pdf";

const root = "restReportWsUrl";
const [list, daily] = ["rpt_ConcernList.jrxml", "rpt_Fernquist_DailyCashReport.jrxml"];
let service: TestService;
let admin: Person;
// All three concerns are of one day, but the list for project 21 holds only the first two.
beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin");
  const createdAt = new Date("2020-03-05T12:00:00Z");
  await addConcern(service.db, { createdAt, text: "=1+1 <script>alert(1)</script>" });
  await addConcern(service.db, { createdAt, by: "reporter2", anonymous: false, text: "Zażółć 安全 🙂" });
  await addConcern(service.db, { createdAt, by: "aisha", text: "Of the plant" });
});
afterAll(() => service.close());

/**
 * Only the path of the address is used. Without an address, `new URL("")` throws, so a test fails
 * here if its report was refused or not found.
 */
const get = ({ cookie }: Person, address = "") =>
  service.app.inject({ url: new URL(address).pathname, headers: { cookie } });

/**
 * `more` is spread last, so a test can replace a default parameter or add one, such as
 * `pTransactionDate`.
 */
function ask(who: Person, reportXMLName: string, exportType: "H" | "X" | "C" | "P" = "C", more = {}) {
  const values = { pProjectId: 21, pFromDate: "03/05/2020", pToDate: "03/05/2020", ...more };
  return who.call(root, "getReportData", {
    isOnePagePerSheet: "true",
    clientId: -1,
    reportNumber: "10",
    applyPagination: "false",
    excelSheetNames: [],
    startPageIndex: "0",
    endPageIndex: "9",
    reportOutputFileName: "../Report",
    webServiceURL: "",
    exportType,
    reportXMLName,
    keyValuePairs: Object.entries(values).map(([stringKey, objectValue]) => ({ stringKey, objectValue })),
  });
}
const run = async (...asked: Parameters<typeof ask>) => get(asked[0], (await ask(...asked)).fileName);
/**
 * What `reportPage` holds depends on the parent: for reports under a group it is the name to pass
 * to `run`, and for those under -1 an address to `get`.
 */
const listed = async (who: Person, parentReportId: number) =>
  (
    await who.call(root, "getReportListData", {
      active: "Y",
      parentReportId,
      reportId: -1,
      clientId: 11,
      projectId: -1,
      userId: 0,
    })
  ).reportList ?? [];

test("the list of concerns names reporters as the inbox does, and runs nothing that they wrote", async () => {
  const sheet =
    read((await run(admin, list, "X")).rawPayload, { cellDates: true, UTC: true }).Sheets.Data ?? {};
  // Arrays must match in length too, so this also proves that the third concern is left out.
  expect(utils.sheet_to_json(sheet)).toMatchObject([
    { Speaker: "Tobias Okafor", Comment: "Zażółć 安全 🙂" },
    { Speaker: "Anonymous", Date: new Date("2020-03-05"), Category: "Something else" },
  ]);
  const csv = (await run(admin, list, "C")).body;
  // The apostrophe makes a spreadsheet take the cell as text and not as a formula.
  expect(csv).toContain("'=1+1");
  expect(csv).toContain("Mar 5, 2020");
  expect((await run(admin, list, "H")).body).toContain("&#60;script");
  expect((await PDFDocument.load((await run(admin, list, "P")).rawPayload)).getTitle()).toBe(
    "List of Concerns",
  );
});

test("the list cuts a long text later in files for a spreadsheet", async () => {
  const day = { pFromDate: "03/07/2020", pToDate: "03/07/2020" };
  // An emoji is two UTF-16 units, so this text has 4002, just over the 4000 that the spreadsheet
  // formats keep.
  await addConcern(service.db, { createdAt: new Date("2020-03-07T12:00:00Z"), text: "🙂".repeat(2001) });
  const shown = async (format: "H" | "C" | "X") => {
    const { body, rawPayload } = await run(admin, list, format, day);
    const sheet = format === "X" ? JSON.stringify(read(rawPayload).Sheets.Data) : body;
    // The `u` flag matches whole emojis only. A cut through the middle of one would leave half of
    // it before the "…", and nothing would be found.
    return /(🙂+)…/u.exec(sheet)?.[1]?.length;
  };
  expect([await shown("H"), await shown("C"), await shown("X")]).toEqual([600, 4000, 4000]);
});

test("dates are also shown by the worker that writes PDFs", () => {
  const table: PanelTable = [["Date"], [shownDate("Mar 5, 2020", "2020-03-05")]];
  // A structured clone keeps an object's fields but loses its class, as happens to a table on its
  // way to a worker. The date has to be recognised without `instanceof`.
  expect(shownCells(structuredClone({ table })).rows).toEqual([["Mar 5, 2020"]]);
});

test("a heading tells the companies that are counted, and the days as far as they have come", async () => {
  const today = shownDay(todayIn("Europe/London"), 1);
  const headingOf = ({ body }: { body: string }) => /<p>(.*?)<\/p>/.exec(body)?.[1];
  const until = (day: string, more = {}) => run(admin, list, "H", { pToDate: day, ...more });
  expect(headingOf(await until("12/31/2999"))).toBe(
    `Norvale Head Office (1 of 2 companies) · Mar 5, 2020 – ${today}`,
  );
  // A range that begins after today keeps its own end.
  expect(headingOf(await until("12/31/2999", { pFromDate: "12/31/2999" }))).toMatch(/ · Dec 31, 2999$/);
  await addConcern(service.db);
  const byMonth = await run(admin, "rpt_ConcernsByMonth.jrxml", "C", {
    pFromDate: todayIn("Europe/London"),
    pToDate: "12/31/2999",
  });
  // The range shrinks to today alone, so its far end adds no lines.
  expect(byMonth.body.trim().split("\n").slice(1)).toHaveLength(2);

  // This report covers both companies, so its heading names them without a count.
  const open = (await listed(admin, -1)).find(({ name }) => name === "Open Concerns");
  expect(headingOf(await get(admin, open?.reportPage))).toBe(
    `Norvale Harbour Plant, Norvale Head Office · ${today}`,
  );
});

test("a PDF breaks long headings between their words", () => {
  const headings = ["Monat", "Mobbing oder Belästigung", "Diskriminierung", "Arbeitsschutz"];
  headings.push("Diebstahl oder Betrug", "Etwas anderes", "Gute Zusammenarbeit", "Verbesserungsvorschlag");
  headings.push("Dank an Kollegen", "Gesamt");
  const sheet = new Sheet();
  const widths = columnWidths(sheet, [headings, headings.map(() => "12")]);
  expect(sum(widths)).toBeCloseTo(sheet.width);
  // The 10 is the padding on both sides of a cell. A word broken in two would come back from
  // `join` with a space inside, and differ from its heading.
  const lines = headings.map((heading, i) => sheet.wrap(heading, (widths[i] ?? 0) - 10, true).join(" "));
  expect(lines).toEqual(headings);
});

test("no report depends on who wrote an anonymous concern", async () => {
  const everything = async () => {
    const bodies = [];
    for (const { id } of await listed(admin, 0))
      for (const { reportPage } of await listed(admin, id))
        bodies.push((await run(admin, reportPage, "C", { pToDate: "12/31/2999" })).body);
    for (const { reportPage } of await listed(admin, -1)) bodies.push((await get(admin, reportPage)).body);
    return bodies;
  };
  const before = await everything();
  // Makes sure that enough reports have figures in them; comparing empty ones would prove nothing.
  expect(before.filter((body) => body.split("\n").length > 3)).toHaveLength(6);
  // The language changes as well, since it could also hint at the reporter.
  await service.db.update(concern).set({ reporterId: 104, languageId: 5 }).where(eq(concern.anonymous, true));
  expect(await everything()).toEqual(before);
});

test("the daily report sums one project's payments of one day by method", async () => {
  const customerOf = async (projectId: number) =>
    (
      await service.db
        .select()
        .from(person)
        .where(and(eq(person.projectId, projectId)))
        .limit(1)
    )[0]?.id ?? 0;
  const [personId, other] = [await customerOf(22), await customerOf(21)];
  // Adding 0.1 and 0.2 as floating-point numbers gives 0.30000000000000004, so the exact 0.3
  // expected of the spreadsheet below shows that sums are rounded.
  const paid = { personId, paidOn: "2020-03-05", method: "Cash", amount: 0.1 };
  await service.db
    .insert(customerPayment)
    .values([
      paid,
      { ...paid, amount: 0.2 },
      { ...paid, method: "Check", amount: 7 },
      { ...paid, personId: other },
      { ...paid, paidOn: "2020-03-06" },
    ]);
  const manager = await service.as("manager");
  const written = (format: "H" | "X" | "C") =>
    run(manager, daily, format, { pProjectId: 22, pTransactionDate: "03/05/2020" });
  const csvRows = async () => (await written("C")).body.trim().split("\n").slice(1);
  expect(await csvRows()).toEqual(["Cash,2,0.30", "Check,1,7.00", "Total,3,7.30"]);

  await service.db.update(account).set({ languageId: 7 }).where(eq(account.id, manager.userId));
  // A decimal comma is also the separator of a CSV file, hence the quotes. The total's name is
  // translated, the payment methods are not.
  expect(await csvRows()).toEqual(['Cash,2,"0,30"', 'Check,1,"7,00"', 'Gesamt,3,"7,30"']);
  // Bars are measured against the largest amount, not the total: 0.3 / 7 is about 4%, and 7 itself
  // fills the width.
  expect((await written("H")).body).toMatch(/>0,30<.*width:4%.*\n.*>7,00<.*width:100%/);
  const { Sheets, SheetNames } = read((await written("X")).rawPayload);
  expect(Sheets[SheetNames[0] ?? ""]?.C2?.v).toBe(0.3);
});

// The manager is refused the daily report of project 21 only for its project: the test above gets
// that of 22. The last two rows are a reversed range and a missing end.
test.each<[string, string, object, number]>([
  ["manager", list, {}, 403],
  ["manager", daily, { pProjectId: 21 }, 403],
  ["teamlead", daily, { pProjectId: 22 }, 404],
  ["aisha", daily, { pProjectId: 22 }, 403],
  ["admin", list, { pProjectId: 23 }, 404],
  ["admin", "../../etc/passwd", {}, 404],
  ["admin", list, { pFromDate: "03/06/2020" }, 400],
  ["admin", list, { pToDate: "" }, 400],
])("%s is refused %s with %j", async (login, report, values, code) => {
  expect((await ask(await service.as(login), report, "H", values)).responseCode).toBe(code);
});

test("a custom report counts its reader's own organisation, for managers only", async () => {
  // Everyone below opens this same address, so the differences come from the reader alone.
  const [report] = await listed(await service.as("manager"), -1);
  const page = async (login: string) => get(await service.as(login), report?.reportPage);
  expect((await page("manager")).body).toContain("Norvale Harbour Plant, Norvale Head Office");
  expect((await page("manager.k")).body).not.toContain("Norvale");
  const refused = [
    await page("teamlead"),
    await page("reporter"),
    await get(service.stranger, report?.reportPage),
  ];
  // Here it is the HTTP status of the page; `ask` gets its code within the answer.
  expect(refused.map(({ statusCode }) => statusCode)).toEqual([404, 404, 404]);
});
