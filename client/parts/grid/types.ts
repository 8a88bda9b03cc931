import type { ReactNode } from "react";
import type { AddAction } from "../add-button";

export interface Column<Row> {
  header: ReactNode;
  headerId?: string;
  /** What is searched and sorted, and shown unless there is a `cell`. */
  value?(row: Row): string | number | null | undefined;
  cell?(row: Row): ReactNode;
  /** Sorted in place of `value`, such as the moment behind a date. */
  sortValue?(row: Row): string | number;
  sortable?: boolean;
  /** The room that it needs, in pixels. What does not fit folds into the row's detail, from the right. */
  minWidth?: number;
  /** Never folds. Unless told, that is so for the first column alone. */
  stays?: boolean;
  /** No wider than its content. */
  narrow?: boolean;
  align?: "left" | "center" | "right";
}

export interface Sort {
  /** The column's position. */
  column: number;
  desc?: boolean;
}

interface Selection<Key> {
  keys: readonly Key[];
  onChange(keys: Key[]): void;
  /** The id and the analytics key of the box that ticks all rows. */
  allId?: string;
  allEvent?: string;
}

/** The service cuts the pages: `rows` is then one page, and nothing is sorted or searched here. */
interface ServerPaging {
  /** Counted from 1. */
  page: number;
  total: number;
  onChange(page: number): void;
}

export interface GridTexts {
  empty: string;
  noMatch: string;
  search: string;
  /** With _START_, _END_ and _TOTAL_. */
  info: string;
  /** Follows `info` while a search hides rows; with _MAX_. */
  filtered?: string;
  previous: string;
  next: string;
  number: string;
}

export interface GridOptions<Row, Key> {
  id?: string;
  /** The table's name for screen readers. */
  label: string;
  columns: Column<NoInfer<Row>>[];
  /** Needed for `selection` and `current`; otherwise a row is its position. */
  rowKey?(row: NoInfer<Row>): Key;
  /** 10 by default; `false` shows all rows. */
  pageSize?: number | false;
  /** Offers a choice of page sizes. */
  pageSizes?: boolean;
  serverPaging?: ServerPaging;
  /** A search box above the rows. It looks into every column's value, or into `by`. */
  search?: boolean | { id?: string; hasButton?: boolean; by?(row: NoInfer<Row>): string };
  sortable?: boolean;
  initialSort?: Sort;
  /** A first column that counts the rows as they are shown. */
  numbered?: boolean;
  selection?: Selection<Key>;
  /** The row to highlight, such as the one in the form. */
  current?: Key;
  /** Beside the search box. */
  toolbar?: ReactNode;
  /** For a list inside a panel. That of the page's main list stands beside the heading. */
  add?: AddAction;
  texts?: Partial<GridTexts>;
}
