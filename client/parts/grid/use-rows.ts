import {
  createPaginatedRowModel,
  createSortedRowModel,
  rowPaginationFeature,
  rowSortingFeature,
  tableFeatures,
  useTable,
} from "@tanstack/react-table";
import type { Column } from "./types";

export interface Sort {
  /** The column's position. */
  column: number;
  desc?: boolean;
}

const features = tableFeatures({
  rowSortingFeature,
  rowPaginationFeature,
  sortedRowModel: createSortedRowModel(),
  paginatedRowModel: createPaginatedRowModel(),
});

const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });
const compare = (a: unknown, b: unknown) =>
  typeof a === "number" && typeof b === "number" ? a - b : collator.compare(String(a ?? ""), String(b ?? ""));
const fold = (value: unknown) =>
  String(value ?? "")
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase();

/** The rows in which some column holds the whole phrase. */
export function matching<Row>(rows: readonly Row[], values: ((row: Row) => unknown)[], phrase: string) {
  const wanted = fold(phrase.trim());
  return wanted ? rows.filter((row) => values.some((value) => fold(value(row)).includes(wanted))) : rows;
}

/** One page of the rows, in the chosen order. */
export function usePageOfRows<Row>(
  rows: readonly Row[],
  columns: Column<Row>[],
  sort: Sort | undefined,
  pagination: { pageIndex: number; pageSize: number },
): Row[] {
  const table = useTable({
    features,
    data: rows.map((row) => ({ row })),
    columns: columns.map(({ value, sortValue = value }, i) => ({
      id: String(i),
      accessorFn: ({ row }: { row: Row }) => sortValue?.(row) ?? "",
      sortFn: (a: { getValue(id: string): unknown }, b: { getValue(id: string): unknown }, id: string) =>
        compare(a.getValue(id), b.getValue(id)),
    })),
    state: { pagination, sorting: sort ? [{ id: String(sort.column), desc: Boolean(sort.desc) }] : [] },
    autoResetAll: false,
  });
  return table.getRowModel().rows.map(({ original }) => original.row);
}
