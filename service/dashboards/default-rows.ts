import type { GraphType } from "../../contract/panels";
import type { pageRow } from "../tables/dashboards";

export type NewRow = Omit<typeof pageRow.$inferInsert, "projectGroupId" | "pageName" | "titleName">;

const warm = "#c4553f #e8963a #8c4a6b #f0c568 #b9a79b #d98a80 #7a3b2e #b5791f #c78fb0 #6f6259".split(" ");
const cool = "#0f6478 #5aaec1 #8fcbb0 #36507f #5b8f4e #8fa6d6 #2f8f83 #b3cf7a #7a66a8 #a9d3de".split(" ");
const palette = (negative: string[], positive: string[]) => JSON.stringify({ positive, negative });
/** New, Pending, Closed, Junk. */
export const statusColors = ["#e8963a", "#5aaec1", "#0f6478", "#b4c0c4"];
const statusPalette = [...new Set([...statusColors, ...cool, ...warm])].slice(0, 10);

export const colors = {
  /** Warm for what is negative, cool for what is positive: for each category, or for the two types. */
  byType: palette(warm, cool),
  byStatus: palette(statusPalette, statusPalette),
};

const plain = (titleCode: string, titleDisplay: string, shown = true): NewRow => ({
  titleCode,
  titleDisplay,
  shown,
  chartFlag: titleCode.startsWith("PINPUT") ? "I" : "N",
});

export type Chart = [title: string, dataset: string, type: GraphType, width: number, more?: Partial<NewRow>];

export const chartRows = (prefix: string, charts: Chart[]): NewRow[] =>
  charts.map(([titleDisplay, procedureName, defaultGraphType, showPercent, more], i) => ({
    titleCode: `${prefix}${i + 1}`,
    titleDisplay,
    titleValue: `graph${i + 1}`,
    chartFlag: "Y",
    chartType: "DYNAMIC",
    defaultGraphType,
    showPercent,
    showHeight: 280,
    procedureName,
    procedureImode: 1,
    ...more,
  }));

/** The rows of the dashboard around its panels. The settings screen needs them in this order. */
export const dashboardRows = (panels: NewRow[]): NewRow[] => [
  plain("PINPUT1", "From Date"),
  plain("PINPUT2", "To Date"),
  plain("PINPUT3", "Category"),
  plain("PINPUT4", "Location"),
  plain("PINPUT5", "Status"),
  plain("PHDR", "Contacts", false),
  ...[1, 2, 3, 4].map((n) => plain(`PSTS${n}`, `Contact ${n}`, false)),
  plain("GEOMAP", "Map", false),
  ...panels,
  plain("PEXP", "Export"),
  plain("SHRPT", "Daily Report", false),
];

/** What a project group starts with, by page name. The dashboard's titles are keys of `chartDisplayTitleArray`. */
export const defaultRows: Record<string, NewRow[]> = {
  Thrumwell: dashboardRows(
    chartRows("PCHRT", [
      [
        "Uploads by category",
        "categoryByMonth",
        "STACKBAR",
        100,
        { graphColor: colors.byType, showHeight: 320 },
      ],
      ["Message status", "byStatus", "DONUT", 34, { graphColor: colors.byStatus }],
      ["Where did this happen", "byLocation", "HORIZONTALSTACKBAR", 33, { graphColor: colors.byType }],
      ["Overview by class", "byCategory", "HORIZONTALSTACKBAR", 33, { graphColor: colors.byType }],
      ["Issues raised", "receivedByMonth", "AREA", 50, { graphColor: "#5aaec1,#0f6478," }],
      ["RegisteredUser", "registeredUsers", "BAR", 50, { graphColor: "#5aaec1," }],
      ["Location", "locationByStatus", "GRID", 100],
      ["Number of categories per day", "categoryByDay", "STACKBAR", 100, { graphColor: colors.byType }],
    ]),
  ),
  CustomerProfile: [
    plain("CPHDR1", "Customer Search"),
    plain("CPHDR2", "Profile"),
    plain("CPHDR3", "ID Key Chain"),
  ],
  // The two headings belong to no section of the settings screen, which shows nothing behind such a row.
  ReachOut: [
    ...chartRows("RCHART", [
      ["Clicks", "clicksByDay", "AREA", 50],
      ["Clicks by month", "clicksByMonth", "BAR", 50],
      ["Clicks by source", "clicksBySource", "DONUT", 50],
      ["Clicks by link", "clicksByLink", "HORIZONTALBAR", 50],
    ]),
    plain("Main", "Reach-out Success Statistics"),
    plain("Main1", "Event List"),
  ],
};
