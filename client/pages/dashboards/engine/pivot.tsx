/*
 * Lets the user build a cross table from rows of named cells, and shows it as a chart or as a
 * table. `Pivot` holds the choices as state: where the fields are placed, the renderer, the
 * aggregation and the aggregated field. From these and the records it computes one `PivotTable`,
 * and the renderer decides which component draws it. Both components ask the table for values by
 * row and column key, where an undefined key stands for the total over that side.
 */
import { NativeSelect, Table } from "@mantine/core";
import { useId, useMemo, useState } from "react";
import { type LabelKey, text } from "../../../common/texts/labels";
import { palette } from "../../../parts/chart/palette";
import { type Bound, numberFormat, type Rows } from "./binding";
import type { Kind } from "./kinds";
import classes from "./pivot.module.css";
import { PivotFields, type Placement } from "./pivot-fields";
import { type Aggregator, type PivotTable, pivotOf, recordsOf } from "./pivot-model";
import { SeriesChart } from "./series-chart";

/** The choices of the two lists, each with the key of its name. */
const renderers = {
  Table: "pivot_table",
  "Table with Bars": "pivot_tableBars",
  Heatmap: "pivot_heatmap",
  "Heatmap by Row": "pivot_rowHeatmap",
  "Heatmap by Column": "pivot_columnHeatmap",
  "Line Chart": "pivot_line",
  "Bar Chart": "pivot_bar",
  "Stacked Bar Chart": "pivot_stackedBar",
  "Area Chart": "pivot_area",
} as const;
/**
 * Typed by `Aggregator`, so an aggregation added to the model does not compile until it has a
 * label here.
 */
const aggregations: Record<Aggregator, LabelKey> = {
  Count: "pivot_count",
  "Count Unique Values": "pivot_countUnique",
  Sum: "pivot_sum",
  Average: "pivot_average",
  Minimum: "pivot_minimum",
  Maximum: "pivot_maximum",
  "Sum as Fraction of Total": "pivot_sumShare",
  "Count as Fraction of Total": "pivot_countShare",
};
/**
 * The untranslated name is the option's value, so state, comparisons and the lookup of chart kinds
 * do not depend on the language.
 */
const optionsOf = (keys: Record<string, LabelKey>) =>
  Object.entries(keys).map(([value, key]) => ({ value, label: text(key, value) }));

/**
 * A renderer that is listed here is drawn as a chart; one that is not falls through to the table.
 * A new chart renderer therefore needs an entry both here and in `renderers`.
 */
const chartRenderers = new Map<string, Kind>([
  ["Line Chart", { draws: "line" }],
  ["Bar Chart", { draws: "bar" }],
  ["Stacked Bar Chart", { draws: "bar", stacked: true }],
  ["Area Chart", { draws: "area" }],
]);
/**
 * Kept outside the components so that it is the same object at each render; a new one each time
 * would make `SeriesChart` recompute its memoised view and option.
 */
const settings = {
  axisXLabel: "",
  axisYLabel: "",
  decimals: 0,
  focusesCategory: true,
  animation: false,
  colors: palette,
};
/**
 * A function, so that the label is looked up while rendering and not when the module loads.
 */
const total = () => text("chart_total", "Total");
/** A side without fields has only its total. */
const orTotal = (keys: string[]) => (keys.length > 0 ? keys : [undefined]);

/**
 * Column keys become the categories and row keys the series. With rows A and B and no column
 * fields, there are two series of one value each, both under the total's name.
 */
function PivotChart({ table, kind, label }: { table: PivotTable; kind: Kind; label: string }) {
  // A series needs a number at each category, so a combination without a value is drawn as 0.
  const bound = useMemo((): Bound => {
    const columns = orTotal(table.columnKeys);
    return {
      categories: columns.map((key) => key ?? total()),
      places: [],
      series: orTotal(table.rowKeys).map((row) => ({
        name: row ?? total(),
        sentiment: "",
        values: columns.map((column) => table.valueAt(row, column) ?? 0),
      })),
      hasLegend: table.rowKeys.length > 0,
      unit: table.unit,
    };
  }, [table]);
  return <SeriesChart placeId={useId()} label={label} kind={kind} bound={bound} settings={settings} />;
}

/** The tint or bar behind a value, against the largest of its row, its column or the table. */
function background({ rowKeys, columnKeys, valueAt }: PivotTable, renderer: string) {
  const [rows, columns] = [orTotal(rowKeys), orTotal(columnKeys)];
  // Totals are in here only where a side has no fields. Beside real keys they would outgrow every
  // cell and make the other tints pale.
  const values = rows.map((row) => columns.map((column) => valueAt(row, column) ?? 0));
  const largest = Math.max(...values.flat());
  return (r: number, c: number) => {
    // The total row and column of the grid lie beyond these values, so the index finds nothing and
    // they get no background. Empty cells and zeros get none either.
    const value = values[r]?.[c];
    if (!value || renderer === "Table") return undefined;
    // Bars are measured within the row: beside a 50, a 20 gets a bar of 40%.
    const inRow = Math.max(...(values[r] ?? []));
    if (renderer === "Table with Bars")
      return `linear-gradient(to right, #b9dbe2 ${(value / inRow) * 100}%, transparent 0)`;
    const inColumn = Math.max(...values.map((row) => row[c] ?? 0));
    const most =
      renderer === "Heatmap by Row" ? inRow : renderer === "Heatmap by Column" ? inColumn : largest;
    // The largest value gets 75% opacity and the others their share of it: 50 against a largest of
    // 200 gives 18.75%.
    return `rgb(90 174 193 / ${(value / most) * 75}%)`;
  };
}

function PivotGrid({ table, renderer, label }: { table: PivotTable; renderer: string; label: string }) {
  // The undefined key at the end is the total. It is aggregated from the records, not from the
  // cells: for Average, a cell of 10 and 20 beside one of 60 has the total 30.
  const [rows, columns] = [
    [...table.rowKeys, undefined],
    [...table.columnKeys, undefined],
  ];
  const behind = background(table, renderer);
  const format = numberFormat(table.unit, 0, 2);
  // A cell without a value stays blank, while a real 0 is shown as a number.
  const shown = (value?: number) => (value === undefined ? "" : format(value));
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reached by the keyboard.
    <section className={classes.table} aria-label={label} tabIndex={0}>
      <Table withColumnBorders>
        <Table.Thead>
          <Table.Tr>
            <Table.Td />
            {columns.map((column) => (
              <Table.Th key={column ?? "\n"} ta="right">
                {column ?? total()}
              </Table.Th>
            ))}
          </Table.Tr>
        </Table.Thead>
        <Table.Tbody>
          {rows.map((row, r) => (
            <Table.Tr key={row ?? "\n"}>
              <Table.Th scope="row">{row ?? total()}</Table.Th>
              {columns.map((column, c) => (
                <Table.Td key={column ?? "\n"} ta="right" style={{ background: behind(r, c) }}>
                  {shown(table.valueAt(row, column))}
                </Table.Td>
              ))}
            </Table.Tr>
          ))}
        </Table.Tbody>
      </Table>
    </section>
  );
}

/** The graph type PIVOT. It starts with nothing placed. */
export function Pivot({ rows, label }: { rows: Rows; label: string }) {
  const records = useMemo(() => recordsOf(rows), [rows]);
  // The first record decides which fields are offered; a heading that only later records have
  // cannot be placed.
  const fields = [...(records[0]?.keys() ?? [])];
  const [placed, setPlaced] = useState<Placement>({ unused: [], rows: [], columns: [] });
  const [renderer, setRenderer] = useState("Area Chart");
  const [aggregator, setAggregator] = useState<Aggregator>("Sum");
  // The last heading is only the starting choice. Later rows do not reset it.
  const [field, setField] = useState(fields.at(-1) ?? "");
  const table = useMemo(
    () => pivotOf(records, { ...placed, aggregator, field }),
    [records, placed, aggregator, field],
  );
  // Derived from the headings, so whatever `unused` list is stored in `placed` is ignored. A field
  // that is moved back returns to its place in the heading order, not to the end.
  const unused = fields.filter((name) => !placed.rows.includes(name) && !placed.columns.includes(name));
  const kind = chartRenderers.get(renderer);
  return (
    <div className={classes.pivot}>
      <div className={classes.choices}>
        <NativeSelect
          label={text("default_graphtype", "Graph Type")}
          data={optionsOf(renderers)}
          value={renderer}
          onChange={({ target }) => setRenderer(target.value)}
        />
        <NativeSelect
          label={text("pivot_aggregation", "Aggregation")}
          data={optionsOf(aggregations)}
          value={aggregator}
          onChange={({ target }) => setAggregator(target.value as Aggregator)}
        />
        {aggregator !== "Count" && aggregator !== "Count as Fraction of Total" && (
          <NativeSelect
            label={text("pivot_field", "Field")}
            data={fields}
            value={field}
            onChange={({ target }) => setField(target.value)}
          />
        )}
      </div>
      <PivotFields placement={{ ...placed, unused }} onChange={setPlaced} />
      {kind ? (
        <PivotChart table={table} kind={kind} label={label} />
      ) : (
        <PivotGrid table={table} renderer={renderer} label={label} />
      )}
    </div>
  );
}
