import type { Rows } from "./binding";

export type PivotRecord = ReadonlyMap<string, string>;

/** Of two cells under one heading the later stays. */
export const recordsOf = (rows: Rows): PivotRecord[] =>
  rows.map((row) => new Map(row.map(({ columnName, columnData }) => [columnName, columnData ?? ""])));

const numbers = (values: string[]) => values.map((value) => Number.parseFloat(value)).filter(Number.isFinite);
const sum = (values: string[]) => numbers(values).reduce((a, b) => a + b, 0);

/** Each gets the chosen field's values in one cell, and in all records. */
export const aggregators = {
  Count: (values) => values.length,
  "Count Unique Values": (values) => new Set(values).size,
  Sum: sum,
  Average: (values) => sum(values) / numbers(values).length,
  Minimum: (values) => Math.min(...numbers(values)),
  Maximum: (values) => Math.max(...numbers(values)),
  "Sum as Fraction of Total": (values, all) => (sum(values) / sum(all)) * 100,
  "Count as Fraction of Total": (values, all) => (values.length / all.length) * 100,
} satisfies Record<string, (values: string[], all: string[]) => number>;
export type Aggregator = keyof typeof aggregators;

export interface Layout {
  rows: string[];
  columns: string[];
  aggregator: Aggregator;
  /** The field that is aggregated. */
  field: string;
}

export interface PivotTable {
  rowKeys: string[];
  columnKeys: string[];
  unit: "%" | "";
  /** Without a key, the total over that side. Nothing where no record falls. */
  valueAt(rowKey?: string, columnKey?: string): number | undefined;
}

/** Keys keep the order of the records: months stay in theirs. */
export function pivotOf(records: PivotRecord[], { rows, columns, aggregator, field }: Layout): PivotTable {
  const keyOf = (record: PivotRecord, fields: string[]) => fields.map((name) => record.get(name)).join(" › ");
  const keyed = records.map((record) => ({
    row: keyOf(record, rows),
    column: keyOf(record, columns),
    value: record.get(field) ?? "",
  }));
  const all = keyed.map(({ value }) => value);
  return {
    rowKeys: rows.length > 0 ? [...new Set(keyed.map(({ row }) => row))] : [],
    columnKeys: columns.length > 0 ? [...new Set(keyed.map(({ column }) => column))] : [],
    unit: aggregator.includes("Fraction") ? "%" : "",
    valueAt(rowKey, columnKey) {
      const found = keyed.filter(
        ({ row, column }) => row === (rowKey ?? row) && column === (columnKey ?? column),
      );
      const aggregate: (values: string[], all: string[]) => number = aggregators[aggregator];
      const result = aggregate(
        found.map(({ value }) => value),
        all,
      );
      return found.length > 0 && Number.isFinite(result) ? Math.round(result * 100) / 100 : undefined;
    },
  };
}
