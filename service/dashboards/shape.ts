import type { GraphWiseData, Place } from "../../contract/dashboards";
import { type GraphType, isGraphType } from "../../contract/panels";
import { ShownValue, shownShare } from "../files/spreadsheets";

export interface Series {
  label: string;
  place?: Place;
  /** Picks the palette of a stacked bar. */
  type?: "Positive" | "Negative";
}

/** What a dataset gives, whichever graph will show it. */
export interface Figures {
  /** What the rows are, such as "Month". */
  heading: string;
  series: Series[];
  rows: { label: string | ShownValue; place?: Place; values: number[] }[];
  /** The rows are periods: a pie shows the series instead, where there are several. */
  isTimeline?: boolean;
  /** What the series are, such as "Category". */
  seriesHeading?: string;
  /** The first series holds the others, so they are not added up. */
  hasOwnTotal?: boolean;
}

/** What a panel draws and its export holds: the headings, then the rows. */
export type PanelTable = [headings: string[], ...rows: (string | number | ShownValue)[][]];

export const englishWords = {
  total: "Total",
  share: "Share",
  Positive: "Positive",
  Negative: "Negative",
  languageTag: "en",
};
type Words = typeof englishWords;
type Shape = (figures: Figures, words: Words) => PanelTable;
type Arrangement = (figures: Figures, words: Words) => Figures;

export const placeOfType = (type: "Positive" | "Negative"): Place => ({
  amongAll: type === "Negative" ? 0 : 1,
  amongType: 0,
  type,
});

export const sum = (values: number[]) => values.reduce((a, b) => a + b, 0);
function share(part: number, whole: number, { languageTag }: Words) {
  const exact = whole ? part / whole : 0;
  const shown = exact.toLocaleString(languageTag, { style: "percent", maximumFractionDigits: 1 });
  return shownShare(shown, exact);
}
const totalOf = ({ hasOwnTotal }: Figures, values: number[]) =>
  hasOwnTotal ? (values[0] ?? 0) : sum(values);
const needsTotal = ({ series, hasOwnTotal }: Figures) => series.length > 1 && !hasOwnTotal;

const asItIs = ({ heading, series, rows }: Figures): PanelTable => [
  [heading, ...series.map(({ label }) => label)],
  ...rows.map(({ label, values }) => [label, ...values]),
];

function withTotal(figures: Figures, words: Words, place: "first" | "last"): Figures {
  if (!needsTotal(figures)) return figures;
  const beside = <T>(total: T, others: T[]) => (place === "first" ? [total, ...others] : [...others, total]);
  return {
    ...figures,
    series: beside({ label: words.total }, figures.series),
    rows: figures.rows.map((row) => ({ ...row, values: beside(sum(row.values), row.values) })),
  };
}

/** The parts of a whole as rows. */
function sliced(figures: Figures): Figures {
  const { heading, seriesHeading = heading, series, rows } = figures;
  if (!figures.isTimeline || !needsTotal(figures)) return figures;
  return {
    heading: seriesHeading,
    series: rows.map(({ label, place }) => ({ label: String(label), place })),
    rows: series.map(({ label, place }, i) => ({
      label,
      place,
      values: rows.map(({ values }) => values[i] ?? 0),
    })),
  };
}

const oneSeries: Arrangement = (figures, words) => {
  const whole = withTotal(sliced(figures), words, "first");
  return {
    ...whole,
    series: whole.series.slice(0, 1),
    rows: whole.rows.map((row) => ({ ...row, values: row.values.slice(0, 1) })),
  };
};

const stacked: Arrangement = (figures) => ({
  ...figures,
  heading: `Positive|${figures.heading}`,
  series: figures.series.map((one) => ({ ...one, label: `${one.type ?? "Positive"}|${one.label}` })),
});

/** A heading is read as the bubble's height; the name behind the number is for people. */
const bubbles: Shape = (figures) =>
  asItIs({ ...figures, series: figures.series.map(({ label }, i) => ({ label: `${i + 1} ${label}` })) });

const gauges: Shape = (figures, words) => {
  const [[heading = ""], ...rows] = asItIs(oneSeries(figures, words));
  const whole = sum(rows.map(([, value]) => Number(value)));
  return [
    [heading, words.share],
    ...rows.map(([label = "", value]) => [label, share(Number(value), whole, words)]),
  ];
};

/** Many categories become their two types, one for each axis. */
const twoAxes: Arrangement = (figures, words) => {
  const { series, rows } = figures;
  if (series.length <= 2 || !series.every(({ type }) => type)) return figures;
  const types = (["Negative", "Positive"] as const).filter((type) => series.some((one) => one.type === type));
  const ofType = (values: number[]) =>
    types.map((type) => sum(values.filter((_, i) => series[i]?.type === type)));
  return {
    ...figures,
    series: types.map((type) => ({ label: words[type], place: placeOfType(type) })),
    rows: rows.map((row) => ({ ...row, values: ofType(row.values) })),
  };
};

/** The total stands before the series: a narrow table folds its columns from the right. */
const grid: Shape = (figures, words) => {
  const [headings, ...rows] = asItIs(withTotal(figures, words, "first"));
  if (figures.isTimeline) return [headings, ...rows];
  const whole = sum(rows.map(([, total]) => Number(total)));
  return [[...headings, words.share], ...rows.map((row) => [...row, share(Number(row[1]), whole, words)])];
};

/** A node is identified by its text, so each carries its parent's name. */
const tree: Shape = (figures, words) => {
  const { heading, series, rows } = figures;
  const whole = sum(rows.map(({ values }) => totalOf(figures, values)));
  const root = `${words.total}: ${whole}`;
  const nodes = rows.flatMap(({ label, values }) => {
    const total = totalOf(figures, values);
    const node = `${label}: ${total}`;
    const leaves = series.flatMap((one, i) =>
      needsTotal(figures) && values[i]
        ? [[`${label}, ${one.label}: ${values[i]}`, node, share(values[i], total, words)]]
        : [],
    );
    return total ? [[node, root, share(total, whole, words)], ...leaves] : [];
  });
  return [[heading, words.total, words.share], [root, "", share(whole, whole, words)], ...nodes];
};

/** One record a figure, so that rows and series can both be placed. */
const pivot: Shape = (figures, words) => {
  const { heading, seriesHeading, series, rows } = figures;
  if (!seriesHeading || !needsTotal(figures)) return asItIs(figures);
  const records = rows.flatMap(({ label, values }) =>
    series.flatMap((one, i) => (values[i] ? [[label, one.label, values[i]]] : [])),
  );
  return [[heading, seriesHeading, words.total], ...records];
};

/** A pie draws the first series; its picker puts another one there. */
const pickedPie: Arrangement = (figures, words) => withTotal(sliced(figures), words, "first");

const arrangements: Partial<Record<GraphType, Arrangement>> = {
  STACKBAR: stacked,
  FBAR: stacked,
  PIE: oneSeries,
  DONUT: oneSeries,
  FPIE: pickedPie,
  FDONUT: pickedPie,
  COMBO: (figures, words) => withTotal(figures, words, "last"),
  DUALAXISBAR: twoAxes,
};
const tables: Partial<Record<GraphType, Shape>> = {
  BUBBLE: bubbles,
  GAUGE: gauges,
  GRID: grid,
  PROPERTYGRID: grid,
  TREE: tree,
  PIVOT: pivot,
};

/** The series and rows that a type with axes or slices draws; the others make a table of their own. */
export function arranged(figures: Figures, graphType: string | null, words = englishWords) {
  if (!isGraphType(graphType)) return figures;
  return tables[graphType] ? undefined : (arrangements[graphType]?.(figures, words) ?? figures);
}

/** The table that a graph type needs. Without anything counted there is none. */
export function shape(
  figures: Figures,
  graphType: string | null,
  words = englishWords,
): PanelTable | undefined {
  if (!figures.rows.some(({ values }) => values.some(Boolean))) return undefined;
  const own = isGraphType(graphType) ? tables[graphType]?.(figures, words) : undefined;
  const [headings, ...rows] = own ?? asItIs(arranged(figures, graphType, words) ?? figures);
  // A first cell that reads as zero would tell the page that there is no data.
  return [
    headings,
    ...rows.map(([label = "", ...more]) => [Number(label) === 0 ? `"${label}"` : label, ...more]),
  ];
}

/** A table in the form of the chart service's answers, with the places of what is `drawn`. */
export function graphData(
  titleCode: string,
  table: PanelTable | undefined,
  drawn?: Figures,
): GraphWiseData[number] {
  if (!table) return { titleCode, rowItems: null };
  const [headings, ...rows] = table;
  const cell = (value: PanelTable[number][number], row: number, i: number) => {
    const { place } = (i === 0 ? drawn?.rows[row] : row === 0 ? drawn?.series[i - 1] : undefined) ?? {};
    const order = value instanceof ShownValue ? value.value : undefined;
    return {
      graphDataColumnDetail: { columnName: headings[i] ?? "", columnData: String(value), place, order },
    };
  };
  return {
    titleCode,
    rowItems: rows.map((row, r) => ({ columnItems: row.map((value, i) => cell(value, r, i)) })),
  };
}
