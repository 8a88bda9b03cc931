/*
 * Sorts a dashboard's configuration rows into the parts of the page: chart panels with width and
 * title, heading and boxes, maps, and two switches. Every function filters the same list by
 * `titleCode` and flags, and none changes it, so they can be called in any order.
 */
import type { ConfigurePage } from "../../../../contract/dashboards";
import { orEmpty } from "../../../../contract/panels";
import { chartDisplayTitle } from "../engine/titles";

export interface PlacedPanel {
  panel: ConfigurePage;
  /** Of twelve. */
  columns: number;
  /**
   * As shownTitle gives it, not as configured.
   */
  title: string;
  hasTitleBar: boolean;
}

/**
 * Any other percentage gets 4 columns in placePanels, so 33 takes a third of the row, but 75 does
 * too.
 */
const columnsByPercent: Record<number, number> = { 100: 12, 50: 6, 25: 3 };

/** A title that the labels do not know is never shown as it was configured. */
function shownTitle({ titleDisplay, defaultGraphType }: ConfigurePage) {
  const otherwise = defaultGraphType === "GRID" ? "Grid" : "Graph";
  return chartDisplayTitle(titleDisplay) ?? chartDisplayTitle(otherwise) ?? otherwise;
}

export const placePanels = (rows: ConfigurePage[]) =>
  rows.flatMap((panel): PlacedPanel[] => {
    // Reads the leading digits: "50%" gives 50 and so 6 columns. An empty text gives NaN, which
    // drops the panel below just as 0 does.
    const percent = Number.parseInt(orEmpty(panel.showPercent), 10);
    if (
      !panel.titleCode.startsWith("PCHRT") ||
      panel.showGraph === "N" ||
      panel.chartFlag === "N" ||
      !percent
    )
      return [];
    const hasTitleBar = ["DYNAMIC", "IMAGE", "HTML"].includes(orEmpty(panel.chartType));
    const title = shownTitle(panel);
    if (hasTitleBar && title === "Registered Users") return [];
    return [{ panel, columns: columnsByPercent[percent] ?? 4, title, hasTitleBar }];
  });

/**
 * Asks for the very `chartFlag` that placePanels turns away, so no row is both a box and a panel.
 */
const isShownBox = ({ showGraph, chartFlag }: ConfigurePage) => showGraph === "Y" && chartFlag === "N";

/** The heading counts only where it comes first. */
export function headerOf(rows: ConfigurePage[]) {
  // Untitled boxes go first, so one that precedes the PHDR row does not cost the page its heading.
  const header = rows.filter((row) => isShownBox(row) && orEmpty(row.titleDisplay).trim());
  return {
    heading: header[0]?.titleCode === "PHDR" ? header[0].titleDisplay : undefined,
    boxes: header.filter(({ titleCode }) => titleCode.startsWith("PSTS")),
  };
}

export const mapRowsOf = (rows: ConfigurePage[]) =>
  rows.filter((row) => isShownBox(row) && row.titleCode === "GEOMAP");

/**
 * A missing row counts as off, and a small "y" as on.
 */
const isOn = (row?: ConfigurePage) => row?.showGraph.toUpperCase() === "Y";
/**
 * The last PEXP row decides, whereas the daily report goes by the first SHRPT row.
 */
export const exportsOnClick = (rows: ConfigurePage[]) =>
  isOn(rows.findLast((row) => row.titleCode.startsWith("PEXP")));
export const showsDailyReport = (rows: ConfigurePage[]) =>
  isOn(rows.find((row) => row.titleCode === "SHRPT"));
