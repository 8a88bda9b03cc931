import { sanitizeHTML } from "../../../common/escape";
import type { ChartOption } from "../../../parts/chart/chart";
import { palette } from "../../../parts/chart/palette";
import { type Bound, numberFormat } from "./binding";
import type { Kind } from "./kinds";
import type { SeriesSettings } from "./settings";

export interface Drawing {
  kind: Kind;
  bound: Bound;
  settings: SeriesSettings;
  /** Of the chart's place, in pixels. */
  width: number;
}

const fontSize = ({ kind }: Drawing) => (kind.interactive ? 10 : 12);
const formatOf = ({ kind, bound, settings }: Drawing) =>
  kind.formats ? numberFormat(bound.unit, settings.decimals) : undefined;

/** The labels and names of the axes stay inside the chart, however long they are. */
const grid = {
  left: 4,
  right: 12,
  top: 12,
  bottom: 4,
  outerBoundsMode: "same",
  outerBoundsContain: "all",
} as const;
const axisName = (name: string) => ({ name, nameLocation: "middle" as const, nameGap: 12 });

const colorAt = ({ colors = palette }: SeriesSettings, i: number) => colors[i % colors.length] as string;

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

function axisSeries({ kind, bound, settings }: Drawing) {
  return bound.series.map(({ name, values }, i) => {
    const isLast = kind.lastAsLine && i > 0 && i === bound.series.length - 1;
    const shared = { name, data: values, yAxisIndex: kind.twoAxes && i === 1 ? 1 : 0 };
    if (kind.draws === "bar" && !isLast)
      return {
        ...shared,
        type: "bar" as const,
        stack: kind.stacked ? "all" : undefined,
        barMaxWidth: kind.horizontal ? 18 : 44,
        itemStyle: { borderRadius: kind.stacked ? 1 : 3 },
      };
    return {
      ...shared,
      type: "line" as const,
      symbol: "circle",
      symbolSize: 6,
      lineStyle: { width: 2 },
      areaStyle: kind.draws === "area" ? fading(colorAt(settings, i)) : undefined,
    };
  });
}

function withAxes(drawing: Drawing): ChartOption {
  const { kind, bound, settings, width } = drawing;
  const isSlanted = !kind.interactive && !kind.twoAxes;
  const [categoryName, valueName] = kind.horizontal
    ? [settings.axisYLabel, settings.axisXLabel]
    : [kind.twoAxes ? "" : settings.axisXLabel, settings.axisYLabel];
  const label = { fontSize: fontSize(drawing), hideOverlap: true };
  // Labels are slanted only where they would not fit upright.
  const longest = Math.max(...bound.categories.map(({ length }) => length));
  const isCrowded = longest * 7 * bound.categories.length > width - 60;
  const category = {
    type: "category" as const,
    data: bound.categories,
    inverse: kind.horizontal,
    boundaryGap: kind.draws === "bar",
    ...axisName(categoryName),
    axisLabel: kind.horizontal
      ? { ...label, width: Math.max(80, width * 0.48), overflow: "truncate" as const }
      : { ...label, rotate: isSlanted && isCrowded ? 45 : 0, width: 110, overflow: "truncate" as const },
  };
  const value = {
    type: "value" as const,
    ...axisName(valueName),
    ...(kind.ranged && { min: settings.min, max: settings.max }),
    minInterval: kind.formats && settings.decimals === 0 ? 1 : undefined,
    splitNumber: kind.horizontal ? 3 : 4,
    axisLabel: { ...label, formatter: formatOf(drawing) },
  };
  const twoAxes = [0, 1].map((i) => ({
    ...value,
    id: `yaxis${i + 1}`,
    alignTicks: i === 1,
    axisLine: { show: true, lineStyle: { color: colorAt(settings, i), width: 2 } },
  }));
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

/** Dark or white, whichever can be read on a colour. */
function inkOn(color: string) {
  const [r = 0, g = 0, b = 0] = (color.match(/[0-9a-f]{2}/gi) ?? []).map((pair) => Number.parseInt(pair, 16));
  return r * 0.299 + g * 0.587 + b * 0.114 > 140 ? "#1d2b30" : "#fff";
}

function pie(drawing: Drawing): ChartOption {
  const { kind, bound, settings } = drawing;
  const [{ name, values } = { name: "", values: [] }] = bound.series;
  return {
    tooltip: { trigger: "item", valueFormatter: formatOf(drawing) },
    series: {
      type: "pie",
      name,
      radius: [`${(kind.hole ?? 0) * 92}%`, "92%"],
      itemStyle: { borderColor: "#fff", borderWidth: 2, borderRadius: 4 },
      minShowLabelAngle: 16,
      percentPrecision: 0,
      label: { position: "inside", formatter: "{d}%", fontSize: fontSize(drawing), fontWeight: 600 },
      emphasis: { scaleSize: 3 },
      data: bound.categories.map((category, i) => ({
        name: category,
        value: values[i],
        label: { color: inkOn(colorAt(settings, i)) },
      })),
    },
  };
}

/** One bubble a value: x is the row's number, y the number that its heading begins with. */
export const bubblesOf = ({ categories, series }: Bound) =>
  categories.flatMap((category, row) =>
    series.map(({ name, values }) => ({
      name: category,
      heading: name,
      value: [row + 1, Number.parseInt(name, 10), Math.trunc(values[row] ?? 0)],
    })),
  );

function bubbles({ bound, settings, width }: Drawing): ChartOption {
  const data = bubblesOf(bound);
  const largest = Math.max(1, ...data.map(({ value }) => value[2] ?? 0));
  const diameter = Math.max(14, Math.min(44, width / (bound.categories.length + 2)));
  const axis = {
    type: "value",
    minInterval: 1,
    axisLabel: { showMaxLabel: false },
    nameTextStyle: { color: "#666666", fontSize: 14 },
  } as const;
  const beyond = ({ max }: { max: number }) => max + 1;
  return {
    grid,
    xAxis: { ...axis, ...axisName(settings.axisXLabel), min: 0, max: beyond },
    yAxis: { ...axis, ...axisName(settings.axisYLabel), min: settings.min, max: settings.max ?? beyond },
    tooltip: {
      trigger: "item",
      formatter: (point) => {
        const { name, heading, value } = (point as unknown as { data: (typeof data)[number] }).data;
        return `${sanitizeHTML(name)}<br>${sanitizeHTML(heading)}: <b>${value[2]}</b>`;
      },
    },
    series: {
      type: "scatter",
      data: data.map((bubble, i) => ({ ...bubble, itemStyle: { color: colorAt(settings, i) } })),
      symbolSize: ([, , size = 0]: number[]) => Math.sqrt(size / largest) * diameter,
    },
  };
}

/** What the library draws of a panel. The legend is the page's own: see legend.tsx. */
export function chartOption(drawing: Drawing): ChartOption {
  const { kind, settings } = drawing;
  const draw = kind.draws === "pie" ? pie : kind.draws === "bubble" ? bubbles : withAxes;
  return {
    color: settings.colors ?? palette,
    animation: settings.animation && !kind.interactive && kind.draws !== "bubble",
    animationDuration: 1000,
    animationEasing: "quadraticOut",
    ...draw(drawing),
  };
}

/** One dial, from 0 to 100. */
export const gaugeOption = (name: string, value: number, unit: string): ChartOption => ({
  animation: false,
  series: {
    type: "gauge",
    radius: "96%",
    center: ["50%", "58%"],
    progress: { show: true, width: 10, roundCap: true },
    axisLine: { roundCap: true, lineStyle: { width: 10, color: [[1, "#e4f1f3"]] } },
    pointer: { show: false },
    axisTick: { show: false },
    splitLine: { show: false },
    axisLabel: { show: false },
    title: { show: false },
    detail: { offsetCenter: [0, 0], fontSize: 17, color: "#1d2b30", formatter: () => `${value}${unit}` },
    data: [{ name, value }],
  },
});
