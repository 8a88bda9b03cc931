import type { ConfigurePage } from "../../../../contract/dashboards";
import { orEmpty } from "../../../../contract/panels";
import type { Bound } from "./binding";

export interface SeriesSettings {
  axisXLabel: string;
  axisYLabel: string;
  min?: number;
  max?: number;
  decimals: number;
  /** One tooltip for all series of a category. */
  focusesCategory: boolean;
  animation: boolean;
  /** Missing where the product's own apply. */
  colors?: string[];
}

export type PanelSettings = Partial<ConfigurePage> & Pick<ConfigurePage, "titleCode">;

/** Colours end up in the markup of tooltips, so nothing else may pass for one. */
const isColor = (text: unknown): text is string =>
  typeof text === "string" && /^\s*(#[0-9a-f]{3,8}|[a-z]+)\s*$/i.test(text);

function paletteOf(graphColor: string) {
  try {
    const { positive, negative } = JSON.parse(graphColor);
    const isWhole = [positive, negative].every((colors) => colors.length >= 10 && colors.every(isColor));
    return isWhole ? { positive: positive.slice(0, 10), negative: negative.slice(0, 10) } : undefined;
  } catch {
    return undefined;
  }
}

const paletteTypes = ["DONUT", "PIE", "HORIZONTALSTACKBAR", "STACKBAR", "FBAR"];

/** The colours in the order of the series or slices. A chart that has more starts again with the first. */
function colorsOf(graphColor: string, graphType: string, bound: Bound, categoryType: string) {
  if (!paletteTypes.includes(graphType)) {
    const listed = graphColor.split(",").filter(isColor);
    return listed.length > 0 ? listed : undefined;
  }
  const palette: Record<"positive" | "negative", string[]> | undefined = paletteOf(graphColor);
  if (!palette) return undefined;
  if (graphType !== "FBAR" && categoryType === "Negative") return palette.negative;
  if (graphType !== "FBAR" && categoryType === "Positive") return palette.positive;
  if (graphType !== "FBAR" && graphType !== "STACKBAR") return [...palette.negative, ...palette.positive];
  const used = { positive: 0, negative: 0 };
  return bound.series.map(({ sentiment }) => {
    const side = sentiment === "Negative" ? "negative" : "positive";
    return palette[side][used[side]++ % 10] as string;
  });
}

const boundOf = (sent: string | null | undefined) =>
  orEmpty(sent) ? Number.parseFloat(orEmpty(sent)) : undefined;

export const seriesSettings = (panel: PanelSettings, bound: Bound, categoryType = "-1"): SeriesSettings => ({
  axisXLabel: orEmpty(panel.axisXLable),
  axisYLabel: orEmpty(panel.axisYLable),
  min: boundOf(panel.minGraphValue),
  max: boundOf(panel.maxGraphValue),
  decimals: panel.showPointValue === "D" ? 2 : 0,
  focusesCategory: panel.showGroupValue === "Y",
  animation: panel.animation === "Y",
  colors: colorsOf(orEmpty(panel.graphColor), orEmpty(panel.defaultGraphType), bound, categoryType),
});
