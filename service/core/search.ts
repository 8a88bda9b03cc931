import { and, type SQL, type SQLWrapper, sql } from "drizzle-orm";
import { foldWords } from "../../contract/fold-words";
import { doubled, folded } from "../tables/columns";
import { containing } from "./text";

/** Pages ask for the rows from `first` to `last`, counted from 1. */
export function rowWindow(first: number, last: number, maxRows = 100) {
  const offset = Math.max(first, 1) - 1;
  return { offset, limit: Math.max(0, Math.min(last - offset, maxRows)) };
}
export type RowWindow = ReturnType<typeof rowWindow>;

/** `column` must be folded already. Blanks alone match nothing. */
export const contains = (column: SQLWrapper, typed: string): SQL =>
  typed.trim() ? sql`${column} like ${folded(containing(typed.trim()))}` : sql`false`;

/**
 * As `contains`, with the words in any order. Only the database folds them: JavaScript writes the last letter of a Greek
 * word in capitals another way.
 */
export const containsWords = (column: SQLWrapper, typed: string): SQL => {
  const words = typed.split(/[\s,]+/).filter(Boolean);
  return and(...words.map((word) => contains(column, word))) ?? sql`false`;
};

/** As `contains`, for a column with a `pairsIndex`. */
export function containsShort(column: SQLWrapper, typed: string): SQL {
  const letters = [...foldWords(typed.trim())];
  if (letters.length !== 2) return contains(column, typed);
  const byIndex = contains(doubled(column), letters.map((letter) => letter + letter).join(""));
  // The same condition again, which is much quicker where the planner reads row by row.
  return sql`(strpos(${column}, ${folded(typed.trim())}) > 0 and ${byIndex})`;
}
