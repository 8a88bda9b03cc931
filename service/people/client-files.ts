/*
 * Offers empty workbooks for download, one route for each entry in the list of forms. Nothing is
 * read from disk: every request builds its workbook anew from the headings, after the caller's
 * access to the page has been checked.
 */
import type { FastifyInstance } from "fastify";
import { clientFilesPath } from "../../contract/member-rules";
import { writeWorkbook } from "../files/spreadsheets";
import { findCaller } from "../requests/access";
import type { Service } from "../requests/endpoints";

/** Forms to fill in. They hold nothing of any client. */
const forms = [
  {
    name: "CashReport-Treasury.xls",
    kind: "xls",
    type: "application/vnd.ms-excel",
    sheet: "Cash Report",
    headings: [
      "Date",
      "Account",
      "Currency",
      "Opening Balance",
      "Receipts",
      "Payments",
      "Closing Balance",
      "Remarks",
    ],
  },
  {
    name: "Tqlm_F.xlsx",
    kind: "xlsx",
    type: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
    sheet: "Tqlm",
    headings: ["Period", "Department", "Measure", "Target", "Actual", "Remarks"],
  },
] as const;

export function serveClientFiles(app: FastifyInstance, service: Service) {
  for (const { name, kind, type, sheet, headings } of forms)
    app.get(`/${clientFilesPath}${name}`, async (request, reply) => {
      const caller = await findCaller(service, request, { pages: ["clientfiledownload"] });
      // Without such access the answer is the same status as for a file that does not exist.
      if (!caller) return reply.code(404).send();
      // The list is constant, so its headings are read-only; the spread makes a fresh array, which
      // becomes the only row of the sheet.
      return reply
        .type(type)
        .header("Content-Disposition", `attachment; filename="${name}"`)
        .send(await writeWorkbook({ [sheet]: [[...headings]] }, kind));
    });
}
