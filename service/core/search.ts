import { and, or, type SQL, type SQLWrapper, sql } from "drizzle-orm";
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
 * How a word may stand in a name. East Asian names are typed as "山田太郎", and stored as "太郎 山田". Of a longer word there
 * would be so many ways that the database leaves its index.
 */
export function writtenAs(word: string): string[] {
  const signs = [...foldWords(word)];
  if (!/^[\u{3000}-\u{10ffff}]{2,10}$/u.test(signs.join(""))) return [word];
  const parted = signs.slice(1).flatMap((_, i) => {
    const [start, end] = [signs.slice(0, i + 1).join(""), signs.slice(i + 1).join("")];
    return [`${start} ${end}`, `${end} ${start}`];
  });
  return [word, ...parted];
}

/**
 * As `contains`, with the words in any order. Only the database folds them: JavaScript writes the last letter of a Greek
 * word in capitals another way.
 */
export const containsWords = (column: SQLWrapper, typed: string): SQL => {
  const words = typed.split(/[\s,]+/).filter(Boolean);
  const holds = (word: string) => or(...writtenAs(word).map((written) => contains(column, written)));
  return and(...words.map(holds)) ?? sql`false`;
};

/** As `contains`, for a column with a `pairsIndex`. */
export function containsShort(column: SQLWrapper, typed: string): SQL {
  const letters = [...foldWords(typed.trim())];
  if (letters.length !== 2) return contains(column, typed);
  const byIndex = contains(doubled(column), letters.map((letter) => letter + letter).join(""));
  // The same condition again, which is much quicker where the planner reads row by row.
  return sql`(strpos(${column}, ${folded(typed.trim())}) > 0 and ${byIndex})`;
}
