import type { ConfigurePage } from "../../../../contract/dashboards";
import { track } from "../../../common/analytics";
import { whileBusy } from "../../../common/busy";
import { operationFailed } from "../../../common/request/answer-texts";
import { requestContext } from "../../../common/user";
import { downloadFile } from "../../../parts/download";
import { request, showNotAnswered } from "../requests";
import { datesOf, type Input, listsOf } from "./inputs";
import type { Board } from "./loading";

function exportRequest(panel: ConfigurePage, titleValue: string, projectId: string, inputs: Input[]) {
  const { clientId, languageId } = requestContext();
  const { text, ...lists } = listsOf(inputs, "PINPUT");
  return {
    projectGroupId: String(panel.projectGroupId),
    titleValue,
    procedureName: String(panel.procedureName),
    procedureImode: String(panel.procedureImode),
    parentId: "0",
    ...datesOf(inputs),
    projectId,
    clientId: String(clientId),
    filterData: "-1",
    exportFileName: panel.titleDisplay,
    parameter3: text,
    ...lists,
    parameter8: languageId,
  };
}

const deliver = (answer: Promise<{ fileName: string }>) =>
  answer.then(({ fileName }) => downloadFile(fileName), showNotAnswered);

/** The icon of a panel: all of its data, whatever the input bar says. */
export function exportGraphDataToExcel({ frame: { scope } }: Board, panel: ConfigurePage) {
  const body = {
    ...exportRequest(panel, panel.titleCode, scope.isAllProjects ? "-1" : scope.projectId, []),
    userId: String(requestContext().userId),
    categoryType: scope.categoryType,
  };
  track("thrumwellPageExportGraph", body);
  const events = "loadThrumwellExportGraphs";
  return deliver(whileBusy(() => request("restChartWsUrl", "exportGraphDataToExcel", body, { events })));
}

/** A click into an enlarged chart: the panel's data for the input bar's values, whichever element was hit. */
export function exportGraphData({ frame: { scope } }: Board, panel: ConfigurePage, inputs: Input[]) {
  const body = exportRequest(panel, String(panel.titleValue), scope.projectId, inputs);
  return deliver(
    request("restChartWsUrl", "graphDataExport", body, { failure: operationFailed("getChartDetails") }),
  );
}
