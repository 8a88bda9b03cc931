/*
 * Builds the chart options for the kinds drawn on a category axis and a value axis: bars, lines
 * and areas. withAxes puts the axes and the tooltip together and takes the series from axisSeries.
 * What fits depends on the drawing's width, and namesAboveBars decides it for the labels, the axis
 * line and the bar width alike, so these change together.
 */
import type { ChartOption } from "../../../parts/chart/chart";
import { axisName, colorAt, type Drawing, fontSize, formatOf, grid } from "./drawing";

/** Fades downwards, so that areas which overlap do not turn muddy. */
const fading = (color: string) => ({
  opacity: 0.3,
  color: {
    type: "linear" as const,
    x: 0,
    y: 0,
    x2: 0,
    y2: 1,
    colorStops: [
      { offset: 0, color },
      { offset: 1, color: "#fff" },
    ],
  },
});

function axisSeries(drawing: Drawing) {
  const { kind, bound, settings } = drawing;
  return bound.series.map(({ name, values }, i) => {
    // Only a later series can become the line: with three series that is the one at index 2, while
    // a single series stays a bar.
    const isLast = kind.lastAsLine && i > 0 && i === bound.series.length - 1;
    // The library would give two series of one name the same colour.
    const color = colorAt(settings, i);
    // Only the second series goes to the second axis; a third would share the first axis again.
    const shared = { name, color, data: values, yAxisIndex: kind.twoAxes && i === 1 ? 1 : 0 };
    if (kind.draws === "bar" && !isLast)
      return {
        ...shared,
        type: "bar" as const,
        // Most pieces of a stack are empty, and the library would make a shape for each.
        ...(kind.stacked && { data: values.map((value) => value || null) }),
        ...(settings.barColors && {
          data: values.map((value, bar) => ({ value, itemStyle: { color: settings.barColors?.[bar] } })),
        }),
        stack: kind.stacked ? "all" : undefined,
        barMaxWidth: namesAboveBars(drawing) ? 9 : kind.horizontal ? 18 : 44,
        itemStyle: kind.stacked
          ? { borderRadius: 2, borderColor: "#fff", borderWidth: 0.5 }
          : { borderRadius: 3 },
      };
    return {
      ...shared,
      type: "line" as const,
      symbol: "circle",
      symbolSize: 6,
      lineStyle: { width: 2 },
      areaStyle: kind.draws === "area" ? fading(color) : undefined,
    };
  });
}

/**
 * A name needs free space above one bar for each category, hence stacked bars or a single series.
 * More than 16 categories would leave too little height for it.
 */
export const canNameAboveBars = ({ kind, bound }: Pick<Drawing, "kind" | "bound">) =>
  Boolean(kind.horizontal) && (kind.stacked || bound.series.length === 1) && bound.categories.length <= 16;

/** Beside their bars, the names would leave a narrow chart no room for either. The stylesheet has the same width. */
const namesAboveBars = (drawing: Drawing) => canNameAboveBars(drawing) && drawing.width < 520;

function categoryLabels(drawing: Drawing) {
  const { kind, bound, width } = drawing;
  const label = { fontSize: fontSize(drawing), hideOverlap: true, overflow: "truncate" as const };
  if (namesAboveBars(drawing))
    return {
      ...label,
      inside: true,
      interval: 0,
      margin: 0,
      width: width - 40,
      padding: [0, 0, 7, 0],
      verticalAlign: "bottom" as const,
    };
  // Names beside the bars get 40% of the width but at least 80 pixels: 160 of 400, and 80 of 150.
  if (kind.horizontal) return { ...label, width: Math.max(80, width * 0.4) };
  // Labels are slanted only where they would not fit upright.
  const longest = Math.max(...bound.categories.map(({ length }) => length));
  // Reckons 7 pixels a letter: at a width of 400, four names of up to 10 letters need 280 of the
  // 340 left and all show, while twelve need 840 and are crowded. Without categories the product
  // is NaN, which compares as not crowded.
  const isCrowded = longest * 7 * bound.categories.length > width - 60;
  const isSlanted = isCrowded && !kind.interactive && !kind.twoAxes;
  return { ...label, width: 110, rotate: isSlanted ? 45 : 0, interval: isCrowded ? ("auto" as const) : 0 };
}

export function withAxes(drawing: Drawing): ChartOption {
  const { kind, bound, settings } = drawing;
  // The settings name the axes as they lie on the screen. Horizontal bars have their categories on
  // the vertical axis, so the two names change places.
  const [categoryName, valueName] = kind.horizontal
    ? [settings.axisYLabel, settings.axisXLabel]
    : [kind.twoAxes ? "" : settings.axisXLabel, settings.axisYLabel];
  const category = {
    type: "category" as const,
    data: bound.categories,
    inverse: kind.horizontal,
    boundaryGap: kind.draws === "bar",
    ...axisName(categoryName),
    axisLine: { show: !namesAboveBars(drawing) },
    axisLabel: categoryLabels(drawing),
  };
  // With no decimals the ticks stay at least 1 apart; closer ones would be rounded to the same
  // label.
  const value = {
    type: "value" as const,
    ...axisName(valueName),
    ...(kind.ranged && { min: settings.min, max: settings.max }),
    minInterval: kind.formats && settings.decimals === 0 ? 1 : undefined,
    splitNumber: kind.horizontal ? 3 : 4,
    axisLabel: { fontSize: fontSize(drawing), hideOverlap: true, formatter: formatOf(drawing) },
  };
  // Each axis line has the colour of the series it measures, which is how a reader tells the two
  // scales apart.
  const twoAxes = [0, 1].map((i) => ({
    ...value,
    id: `yaxis${i + 1}`,
    alignTicks: i === 1,
    axisLine: { show: true, lineStyle: { color: colorAt(settings, i), width: 2 } },
  }));
  // The pair of axes is used only with a second series, the same condition under which axisSeries
  // hands out index 1, so a series does not point at an axis that is absent.
  return {
    grid,
    xAxis: kind.horizontal ? value : category,
    yAxis: kind.horizontal ? category : kind.twoAxes && bound.series.length > 1 ? twoAxes : value,
    tooltip: {
      trigger: settings.focusesCategory ? "axis" : "item",
      axisPointer: { type: kind.draws === "bar" ? "shadow" : "line" },
      valueFormatter: formatOf(drawing),
    },
    series: axisSeries(drawing),
  };
}
