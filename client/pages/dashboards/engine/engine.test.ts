/*
 * Checks the way from a panel's rows to what is drawn: binding the cells, choosing the colours,
 * building the chart options, picking series and aggregating a pivot table. The rows come mostly
 * from table, which writes them as short text, and colorsOf and drawing then run the real binding
 * and settings on them. The page's language is shared state, so the test that changes it also puts
 * it back.
 */
import { expect, test } from "vitest";
import type { Place } from "../../../../contract/dashboards";
import { palette as ownColors } from "../../../parts/chart/palette";
import { bindGraphData, hasNoDataMarker, numberFormat, type Rows } from "./binding";
import { type Kind, kinds } from "./kinds";
import { bubblesOf, chartOption } from "./options";
import { pivotOf, recordsOf } from "./pivot-model";
import { setChartView } from "./series-chart";
import { type PanelSettings, seriesSettings } from "./settings";

/**
 * Headings and rows are split at semicolons, and each cell carries the heading of its column. An
 * empty row still gives one cell with empty text.
 */
const table = (headings: string, ...rows: string[]): Rows =>
  rows.map((row) =>
    row.split(";").map((columnData, i) => ({ columnName: headings.split(";")[i] ?? "", columnData })),
  );

test("values are the runs of digits, and the unit is that of the last one given", () => {
  // The last text that is not empty, read row by row, is "12.5%", so the percent sign wins over
  // the dollar sign of the first row. The empty cell counts as 0.
  const bound = bindGraphData(table("H0;H1;H2", "Jan;$40;7.25%", "Feb;12.5%;"), "BAR");
  expect(bound.series.map(({ values }) => values)).toEqual([
    [40, 12.5],
    [7.25, 0],
  ]);
  expect(numberFormat(bound.unit, 2)(12.5)).toBe("12.50%");
  // Number reads empty text and a blank as 0, so they mark missing data just as "0" does; "Jan"
  // gives NaN and does not.
  expect(["0", "", " ", "Jan"].map((first) => hasNoDataMarker(table("H0", first)))).toEqual([
    true,
    true,
    true,
    false,
  ]);
});

test("one series has a legend only where it is stacked or can be picked", () => {
  const hasLegend = (type: string) => bindGraphData(table("H0;H1", "Jan;1"), type).hasLegend;
  expect(["BAR", "COMBO", "FLINE", "STACKBAR", "HORIZONTALSTACKBAR"].map(hasLegend)).toEqual([
    false,
    false,
    true,
    true,
    true,
  ]);
});

/**
 * Gives "#a00" to "#a09" for "a", so an expected colour shows both its list and its position
 * there.
 */
const ten = (start: string) => Array.from({ length: 10 }, (_, i) => `#${start}0${i}`);
const palette = JSON.stringify({ negative: ten("a"), positive: ten("b") });
/**
 * The part of a heading before the bar is the sentiment: A and C are negative, B is positive.
 */
const stacked = table("x|Month;Negative|A;Positive|B;Negative|C", "Jan;1;2;3");
const twelve = table("Category;Total", ...Array.from({ length: 12 }, (_, i) => `C${i};1`));

/**
 * The rows are bound under the same graph type that the settings get, because that type decides
 * whether headings are split into sentiment and name.
 */
const colorsOf = (defaultGraphType: string, rows: Rows, graphColor: string, categoryType?: string) =>
  seriesSettings(
    { titleCode: "PCHRT1", defaultGraphType, graphColor },
    bindGraphData(rows, defaultGraphType),
    categoryType,
  ).colors;

// With "-1" each sentiment of a stacked bar counts through its own list, hence a00, b00, a01. FBAR
// does so even when a category type is given. A donut of twelve uses up ten colours and goes on
// with the positive list. In a plain list, an entry that is no colour is dropped and the built-in
// palette fills the gap.
test.each<[string, Rows, string, string, string[]]>([
  ["STACKBAR", stacked, "-1", palette, ["#a00", "#b00", "#a01"]],
  ["STACKBAR", stacked, "Positive", palette, ["#b00", "#b01", "#b02"]],
  ["FBAR", stacked, "Positive", palette, ["#a00", "#b00", "#a01"]],
  ["DONUT", twelve, "-1", palette, [...ten("a"), "#b00", "#b01"]],
  ["DONUT", twelve, "Positive", palette, [...ten("b"), "#b00", "#b01"]],
  ["HORIZONTALSTACKBAR", stacked, "Negative", palette, ["#a00", "#a01", "#a02"]],
  ["BAR", stacked, "-1", '#112233,red,"><img src=x>,', ["#112233", "red", ...ownColors.slice(0, 1)]],
  ["BAR", stacked, "-1", palette, ["#a00", "#a01", "#a02"]],
  ["DONUT", stacked, "-1", "#112233,", ["#112233"]],
  ["BAR", stacked, "-1", "null", ownColors.slice(0, 3)],
])("the colours of %s, where nothing has a place", (graphType, rows, categoryType, graphColor, colors) => {
  expect(colorsOf(graphType, rows, graphColor, categoryType)).toEqual(colors);
});

test("what is left of the categories or statuses keeps its colours, in every graph type and for each type", () => {
  const negative = (n: number): Place => ({ amongAll: n, amongType: n, type: "Negative" });
  const positive = (n: number): Place => ({ amongAll: 12 + n, amongType: n, type: "Positive" });
  // Here the place sits on the first cell of each row, since slices are coloured by category; the
  // helper below puts it on the cells that name series.
  const slices = (...places: Place[]): Rows =>
    places.map((place) => [
      { columnName: "", columnData: "x", place },
      { columnName: "", columnData: "1" },
    ]);
  const series = (...places: Place[]): Rows => [
    [
      { columnName: "", columnData: "Jan" },
      ...places.map((place) => ({ columnName: `${place.type}|x`, columnData: "1", place })),
    ],
  ];
  // The third negative and the second positive entry, counted from 0 as 2 and 1, keep a02 and b01
  // although only two entries are left.
  const kept = [negative(2), positive(1)];
  for (const [type, rows] of [
    ["DONUT", slices(...kept)],
    ["STACKBAR", series(...kept)],
    ["HORIZONTALSTACKBAR", series(...kept)],
    ["BAR", series(...kept)],
    ["AREA", series(...kept)],
  ] as const)
    expect(colorsOf(type, rows, palette)).toEqual(["#a02", "#b01"]);
  expect(colorsOf("HORIZONTALSTACKBAR", series(positive(1)), palette, "Positive")).toEqual(["#b01"]);
  // The eleventh takes a free colour, never that of another one that is shown.
  expect(colorsOf("STACKBAR", series(negative(0), negative(10)), palette)).toEqual(["#a00", "#a01"]);
  // One colour never means two things, also where both lists have it, or a total stands beside the types.
  const shared = JSON.stringify({ negative: ["#f00", ...ten("b")].slice(0, 10), positive: ten("b") });
  // In these lists the second negative and the first positive colour are both "#b00", and the
  // third and second both "#b01", so taking colours by place alone would give three different ones
  // for five slices.
  const both = [negative(0), negative(1), negative(2), positive(0), positive(1)];
  expect(new Set(colorsOf("PIE", slices(...both), shared)).size).toBe(both.length);
  const [types = []] = series(negative(0), positive(0));
  // The total has no place, so it takes a01, the first colour that neither type uses.
  const withTotal = [[...types, { columnName: "Total", columnData: "2" }]];
  expect(colorsOf("COMBO", withTotal, palette)).toEqual(["#a00", "#b00", "#a01"]);
  // Without a type the place among all entries counts, in the first list of a palette as well as
  // in a plain list.
  const statuses = [{ amongAll: 1 }, { amongAll: 3 }];
  expect(colorsOf("DONUT", slices(...statuses), palette)).toEqual(["#a01", "#a03"]);
  expect(colorsOf("LINE", series(...statuses), "#000,#111,#222,#333")).toEqual(["#111", "#333"]);
});

test("statuses keep their own colours, as series and as the bars of one series, until the panel has others", () => {
  // A place may bring a colour of its own, here "#000" for 0 and "#003" for 3.
  const place = (n: number): Place => ({ amongAll: n, color: `#00${n}` });
  const bars: Rows = [0, 3].map((n) => [
    { columnName: "Status", columnData: String(n), place: place(n) },
    { columnName: "Total", columnData: "1" },
  ]);
  const series: Rows = [[bars[0], bars[1]].flatMap((row) => row?.[0] ?? [])];
  // The binding takes the first cell of a row as its category, so one is put in front; otherwise
  // the first status would be lost as a series.
  series[0]?.unshift({ columnName: "Location", columnData: "Yard" });
  const settings = (rows: Rows, graphColor = "", type = "BAR") =>
    seriesSettings({ titleCode: "PCHRT2", defaultGraphType: type, graphColor }, bindGraphData(rows, type));
  expect(settings(series).colors).toEqual(["#000", "#003"]);
  expect(settings(series, "#111,#222").colors[0]).toBe("#111");
  expect(settings(bars, "", "HORIZONTALSTACKBAR").barColors).toEqual(["#000", "#003"]);
  expect(settings(bars, palette).barColors).toEqual(["#a00", "#a03"]);
  // A plain colour list switches the colouring of single bars off, and statuses that are series
  // colour the series instead of the bars.
  expect([settings(bars, "#111,").barColors, settings(series).barColors]).toEqual([undefined, undefined]);
});

test("numbers are written as in the page's language", () => {
  document.documentElement.lang = "de";
  expect([numberFormat("%", 0, 1)(32.1), numberFormat("", 2)(1234.5)]).toEqual(["32,1\u00a0%", "1234,50"]);
  // An empty language makes numberFormat fall back to English, which the later tests expect.
  document.documentElement.lang = "";
});

/**
 * A width of 400 is below the 520 at which names move above horizontal bars, so such charts are
 * drawn in their narrow form.
 */
function drawing(type: keyof typeof kinds, rows: Rows, more: Partial<PanelSettings> = {}) {
  const bound = bindGraphData(rows, type);
  const settings = seriesSettings({ titleCode: "PCHRT1", defaultGraphType: type, ...more }, bound);
  return { kind: kinds[type] as Kind, bound, settings, width: 400 };
}

test("bounds reach a vertical value axis, the last of a combination is a line, and two axes share the series", () => {
  const bounds = { minGraphValue: "null", maxGraphValue: "100.000000" };
  expect(chartOption(drawing("BAR", stacked, bounds))).toMatchObject({ yAxis: { min: undefined, max: 100 } });
  // The bound must be absent, not merely undefined: withAxes adds these keys only to kinds that
  // are ranged.
  expect(chartOption(drawing("HORIZONTALBAR", stacked, bounds)).xAxis).not.toHaveProperty("max");
  expect(chartOption(drawing("COMBO", stacked)).series).toMatchObject([
    { type: "bar" },
    { type: "bar" },
    { type: "line" },
  ]);
  // The only series of a combination has to stay a bar, or no bars would be left.
  expect(chartOption(drawing("COMBO", table("H0;H1", "Jan;1"))).series).toMatchObject([{ type: "bar" }]);
  expect(chartOption(drawing("DUALAXISBAR", table("H0;H1;H2", "Jan;1;2"))).series).toMatchObject([
    { yAxisIndex: 0 },
    { yAxisIndex: 1 },
  ]);
});

test("a bubble stands at its row's number and its heading, and its tooltip shows markup as text", () => {
  const drawn = drawing("BUBBLE", table("Day;8;9 <b>", "<img>;3;5"));
  const bubbles = bubblesOf(drawn.bound);
  // Both bubbles belong to row 1; their heights 8 and 9 are read from the headings, and "9 <b>"
  // still gives 9.
  expect(bubbles.map(({ value }) => value.join())).toEqual(["1,8,3", "1,9,5"]);
  const { formatter } = chartOption(drawn).tooltip as { formatter(point: object): string };
  expect(formatter({ data: bubbles[1] })).toBe("&lt;img&gt;<br>9 &lt;b&gt;: <b>5</b>");
});

test("picked series come in the order of picking and keep their colours", () => {
  const { kind, bound, settings } = drawing("FBAR", stacked, { graphColor: palette });
  // Colours are settled before picking, so C brings a01 along to the first position instead of
  // taking the colour of A.
  const view = setChartView(kind, bound, settings, [2, 0]);
  expect([view.bound.series.map(({ name }) => name), view.settings.colors]).toEqual([
    ["C", "A"],
    ["#a01", "#a00"],
  ]);
});

test("a pivot table aggregates cells and totals from the records, whatever their names", () => {
  // "__proto__" and "constructor" exist on plain objects, so a lookup that used such an object
  // carelessly would find keys that are not data.
  const records = recordsOf(
    table("Place;__proto__;n", "constructor;a;1", "constructor;b;5", "Yard;a;2", "Yard;a;4"),
  );
  const layout = { rows: ["Place"], columns: ["__proto__"], field: "n" };
  const { rowKeys, valueAt } = pivotOf(records, { ...layout, aggregator: "Average" });
  expect(rowKeys).toEqual(["constructor", "Yard"]);
  // Totals are averaged over the records, not over the cells: column a is (1 + 2 + 4) / 3 = 2.33,
  // whereas averaging its cells 1 and 3 would give 2. A pair without records stays undefined.
  expect([valueAt("Yard", "a"), valueAt("Yard", "b"), valueAt(undefined, "a"), valueAt()]).toEqual([
    3,
    undefined,
    2.33,
    3,
  ]);
  // Yard holds 2 + 4 of a sum of 12, which is 50 percent.
  expect(pivotOf(records, { ...layout, aggregator: "Sum as Fraction of Total" }).valueAt("Yard")).toBe(50);
});

test("a screen reader is told the figures, in the words that came with them", () => {
  // A zero is left out beside other figures, but a month with nothing else is read as 0. The
  // sentiment before the bar is not read out.
  const rows = table("Positive|Monat;Negative|Mobbing;Positive|Dank", "Jan.;4;0", "Feb.;0;0", "März;1;2");
  expect(chartOption(drawing("STACKBAR", rows)).aria).toMatchObject({
    label: { description: "Jan.: Mobbing 4; Feb.: 0; März: Mobbing 1, Dank 2" },
  });
});
