/*
 * Asks the service to produce a report and decides how the result reaches the user. `runReport`
 * completes the run with the signed-in client and fixed paging values, waits for the answer, and
 * then either returns the file's address or starts a download.
 */
import type { AnswerTexts } from "../../../common/request/answer-texts";
import { attempt } from "../../../common/request/attempts";
import { requestContext } from "../../../common/signed-in/user";
import { downloadFile } from "../../../parts/download";
import { request } from "../requests";

export type ExportType = "H" | "X" | "C" | "P";

interface Run {
  exportType: ExportType;
  reportXMLName: string;
  /** What the file is called. */
  name: string;
  values: Record<string, string | number>;
  isOnePagePerSheet?: string;
  reportNumber?: string;
}

const excelSheetNames = [
  "Unit Volume",
  "Productive Key Strokes",
  "ManHours",
  "Vol_per_Hr",
  "Ks_per_Hr",
  "Ks_per_Unit",
  "Cost",
  "Pct_Hr_Achieved",
];

/** Runs a report and gives its address for a frame. Nothing after a refusal, and where it is downloaded instead. */
export async function runReport(run: Run, texts?: AnswerTexts): Promise<string | undefined> {
  // A caller that leaves out the two paging options sends "false" and "-1" in their place.
  const { exportType, reportXMLName, isOnePagePerSheet = "false", reportNumber = "-1" } = run;
  // The values become a list of pairs: `{ pClientId: 7 }` is sent as `[{ stringKey: "pClientId",
  // objectValue: 7 }]`.
  const body = {
    isOnePagePerSheet,
    clientId: String(requestContext().clientId),
    exportType,
    reportNumber,
    applyPagination: "false",
    startPageIndex: "0",
    endPageIndex: "9999999",
    reportXMLName,
    reportOutputFileName: run.name.replace(/\s/g, "_").replace("-", "_"),
    webServiceURL: `${location.origin}/resources/tempReport/`,
    keyValuePairs: Object.entries(run.values).map(([stringKey, objectValue]) => ({ stringKey, objectValue })),
    excelSheetNames,
  };
  const answer = await attempt(() => request("restReportWsUrl", "getReportData", body, texts));
  if (!answer) return undefined;
  // A PDF goes to the frame only where the browser can show it inline; elsewhere it is downloaded,
  // as "X" and "C" are.
  if (exportType === "H" || (exportType === "P" && navigator.pdfViewerEnabled)) return answer.fileName;
  downloadFile(answer.fileName);
}
