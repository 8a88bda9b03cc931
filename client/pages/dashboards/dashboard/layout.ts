import type { ConfigurePage } from "../../../../contract/dashboards";
import { orEmpty } from "../../../../contract/panels";
import { chartDisplayTitle } from "../engine/titles";

export interface PlacedPanel {
  panel: ConfigurePage;
  /** Counted from 0. */
  gridRow: number;
  /** Of twelve. */
  columns: number;
  title: string;
  hasTitleBar: boolean;
}

const columnsByPercent: Record<number, number> = { 100: 12, 50: 6, 25: 3 };

/** A title that the labels do not know is never shown as it was configured. */
function shownTitle({ titleDisplay, defaultGraphType }: ConfigurePage) {
  const otherwise = defaultGraphType === "GRID" ? "Grid" : "Graph";
  return chartDisplayTitle(titleDisplay) ?? chartDisplayTitle(otherwise) ?? otherwise;
}

/** The panels in their rows. Whatever has a width counts towards a row, also an input. */
export function placePanels(rows: ConfigurePage[]): PlacedPanel[] {
  const placed: PlacedPanel[] = [];
  let [gridRow, width] = [0, 0];
  for (const panel of rows) {
    if (panel.showGraph === "N" || panel.chartFlag === "N" || !orEmpty(panel.showPercent)) continue;
    const percent = Number.parseInt(orEmpty(panel.showPercent), 10);
    width += percent;
    if (width > 100) [gridRow, width] = [gridRow + 1, percent];
    const hasTitleBar = ["DYNAMIC", "IMAGE", "HTML"].includes(orEmpty(panel.chartType));
    const title = shownTitle(panel);
    if (panel.titleCode.startsWith("PCHRT") && !(hasTitleBar && title === "Registered Users"))
      placed.push({ panel, gridRow, columns: columnsByPercent[percent] ?? 4, title, hasTitleBar });
  }
  return placed;
}

const isShownBox = ({ showGraph, chartFlag }: ConfigurePage) => showGraph === "Y" && chartFlag === "N";

/** The heading counts only where it comes first. */
export function headerOf(rows: ConfigurePage[]) {
  const header = rows.filter((row) => isShownBox(row) && orEmpty(row.titleDisplay).trim());
  return {
    heading: header[0]?.titleCode === "PHDR" ? header[0].titleDisplay : undefined,
    boxes: header.filter(({ titleCode }) => titleCode.startsWith("PSTS")),
  };
}

export const mapRowsOf = (rows: ConfigurePage[]) =>
  rows.filter((row) => isShownBox(row) && row.titleCode === "GEOMAP");

const isOn = (row?: ConfigurePage) => row?.showGraph.toUpperCase() === "Y";
export const exportsOnClick = (rows: ConfigurePage[]) =>
  isOn(rows.findLast((row) => row.titleCode.startsWith("PEXP")));
export const showsDailyReport = (rows: ConfigurePage[]) =>
  isOn(rows.find((row) => row.titleCode === "SHRPT"));
