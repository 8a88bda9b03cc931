import type { Cell, GraphWiseData, Place } from "../../../../contract/dashboards";

export type Rows = Cell[][];
/** The rows of each panel by its title code. */
export type ChartData = ReadonlyMap<string, Rows>;

/** Leaves out what is null; of two entries with one code the later counts. */
export function reshape(graphWiseData: GraphWiseData | null | undefined): ChartData {
  const data = new Map<string, Rows>();
  for (const { titleCode, rowItems } of graphWiseData ?? [])
    if (rowItems)
      data.set(
        titleCode,
        rowItems
          .filter(Boolean)
          .map(({ columnItems }) => columnItems.filter(Boolean).map((item) => item.graphDataColumnDetail)),
      );
  return data;
}

/** A first cell that reads as zero, as the empty text does, says that there is no data. */
export function hasNoDataMarker(rows: Rows): boolean {
  const first = rows[0]?.[0]?.columnData;
  return first !== null && first !== undefined && Number(first) === 0;
}

export interface Series {
  name: string;
  values: number[];
  /** "Negative" or anything else: picks the palette of a stacked bar. */
  sentiment: string;
  place?: Place;
}

export interface Bound {
  categories: string[];
  /** Of the categories. */
  places: (Place | undefined)[];
  series: Series[];
  hasLegend: boolean;
  /** That of the last value that is not empty. */
  unit: "$" | "%" | "";
}

/** The service sends neither sign nor thousands mark: the runs of digits are the number. */
const numberOf = (text: string | null | undefined) =>
  Number.parseFloat(text?.match(/\d+/g)?.join(".") ?? "0");

/** Turns a panel's rows into categories and series. The first row alone names the series. */
export function bindGraphData(rows: Rows, graphType: string): Bound {
  const hasSentiments = graphType === "STACKBAR" || graphType === "FBAR";
  const series = (rows[0] ?? []).slice(1).map(({ columnName, place }, i) => {
    const [sentiment = "", ...label] = columnName.split("|");
    const values = rows.map((row) => numberOf(row[i + 1]?.columnData));
    return hasSentiments
      ? { name: label.join("|"), values, sentiment, place }
      : { name: columnName, values, sentiment: "", place };
  });
  const last = rows.flatMap((row) => row.slice(1)).findLast(({ columnData }) => columnData)?.columnData ?? "";
  const namesOneSeries = graphType.startsWith("F") || graphType.endsWith("STACKBAR");
  return {
    categories: rows.map(([first]) => first?.columnData ?? ""),
    places: rows.map(([first]) => first?.place),
    series,
    hasLegend: series.length >= (namesOneSeries ? 1 : 2),
    unit: last.includes("$") ? "$" : last.includes("%") ? "%" : "",
  };
}

/** Writes numbers with their unit, as the page's language does: "32.1%" is "32,1 %" in German. */
export function numberFormat(unit: Bound["unit"], decimals: number, mostDecimals = decimals) {
  const format = new Intl.NumberFormat(document.documentElement.lang || "en", {
    style: unit === "%" ? "percent" : "decimal",
    useGrouping: false,
    minimumFractionDigits: decimals,
    maximumFractionDigits: mostDecimals,
  });
  const [prefix, whole] = [unit === "$" ? "$" : "", unit === "%" ? 100 : 1];
  return (value: unknown) => prefix + format.format((Number(value) || 0) / whole);
}
