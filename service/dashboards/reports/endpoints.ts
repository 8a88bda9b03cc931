/*
 * Lists the reports a caller can choose from and makes them, either as a stored file in one of
 * four formats or as an HTML page. For a file, the project is settled first, then the right to the
 * report, then the selection; only after that does the report run and a writer turn its table into
 * content. A custom page takes a shorter way, over all projects and with fixed sections. Both ways
 * meet in `documentOf`, whose result every writer takes.
 */
import { join } from "node:path";
import { and, eq } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import type { dashboards } from "../../../contract/dashboards";
import type { Db } from "../../core/database";
import { shownDay } from "../../core/dates";
import { notAllowed, notFound, Refusal } from "../../core/refusal";
import { reportPolicy, storeGeneratedFile } from "../../files/generated";
import { writeCsv, writeWorkbook } from "../../files/spreadsheets";
import { bytesOfWorker, whenDue } from "../../files/worker";
import { findCaller, hasAccess } from "../../requests/access";
import type { Caller } from "../../requests/caller";
import type { Call, Handlers, Service } from "../../requests/endpoints";
import { ALL, clientScope, projectFor } from "../../requests/scope";
import { projectGroup } from "../../tables/clients";
import { pageRow } from "../../tables/dashboards";
import { yearInReview } from "../calendar";
import { type Selection, selectionOf } from "../selection";
import { type Words, wordsIn } from "../texts";
import { categories, counted, customReports, dailyReports, reports } from "./catalogue";
import { type ReportDocument, shownCells, writeHtml } from "./html";

/**
 * Shared by the listed addresses and the route below, so the two cannot drift apart. The list puts
 * it straight behind `publicUrl`, which therefore has to end in a slash.
 */
const customPath = "resources/reports/";

/**
 * The parent id picks one of three answers: `ALL` gives the custom pages, 0 the categories, and
 * another number the reports of that category, or an empty list if there is none.
 */
async function listReports({
  service,
  db,
  caller,
  body,
}: Call<{ parentReportId: number; clientId: number }>) {
  clientScope(caller, body.clientId);
  const words = await wordsIn(db, caller.languageId);
  const custom = [...customReports].map(([key, { name }], i) => ({
    id: 201 + i,
    name: words[name],
    reportType: "CUSTOM",
    reportPage: `${service.config.publicUrl}${customPath}${key}`,
  }));
  if (body.parentReportId === ALL) return { reportList: custom };
  if (body.parentReportId === 0)
    return {
      reportList: categories.map((one) => ({
        ...one,
        name: words[one.name],
        reportType: "CATEGORY",
        reportPage: "",
      })),
    };
  // Numbered before the filter, so a report has the same id whichever category is asked for: the
  // third entry is 103, though it comes first in its own category. The spread stands first because
  // `name` in the catalogue is a key of `Words`, which the text has to replace.
  const all = [...reports].map(([reportPage, report], i) => ({
    ...report,
    id: 101 + i,
    name: words[report.name],
    reportType: "REPORT",
    reportPage,
  }));
  return { reportList: all.filter(({ parent }) => parent === body.parentReportId) };
}

/**
 * One shown row with this code, in any group of the project, is enough.
 */
async function showsDailyReport(db: Db, projectId: number) {
  const found = await db
    .select({ id: pageRow.id })
    .from(pageRow)
    .innerJoin(projectGroup, eq(projectGroup.id, pageRow.projectGroupId))
    .where(
      and(eq(projectGroup.projectId, projectId), eq(pageRow.titleCode, "SHRPT"), eq(pageRow.shown, true)),
    );
  return found.length > 0;
}

/**
 * An unknown name is refused before any right is looked up. A daily report is open to a caller
 * without the "reports" page as long as the project's dashboard shows it; reports of the catalogue
 * always need that page.
 */
async function reportFor(db: Db, caller: Caller, name: string, projectId: number) {
  const report = reports.get(name) ?? dailyReports.get(name);
  if (!report) throw notFound();
  const isOnDashboard = dailyReports.has(name) && (await showsDailyReport(db, projectId));
  if (!isOnDashboard && !(await hasAccess(db, caller, { pages: ["reports"] }))) throw notAllowed();
  return report;
}

/**
 * The set merges equal days, so a report of one day names it once. Where the selection has no
 * dates, as for a custom page over all time, today stands there.
 */
function coverage({ companies, from, to, today, languageId }: Selection) {
  const days = new Set([from ?? today, to ?? today]);
  return [companies, [...days].map((day) => shownDay(day, languageId)).join(" – ")].join(" · ");
}

const documentOf = (name: keyof Words, selection: Selection, sections: ReportDocument["sections"]) => ({
  title: selection.words[name],
  subtitle: coverage(selection),
  words: selection.words,
  sections,
});

/**
 * Keeps numbers as numbers for the workbook, while `shownTable` gives the CSV the text people
 * read: 12.5 here is "12.50" there.
 */
const tableOf = ({ sections }: ReportDocument) => sections.flatMap(({ table }) => table);
const shownTable = ({ sections }: ReportDocument) =>
  sections.map(shownCells).flatMap(({ headings, rows }) => [headings, ...rows]);
/** Fonts of many scripts take seconds to open and to embed. */
const pdfModule = join(import.meta.dirname, "pdf.ts");

type Write = (report: ReportDocument, caller: Caller) => string | Buffer | Promise<string | Buffer>;
/**
 * Keyed by the `exportType` of the request. The two sheets of the workbook are keyed by translated
 * words, so these must differ in every language or the second sheet would replace the first.
 */
const formats: Record<"H" | "X" | "C" | "P", [ending: string, Write]> = {
  H: [".html", writeHtml],
  X: [
    ".xlsx",
    (report) =>
      writeWorkbook({
        [report.words.data]: tableOf(report),
        [report.words.selection]: [[report.title], [report.subtitle]],
      }),
  ],
  C: [".csv", (report) => writeCsv(shownTable(report))],
  P: [".pdf", (report, caller) => whenDue(caller, () => bytesOfWorker(pdfModule, "writePdf", report))],
};

export const reportHandlers: Handlers<typeof dashboards>["restReportWsUrl"] = {
  getReportListData: listReports,
  getReportListByClientId: listReports,
  getReportData: async ({ service, db, caller, body }) => {
    clientScope(caller, body.clientId);
    // If a key comes twice, the later value wins.
    const values = new Map(
      body.keyValuePairs.map(({ stringKey, objectValue }) => [stringKey, String(objectValue)]),
    );
    const claimed = values.get("pProjectId") ?? "";
    // A missing id fails this too. Nine digits at most keep the number within a 32-bit integer.
    if (!/^\d{1,9}$/.test(claimed)) throw notFound();
    const { id: projectId } = await projectFor(db, caller, Number(claimed));
    const report = await reportFor(db, caller, body.reportXMLName, projectId);
    // A transaction date outranks the other two and sets both ends, which makes a report of a
    // single day.
    const selection = await selectionOf(db, caller, {
      projectId,
      languageId: caller.languageId,
      fromDate: values.get("pTransactionDate") ?? values.get("pFromDate"),
      toDate: values.get("pTransactionDate") ?? values.get("pToDate"),
    });
    if (!selection.from || !selection.to) throw new Refusal(400, "Please enter the dates of the report.");
    const [ending, write] = formats[body.exportType];
    // A page or PDF of thousands of long texts would take too long to make.
    const maxText = "XC".includes(body.exportType) ? 2000 : 300;
    const sections = [await report.run(db, selection, maxText)];
    const content = await write(documentOf(report.name, selection, sections), caller);
    // `||` rather than `??`, so that an empty name also becomes "Report", as in "Report.xlsx".
    const name = `${body.reportOutputFileName || "Report"}${ending}`;
    return { fileName: await storeGeneratedFile(service, caller, name, content) };
  },
};

/** Each counts what its reader's inbox shows. */
export function serveCustomReports(app: FastifyInstance, service: Service) {
  app.get<{ Params: { key: string } }>(`/${customPath}:key`, async (request, reply) => {
    const caller = await findCaller(service, request, { pages: ["viewReport"] });
    const report = customReports.get(request.params.key);
    // A caller without the right and an unknown key get the same answer.
    if (!caller || !report) return reply.code(404).send();
    const { name, coversYear, statuses } = report;
    const all = await selectionOf(service.db, caller, {
      projectId: ALL,
      languageId: caller.languageId,
      statuses,
    });
    // Has to follow `selectionOf`, which supplies `today`. Without `coversYear` both ends are
    // undefined, and the spread below puts that over whatever dates the selection had.
    const [from, to] = coversYear ? yearInReview(all.today) : [];
    const selection = { ...all, from, to };
    const sections = [];
    for (const [title, dataset] of report.sections)
      sections.push({ title: all.words[title], ...(await counted(dataset)(service.db, selection)) });
    return reply
      .type("text/html; charset=utf-8")
      .header("Content-Security-Policy", reportPolicy)
      .header("Cache-Control", "private, no-store")
      .send(writeHtml(documentOf(name, selection, sections)));
  });
}
