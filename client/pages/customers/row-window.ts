import { session } from "../../common/stores";

/** The first and last row of a page, both counted from 1. */
export const rowsOfPage = (page: number, size = Number(session.get("recordsPerPage")) || 20) =>
  [(page - 1) * size + 1, page * size] as const;

/** What is no whole number of 1 or more means the first page. */
export const pageIn = (typed: string) => Math.min(Math.max(Number.parseInt(typed, 10) || 1, 1), 1_000_000);
