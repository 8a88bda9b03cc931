import type { ConfigurePage } from "../../../../contract/dashboards";
import { track, trackOutcome } from "../../../common/analytics";
import { asOperation } from "../../../common/request/answer-texts";
import { loadNow } from "../../../common/request/load-now";
import { downloadFile } from "../../../parts/download";
import type { ChartRequest } from "./loading";

/** A file holds what its panel shows, so it is asked for with the panel's own request. */
const exportRequest = (
  panel: ConfigurePage,
  titleValue: string,
  { text, userId, ...shown }: ChartRequest,
) => ({
  ...shown,
  projectGroupId: String(panel.projectGroupId),
  titleValue,
  procedureName: String(panel.procedureName),
  procedureImode: String(panel.procedureImode),
  filterData: "-1",
  exportFileName: panel.titleDisplay,
  parameter3: text,
});

const deliver = (answer?: { fileName: string }) => answer && downloadFile(answer.fileName);

/** The icon of a panel. */
export async function exportGraphDataToExcel(asked: ChartRequest, panel: ConfigurePage) {
  const body = { ...exportRequest(panel, panel.titleCode, asked), userId: String(asked.userId) };
  track("thrumwellPageExportGraph", body);
  const onSettled = trackOutcome("loadThrumwellExportGraphs");
  deliver(await loadNow("restChartWsUrl", "exportGraphDataToExcel", body, { onSettled }));
}

/** A click into an enlarged chart: all that it shows, whichever element was hit. */
export async function exportGraphData(asked: ChartRequest, panel: ConfigurePage) {
  const body = exportRequest(panel, String(panel.titleValue), asked);
  deliver(await loadNow("restChartWsUrl", "graphDataExport", body, asOperation("getChartDetails")));
}
