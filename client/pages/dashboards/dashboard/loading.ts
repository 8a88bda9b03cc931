import { shallowEqual } from "@mantine/hooks";
import { replaceEqualDeep } from "@tanstack/react-query";
import type { ConfigurePage, WantedCategoryType } from "../../../../contract/dashboards";
import { startDays } from "../../../../contract/panels";
import type { Request } from "../../../../contract/subjects";
import { Refused } from "../../../common/request";
import { operationFailed } from "../../../common/request/answer-texts";
import { requestContext } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { today } from "../../../common/texts/days";
import { type ChartData, reshape } from "../engine/binding";
import { request } from "../requests";
import { datesOf, type Input, inputsOf, listsOf } from "./inputs";

/** What the two choices above the input bar say. */
export interface Scope {
  /** Whose configuration is shown: the chosen project, or the session's where all are chosen. */
  projectId: string;
  isAllProjects: boolean;
  categoryType: WantedCategoryType;
}

export type ChartRequest = Request<"restChartWsUrl", "loadBqThrumwellGraphs">;

/** What is loaded anew with every project or category type, and stays through "Go". */
export interface Frame {
  /** Differs with every full load. */
  key: number;
  scope: Scope;
  groups: { projectGroupId: number; projectGroupName: string; htmlName: string }[];
  rows: ConfigurePage[];
  inputs: Input[];
}

export interface Board {
  /** Differs with every load that somebody has asked for. */
  key: number;
  frame: Frame;
  groupId: number;
  rows: ConfigurePage[];
  asked: ChartRequest;
  data: ChartData;
}

function chartRequest(scope: Scope, groupId: number, inputs: Input[]): ChartRequest {
  const { clientId, userId, languageId } = requestContext();
  return {
    clientId: String(clientId),
    projectId: scope.isAllProjects ? "-1" : scope.projectId,
    parentId: "0",
    projectGroupId: String(groupId),
    ...datesOf(inputs),
    ...listsOf(inputs, "PINPUT"),
    parameter8: languageId,
    userId,
    categoryType: scope.categoryType,
  };
}

/** One panel's request: what the board was asked for, with the panel's own filters. */
export const filteredRequest = (asked: ChartRequest, filters: Input[]): ChartRequest => ({
  ...asked,
  ...listsOf(filters, "FILTER", asked),
  userId: String(asked.userId),
});

/** Whether charts were asked for with these choices. What is changed in a bar of inputs counts from its "Go" on. */
export const isAskedWith = (asked: ChartRequest, choices: Partial<ChartRequest>) =>
  shallowEqual(asked, { ...asked, ...choices });

export async function getChartDetails(asked: ChartRequest): Promise<ChartData> {
  const options = {
    events: "loadThrumwellGraphs",
    failure: operationFailed("loadBqThrumwellGraphs"),
  } as const;
  return reshape((await request("restChartWsUrl", "loadBqThrumwellGraphs", asked, options)).graphWiseData);
}

async function loadRows({ projectId }: Scope, projectGroupId: number, isFullLoad: boolean) {
  const { clientId, userId, languageId } = requestContext();
  const { configurePage } = await request(
    "restConfigureTitleWsUrl",
    "loadUserConfigPageTitles",
    {
      clientId,
      pageName: "Thrumwell",
      projectId: Number(projectId),
      projectGroupId,
      pageConfigTitleId: -1,
      userId,
      langId: isFullLoad ? languageId : undefined,
    },
    { events: isFullLoad ? "loadUserConfig" : undefined },
  );
  return configurePage ?? [];
}

/** What the requests for the options of inputs and filters begin with. */
export const optionsRequest = ({ projectId }: Scope, groupId: number) => ({
  clientId: String(requestContext().clientId),
  projectId,
  parentId: "0",
  projectGroupId: String(groupId),
});

let loads = 0;

type StartSelection = ReturnType<typeof datesOf> & ReturnType<typeof listsOf>;

/** How the inputs of a project start: as the last time, or else as they usually do. */
function expectedSelection(key: string): StartSelection {
  const [fromDate, toDate] = startDays(today());
  return session.read<StartSelection>(key) ?? { fromDate, toDate, ...listsOf([], "PINPUT") };
}

/** A group's rows, inputs and data. The data are asked for at once, and again only if the inputs start otherwise. */
async function loadGroup(scope: Scope, groupId: number) {
  const { userId, languageId } = requestContext();
  const selectionKey = `dashboardStart ${scope.projectId}`;
  const expected = { ...chartRequest(scope, groupId, []), ...expectedSelection(selectionKey) };
  const expectedData = getChartDetails(expected);
  expectedData.catch(() => {});
  const [rows, options] = await Promise.all([
    loadRows(scope, groupId, true),
    request(
      "restChartWsUrl",
      "loadThrumwellInputs",
      { ...optionsRequest(scope, groupId), userId, parameter8: languageId },
      { events: "loadThrumwellInput", failure: operationFailed("getChartDetails") },
    ),
  ]);
  const inputs = inputsOf(rows, reshape(options.graphWiseData));
  const asked = chartRequest(scope, groupId, inputs);
  session.write(selectionKey, { ...datesOf(inputs), ...listsOf(inputs, "PINPUT") } satisfies StartSelection);
  const isExpected = JSON.stringify(asked) === JSON.stringify(expected);
  return { groupId, rows, inputs, asked, data: await (isExpected ? expectedData : getChartDetails(asked)) };
}

/** The group that the sign-in stored, which is nearly always still the project's first. */
const expectedGroup = ({ projectId }: Scope) =>
  projectId === session.get("sessionProjectId") ? Number(session.get("sessionProjectGroupId")) : 0;

/** The full load: the project's groups, and the first one's rows, inputs and data. */
export async function loadProjectGroups(scope: Scope): Promise<Board> {
  const expectedId = expectedGroup(scope);
  const expected = expectedId ? loadGroup(scope, expectedId) : undefined;
  expected?.catch(() => {});
  const { projects: groups } = await request(
    "restAdminWsUrl",
    "loadProjectGroups",
    { projectId: Number(scope.projectId) },
    { events: "loadProjectGroup" },
  );
  const [first] = groups;
  if (!first) throw new Refused({ responseCode: 200, responseMessage: "This project has no dashboard." });
  session.set("sessionGeoHTMLPageName", first.htmlName);
  const groupId = first.projectGroupId;
  const { inputs, ...board } = await (expected && expectedId === groupId
    ? expected
    : loadGroup(scope, groupId));
  const key = ++loads;
  return { ...board, key, frame: { key, scope, groups, rows: board.rows, inputs } };
}

/** "Go": the chosen group's rows and their data, narrowed by the inputs. */
export async function filterInputParameterData(
  frame: Frame,
  groupId: number,
  inputs: Input[],
): Promise<Board> {
  const asked = chartRequest(frame.scope, groupId, inputs);
  const [rows, data] = await Promise.all([loadRows(frame.scope, groupId, false), getChartDetails(asked)]);
  return { key: ++loads, frame, groupId, rows, asked, data };
}

/** The same once more. What has not changed stays the same object, and so is not drawn again. */
export async function refreshed(board: Board, inputs: Input[]): Promise<Board> {
  const fresh = await filterInputParameterData(board.frame, board.groupId, inputs);
  const data = replaceEqualDeep([...board.data], [...fresh.data]);
  return { ...fresh, key: board.key, rows: replaceEqualDeep(board.rows, fresh.rows), data: new Map(data) };
}
