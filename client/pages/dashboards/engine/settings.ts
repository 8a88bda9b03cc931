import type { ConfigurePage } from "../../../../contract/dashboards";
import { listedColors, paletteOf } from "../../../../contract/graph-colors";
import { isGraphType, orEmpty } from "../../../../contract/panels";
import { palette } from "../../../parts/chart/palette";
import type { Bound } from "./binding";
import { kinds } from "./kinds";

export interface SeriesSettings {
  axisXLabel: string;
  axisYLabel: string;
  min?: number;
  max?: number;
  decimals: number;
  /** One tooltip for all series of a category. */
  focusesCategory: boolean;
  animation: boolean;
  colors: string[];
  /** Where the bars of a single series are statuses: one for each. */
  barColors?: string[];
}

export type PanelSettings = Partial<ConfigurePage> & Pick<ConfigurePage, "titleCode">;

const pieTypes = ["DONUT", "PIE", "FDONUT", "FPIE"];

interface Wanted {
  /** The colours that it may have. */
  list: string[];
  /** That of its own one. */
  place?: number;
  /** In place of the one in the list. */
  color?: string;
}

/**
 * By place, so that each keeps its colour when others are left out. Without one, beyond the last, or where the colour of
 * its place already means something of another list, it takes a free one.
 */
function assigned(wanted: Wanted[]): string[] {
  const taken = new Map<string, string[]>();
  const take = (list: string[], color: string | undefined) => {
    if (!color || (taken.get(color) ?? list) !== list) return undefined;
    taken.set(color, list);
    return color;
  };
  const own = wanted.map(({ list, place, color }) => take(list, color ?? list[place ?? -1]));
  return wanted.map(
    ({ list, place }, i) =>
      own[i] ??
      take(
        list,
        list.find((color) => !taken.has(color)),
      ) ??
      (list[(place ?? i) % list.length] as string),
  );
}

/** The colours of the series or slices, in their order. They keep their meaning when the panel gets another graph type. */
function colorsOf(
  graphColor: string,
  graphType: string,
  places: Bound["places"],
  bound: Bound,
  categoryType: string,
) {
  const colors = paletteOf(graphColor);
  if (!colors) {
    const chosen = listedColors(graphColor);
    const list = [...new Set([...chosen, ...palette])];
    // Each bubble has a colour of its own.
    if (graphType === "BUBBLE") return list;
    const own = (place: Bound["places"][number]) => (chosen.length === 0 ? place?.color : undefined);
    return assigned(places.map((place) => ({ list, place: place?.amongAll, color: own(place) })));
  }
  const lists = { ...colors, both: [...colors.negative, ...colors.positive] };
  return assigned(
    places.map((place, i) => {
      const chosen = graphType !== "FBAR" && categoryType !== "-1" && categoryType;
      const type = chosen || place?.type || bound.series[i]?.sentiment;
      const isStacked = graphType === "FBAR" || graphType === "STACKBAR";
      const side = type === "Negative" ? "negative" : type === "Positive" || isStacked ? "positive" : "both";
      return { list: lists[side], place: place?.amongType ?? place?.amongAll };
    }),
  );
}

const boundOf = (sent: string | null | undefined) =>
  orEmpty(sent) ? Number.parseFloat(orEmpty(sent)) : undefined;

function allColors(panel: PanelSettings, bound: Bound, categoryType: string) {
  const [graphColor, type] = [orEmpty(panel.graphColor), orEmpty(panel.defaultGraphType)];
  const colorsFor = (places: Bound["places"]) => colorsOf(graphColor, type, places, bound, categoryType);
  if (pieTypes.includes(type)) return { colors: colorsFor(bound.places) };
  const hasStatusBars =
    isGraphType(type) &&
    kinds[type]?.draws === "bar" &&
    bound.series.length === 1 &&
    bound.places.every((place) => place?.color) &&
    listedColors(graphColor).length === 0;
  return {
    colors: colorsFor(bound.series.map(({ place }) => place)),
    barColors: hasStatusBars ? colorsFor(bound.places) : undefined,
  };
}

export const seriesSettings = (panel: PanelSettings, bound: Bound, categoryType = "-1"): SeriesSettings => ({
  axisXLabel: orEmpty(panel.axisXLable),
  axisYLabel: orEmpty(panel.axisYLable),
  min: boundOf(panel.minGraphValue),
  max: boundOf(panel.maxGraphValue),
  decimals: panel.showPointValue === "D" ? 2 : 0,
  focusesCategory: panel.showGroupValue === "Y",
  animation: panel.animation === "Y",
  ...allColors(panel, bound, categoryType),
});
