import { foldWords } from "../../../contract/fold-words";
import type { Column, Sort } from "./types";

const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });
const compare = (a: unknown, b: unknown) =>
  typeof a === "number" && typeof b === "number" ? a - b : collator.compare(String(a ?? ""), String(b ?? ""));
const fold = (value: unknown) => foldWords(String(value ?? ""));

/** The rows in which some column holds the whole phrase. */
export function matching<Row>(rows: readonly Row[], values: ((row: Row) => unknown)[], phrase: string) {
  const wanted = fold(phrase.trim());
  return wanted ? rows.filter((row) => values.some((value) => fold(value(row)).includes(wanted))) : rows;
}

/** The rows in the chosen order. Those that are equal in it stay as they came. */
export function sorted<Row>(rows: readonly Row[], columns: Column<Row>[], sort: Sort | undefined) {
  const column = sort && columns[sort.column];
  const key = column?.sortValue ?? column?.value;
  if (!key) return rows;
  const direction = sort?.desc ? -1 : 1;
  return rows
    .map((row) => ({ row, value: key(row) }))
    .sort((a, b) => direction * compare(a.value, b.value))
    .map(({ row }) => row);
}
