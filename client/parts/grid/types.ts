import type { ReactNode } from "react";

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

export interface Selection<Key> {
  keys: readonly Key[];
  onChange(keys: Key[]): void;
  /** The id and the analytics key of the box that ticks all rows. */
  allId?: string;
  allEvent?: string;
}

/** The service cuts the pages: `rows` is then one page, and nothing is sorted or searched here. */
export interface ServerPaging {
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
  pageSize: string;
  previous: string;
  next: string;
  number: string;
}
