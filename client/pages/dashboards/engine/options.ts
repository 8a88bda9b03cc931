/*
 * Turns a drawing into the options of the chart library. chartOption picks one of three builders
 * by what the kind draws, pie, bubbles or withAxes, and adds what they share: colours, animation
 * and a description for screen readers. The dial is built apart from them, from a single value.
 */
import { sanitizeHTML } from "../../../common/texts/escape";
import type { ChartOption } from "../../../parts/chart/chart";
import { withAxes } from "./axes";
import { type Bound, numberFormat } from "./binding";
import { axisName, colorAt, type Drawing, fontSize, formatOf, grid } from "./drawing";

/** Dark or white, whichever can be read on a colour. */
function inkOn(color: string) {
  // Weighs the channels by how bright they look: "#ffcc00" comes to about 196 and gets dark ink,
  // "#003366" to about 42 and gets white.
  const [r = 0, g = 0, b = 0] = (color.match(/[0-9a-f]{2}/gi) ?? []).map((pair) => Number.parseInt(pair, 16));
  return r * 0.299 + g * 0.587 + b * 0.114 > 140 ? "#1d2b30" : "#fff";
}

function pie(drawing: Drawing): ChartOption {
  const shownPercent = numberFormat("%", 0);
  const { kind, bound, settings } = drawing;
  // A pie shows the first series only. The default keeps a panel without rows from failing and
  // leaves the pie empty.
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
      label: {
        position: "inside",
        // The library gives the share as 0 to 100, which is what numberFormat expects for a
        // percentage, since it divides by 100 itself.
        formatter: ({ percent }) => shownPercent(percent),
        fontSize: fontSize(drawing),
        fontWeight: 600,
      },
      emphasis: { scaleSize: 3 },
      data: bound.categories.map((category, i) => ({
        name: category,
        value: values[i],
        itemStyle: { color: colorAt(settings, i) },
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
  // At least 1, so that bubbles which are all 0 do not divide by zero.
  const largest = Math.max(1, ...data.map(({ value }) => value[2] ?? 0));
  // The largest bubble shrinks as rows are added, between 44 and 14 pixels: at a width of 400, 8
  // rows give 40 and 20 rows about 18.
  const diameter = Math.max(14, Math.min(44, width / (bound.categories.length + 2)));
  const axis = {
    type: "value",
    minInterval: 1,
    axisLabel: { showMaxLabel: false },
    nameTextStyle: { color: "#666666", fontSize: 14 },
  } as const;
  // Ends the axis one past the largest value, which leaves room for the bubbles at the edge.
  const beyond = ({ max }: { max: number }) => max + 1;
  return {
    grid,
    xAxis: { ...axis, ...axisName(settings.axisXLabel), min: 0, max: beyond },
    yAxis: { ...axis, ...axisName(settings.axisYLabel), min: settings.min, max: settings.max ?? beyond },
    tooltip: {
      trigger: "item",
      // The library inserts the returned text as markup, so name and heading, which come from the
      // data, have to be escaped here.
      formatter: (point) => {
        const { name, heading, value } = (point as unknown as { data: (typeof data)[number] }).data;
        return `${sanitizeHTML(name)}<br>${sanitizeHTML(heading)}: <b>${value[2]}</b>`;
      },
    },
    series: {
      type: "scatter",
      data: data.map((bubble, i) => ({ ...bubble, itemStyle: { color: colorAt(settings, i) } })),
      // The root makes the area, not the diameter, follow the value: with a largest value of 12
      // and a diameter of 40, a 3 is drawn 20 wide.
      symbolSize: ([, , size = 0]: number[]) => Math.sqrt(size / largest) * diameter,
    },
  };
}

/** For screen readers. The library's own description is English, and reads out "NaN" for stacked bars. */
function described({ bound: { categories, series, unit } }: Drawing) {
  const shown = numberFormat(unit, 0, 2);
  // Zeros are skipped to keep the description short; a row where nothing remains is read as 0
  // below.
  const valuesAt = (row: number) =>
    series.flatMap(({ name, values }) => (values[row] ? `${name} ${shown(values[row])}` : []));
  return categories.map((category, row) => `${category}: ${valuesAt(row).join(", ") || 0}`).join("; ");
}

/** What the library draws of a panel. The legend is the page's own: see legend.tsx. */
export function chartOption(drawing: Drawing): ChartOption {
  // The builder's result is spread last, so a key that it sets would win over the shared ones.
  const { kind, settings } = drawing;
  const draw = kind.draws === "pie" ? pie : kind.draws === "bubble" ? bubbles : withAxes;
  return {
    aria: { enabled: true, label: { description: described(drawing) } },
    color: settings.colors,
    animation: settings.animation && !kind.interactive && kind.draws !== "bubble",
    animationDuration: 1000,
    animationEasing: "quadraticOut",
    ...draw(drawing),
  };
}

/** One dial, from 0 to 100. */
export const gaugeOption = (name: string, value: number, shown: string): ChartOption => ({
  aria: { enabled: true, label: { description: shown } },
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
    detail: { offsetCenter: [0, 0], fontSize: 17, color: "#1d2b30", formatter: () => shown },
    data: [{ name, value }],
  },
});
