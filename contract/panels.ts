/** Of all files that one save of a page uploads, in the encoded form. */
export const maxPageUpload = 28 * 1024 * 1024;

/** The graph types and what the settings screens call them, in the order in which they are offered. */
export const graphTypes = {
  BAR: "Bar",
  HORIZONTALBAR: "Horizontal Bar",
  LINE: "Line",
  PIE: "Pie",
  DONUT: "Donut",
  AREA: "Area",
  STACKBAR: "StackBar",
  HORIZONTALSTACKBAR: "Horizontal StackBar",
  BUBBLE: "Bubble",
  WORDCLOUD: "WordCloud",
  GRID: "Grid",
  PROPERTYGRID: "Property Grid",
  GAUGE: "Gauge Chart",
  COMBO: "Combo Chart",
  TREE: "Tree Chart",
  FPIE: "Interactive Pie",
  FBAR: "Interactive Bar",
  FLINE: "Interactive Line",
  FCOMBO: "Interactive Combo",
  FDONUT: "Interactive Donut",
  FHORIZONTALBAR: "Interactive Horizontal Bar",
  FAREA: "Interactive Area",
  DUALAXISBAR: "Dual Y-Axis Bar Chart",
  PIVOT: "Pivot Table",
} as const;
export type GraphType = keyof typeof graphTypes;
export const isGraphType = (name: string | null | undefined): name is GraphType =>
  Object.hasOwn(graphTypes, name ?? "");

export const chartTypes = {
  IMAGE: "Image",
  DYNAMIC: "Dynamic",
  HTML: "Html",
  DROPDOWN: "Dropdown",
  TEXT: "Text",
} as const;

/** What a dashboard panel can show: the values of its `procedureName`. */
export const datasetNames = [
  "categoryByMonth",
  "statusByMonth",
  "typeByMonth",
  "receivedByMonth",
  "categoryByDay",
  "byStatus",
  "byCategory",
  "byLocation",
  "categoryByStatus",
  "locationByStatus",
  "locationByCategory",
  "registeredUsers",
] as const;

/** Of the days in a range, a panel that counts by day shows the last ones. Its file has all. */
export const maxShownDays = 31;

/** Absent values travel as null, as the empty text or as the text "null". */
export const orEmpty = (sent: string | number | null | undefined): string =>
  sent === null || sent === undefined || sent === "null" ? "" : String(sent);

/** The days that a dashboard starts with: this month so far and the eleven before. All are written MM/DD/YYYY. */
export function startDays(today: string): [from: string, to: string] {
  const [month, year] = [Number(today.slice(0, 2)), Number(today.slice(6))];
  const from = month === 12 ? `01/01/${year}` : `${String(month + 1).padStart(2, "0")}/01/${year - 1}`;
  return [from, today];
}

/** Below the pictures' path: where the uploaded pictures and pages of a project group stand. */
export const panelFolder = (clientId: number, projectId: number, projectGroupId: number) =>
  `client${clientId}_${projectId}_${projectGroupId}/`;
export const wordCloudPage = "wordcloud/wordcloud.html";

/**
 * What an uploaded page may do in its frame. Without `allow-same-origin` its scripts reach neither the dashboard nor a
 * session, and the content policy keeps forms, which scripts may read, from being sent.
 */
export const pageSandbox = "allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox";
