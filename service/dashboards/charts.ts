/*
 * Answers the chart requests of a dashboard: the choices for its inputs and filters, the figures
 * of its panels, the word cloud and the Excel exports. Where panels matter, layoutOf comes first,
 * since it refuses a group in a project that the caller doesn't reach. The request body then
 * becomes a Selection, through narrowedBy if the user has filtered and through everything if not.
 * Counting works on that Selection alone, and graphData, chartData or shape brings the result into
 * the form that is sent.
 */
import type { ConfigurePage, dashboards } from "../../contract/dashboards";
import type { RequestOf } from "../../contract/endpoint";
import { orEmpty, startDays } from "../../contract/panels";
import type { Db } from "../core/database";
import { shownDay } from "../core/dates";
import { sentDay } from "../core/days";
import { notFound, Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { storeGeneratedFile } from "../files/generated";
import { shownDate, writeWorkbook } from "../files/spreadsheets";
import type { Call, Handlers } from "../requests/endpoints";
import { ALL, clientScope, projectFor } from "../requests/scope";
import { datasets, figuresOf } from "./datasets";
import { groupOf, ownRows } from "./rows";
import { type Entry, type Selection, selectionOf } from "./selection";
import { graphData, type PanelTable, shape } from "./shape";
import { chartData } from "./shared";
import { commonWords } from "./word-cloud";

type Endpoints = (typeof dashboards)["restChartWsUrl"];
type Panels = Call<{ clientId: number; projectId: number; projectGroupId: number; parameter8?: number }>;
/**
 * The filter fields that the graphs, the word cloud and the exports have in common. Categories are
 * missing because the requests carry them in different fields.
 */
type Narrowed = Pick<
  ExportRequest,
  "projectId" | "fromDate" | "toDate" | "categoryType" | `parameter${4 | 5 | 8}`
>;
type ExportRequest = RequestOf<Endpoints["graphDataExport"]>;

/** A group only picks the layout: what is counted is for the caller's scope to say. */
async function layoutOf({ db, caller, body }: Panels) {
  // The group is looked up with ALL in place of a project, so nothing has tied it to the caller's
  // projects yet. The projectFor call below does that, and is made for its refusal: its result is
  // dropped.
  const group = await groupOf(db, clientScope(caller, body.clientId), ALL, body.projectGroupId);
  await projectFor(db, caller, group.projectId);
  return ownRows(db, caller, group, "Thrumwell");
}

/**
 * The body is spread first and the named fields after it. Categories are an argument since they
 * come from `text` for graphs and word cloud, but from `parameter3` for exports.
 */
const narrowedBy = ({ db, caller, body }: Call<Narrowed>, categories: string) =>
  selectionOf(db, caller, {
    ...body,
    languageId: body.parameter8,
    categories,
    locations: body.parameter4,
    statuses: body.parameter5,
  });

/**
 * The selection without any filter on categories, locations, statuses or dates. The clientScope
 * call is there for its check, so its result is not used.
 */
function everything({ db, caller, body }: Panels) {
  clientScope(caller, body.clientId);
  return selectionOf(db, caller, {
    projectId: body.projectId,
    languageId: body.parameter8 ?? caller.languageId,
  });
}

/**
 * The first row holds the one heading and its type. Below it, each row is an id with its label.
 */
const options = (name: string, entries: (Pick<Entry, "label"> & { id: number | string })[]): PanelTable => [
  [name, "text"],
  ...entries.map(({ id, label }) => [id, label]),
];
/**
 * The order of categories, locations, statuses is a rule: described, the PINPUT numbers, the
 * FILTER numbers and their headings all go by position.
 */
const listsOf = ({ chosenCategories, chosenLocations, statuses, words }: Selection) => [
  chosenCategories,
  chosenLocations,
  statuses.map((id) => ({ id, label: words[id] })),
];

const isWordCloud = (panel: ConfigurePage) =>
  panel.chartType === "IMAGE" && panel.defaultGraphType === "WORDCLOUD";
const drawsData = ({ chartType }: ConfigurePage) => chartType !== "IMAGE" && chartType !== "HTML";

/**
 * Gives undefined if there is nothing to show: a word cloud without words, a panel that draws no
 * data, or a procedureName that no dataset has.
 */
async function tableOf(db: Db, panel: ConfigurePage, selection: Selection): Promise<PanelTable | undefined> {
  const { words } = selection;
  if (isWordCloud(panel)) {
    const rows = (await commonWords(db, selection)).map(({ word, count }) => [word, count]);
    return rows.length > 0 ? [[words.word, words.total], ...rows] : undefined;
  }
  // One name goes in, so the map that comes back has at most one entry, and `figures` stays
  // undefined if it has none.
  const [figures] = drawsData(panel) ? (await figuresOf(db, selection, [panel.procedureName])).values() : [];
  return figures && shape(figures, panel.defaultGraphType, words);
}

/** An export outlives the screen that it was made on, so it says what it counts. */
function described(selection: Selection, countsPeople: boolean, countedBy = "") {
  const { words, from, to, languageId } = selection;
  // An Excel cell holds at most 32,767 characters, so each joined list is cut at 30,000.
  const [categories, locations, statuses] = listsOf(selection).map((entries) =>
    entries
      .map(({ label }) => label)
      .join(", ")
      .slice(0, 30_000),
  );
  // These three are left out when accounts are counted, because accountCounts filters by projects
  // and end date and would ignore them.
  const ofConcerns = [
    [words.category, categories],
    [words.location, locations],
    [words.status, statuses],
  ];
  return [
    [words.project, selection.companies],
    [words.from, from ? shownDate(shownDay(from, languageId), from) : words.all],
    [words.to, to ? shownDate(shownDay(to, languageId), to) : words.all],
    ...(countsPeople ? [] : ofConcerns),
    [words.countedBy, countedBy],
  ];
}

async function exportPanel(call: Call<ExportRequest>, isMeant: (panel: ConfigurePage) => boolean) {
  const panel = (await layoutOf(call)).find((row) => row.chartFlag === "Y" && isMeant(row));
  if (!panel) throw notFound();
  // Without hasAllDays, countedDays would cut a panel of days to its last maxShownDays days. The
  // workbook gets the whole range.
  const selection = { ...(await narrowedBy(call, call.body.parameter3)), hasAllDays: true };
  const table = await tableOf(call.db, panel, selection);
  // An empty result is answered with a message under code 200, and no file is stored.
  if (!table) throw new Refusal(200, "No Records Found", { messageKey: "default_norecordsfount" });
  const [headings, ...rows] = table;
  const hasSentiments = panel.defaultGraphType === "STACKBAR" || panel.defaultGraphType === "FBAR";
  // Cuts what stands before the first "|" and the sign itself, so "a|b" becomes "b". A heading
  // without the sign stays whole: indexOf gives -1, and the slice begins at 0.
  const shown = hasSentiments ? headings.map((heading) => heading.slice(heading.indexOf("|") + 1)) : headings;
  const { words } = selection;
  const countsPeople = datasets.get(panel.procedureName ?? "")?.source === "accounts";
  // The second sheet names what the rows are counted by, which is the first heading of the data.
  const book = await writeWorkbook({
    [words.data]: [shown, ...rows],
    [words.selection]: described(selection, countsPeople, shown[0]),
  });
  // The dashboard heads a panel without a title in the same way.
  const title = call.body.exportFileName.trim() || (panel.defaultGraphType === "GRID" ? "Grid" : "Graph");
  const name = `${await screenText(call.db, selection.languageId, ["chartDisplayTitleArray", title], title)}.xlsx`;
  return { fileName: await storeGeneratedFile(call.service, call.caller, name, book) };
}

export const chartHandlers: Handlers<typeof dashboards>["restChartWsUrl"] = {
  loadThrumwellInputs: async (call) => {
    const selection = await everything(call);
    const range: PanelTable = [["fromDate", "toDate"], startDays(sentDay(selection.today))];
    const lists = listsOf(selection).map((entries) =>
      options("value", [{ id: "ALL", label: "ALL" }, ...entries]),
    );
    // The same range serves as PINPUT1 and PINPUT2, for the start and the end. PINPUT3 to PINPUT5
    // are the categories, locations and statuses, each with ALL as its first choice.
    return { graphWiseData: [range, range, ...lists].map((table, i) => graphData(`PINPUT${i + 1}`, table)) };
  },
  loadThrumwellInputsByGraph: async (call) => {
    const { graphLocation } = call.body;
    const panels = (await layoutOf(call)).filter((row) => orEmpty(row.titleValue) === orEmpty(graphLocation));
    // Filters make sense for panels that count concerns, which are those fed by months or days. If
    // no panel under this title is one, the lists are empty and no selection is read.
    const countsConcerns = (panel: ConfigurePage) =>
      drawsData(panel) && ["months", "days"].includes(datasets.get(panel.procedureName ?? "")?.source ?? "");
    if (!panels.some(countsConcerns)) return { graphWiseData: [] };
    const selection = await everything(call);
    const { category, location, status } = selection.words;
    const lists = listsOf(selection).map((entries, i) =>
      options([category, location, status][i] ?? "", entries),
    );
    return { graphWiseData: lists.map((table, i) => graphData(`FILTER${i + 1}`, table)) };
  },
  loadBqThrumwellGraphs: async (call) => {
    const panels = (await layoutOf(call)).filter((row) => row.showGraph === "Y" && drawsData(row));
    const selection = await narrowedBy(call, call.body.text);
    // Without a project there is nothing to count, so the figures aren't asked for.
    if (selection.projects.length === 0) return { graphWiseData: [] };
    const names = panels.map((panel) => panel.procedureName);
    return { graphWiseData: chartData(panels, await figuresOf(call.db, selection, names), selection.words) };
  },
  loadWordCloud: async (call) => {
    clientScope(call.caller, call.body.clientId);
    return { words: await commonWords(call.db, await narrowedBy(call, call.body.text)) };
  },
  // Here the request's `titleValue` is compared with the panel's titleCode. The endpoint below
  // compares title with title, and wants the procedureName to agree too.
  exportGraphDataToExcel: (call) => exportPanel(call, (panel) => panel.titleCode === call.body.titleValue),
  graphDataExport: (call) =>
    exportPanel(call, (panel) =>
      (["titleValue", "procedureName"] as const).every(
        (key) => orEmpty(panel[key]) === orEmpty(call.body[key]),
      ),
    ),
};
