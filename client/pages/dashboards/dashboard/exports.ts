import type { ConfigurePage } from "../../../../contract/dashboards";
import { track } from "../../../common/analytics";
import { operationFailed } from "../../../common/request/answer-texts";
import { attempt } from "../../../common/request/attempts";
import { whileBusy } from "../../../common/screen/busy";
import { downloadFile } from "../../../parts/download";
import { request } from "../requests";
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

const deliver = async (load: () => Promise<{ fileName: string }>) => {
  const answer = await attempt(load);
  if (answer) downloadFile(answer.fileName);
};

/** The icon of a panel. */
export function exportGraphDataToExcel(asked: ChartRequest, panel: ConfigurePage) {
  const body = { ...exportRequest(panel, panel.titleCode, asked), userId: String(asked.userId) };
  track("thrumwellPageExportGraph", body);
  const events = "loadThrumwellExportGraphs";
  return deliver(() =>
    whileBusy(() => request("restChartWsUrl", "exportGraphDataToExcel", body, { events })),
  );
}

/** A click into an enlarged chart: all that it shows, whichever element was hit. */
export const exportGraphData = (asked: ChartRequest, panel: ConfigurePage) =>
  deliver(() =>
    request("restChartWsUrl", "graphDataExport", exportRequest(panel, String(panel.titleValue), asked), {
      failure: operationFailed("getChartDetails"),
    }),
  );
