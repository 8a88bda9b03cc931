import { like, type SQL, type SQLWrapper, sql } from "drizzle-orm";
import { containing } from "../core/text";
import { folded } from "../tables/columns";
import { person } from "../tables/people";

const mostRows = 100;

/** Pages ask for the rows from `first` to `last`, counted from 1. */
export function rowWindow(first: number, last: number) {
  const offset = Math.max(first, 1) - 1;
  return { offset, limit: Math.max(0, Math.min(last - offset, mostRows)) };
}
export type RowWindow = ReturnType<typeof rowWindow>;

/** `column` must be folded already. Blanks alone match nothing. */
export const contains = (column: SQLWrapper, typed: string): SQL =>
  typed.trim() ? sql`${column} like ${folded(containing(typed.trim()))}` : sql`false`;

export function hasPhone(typed: string): SQL {
  const digits = typed.replace(/\D/g, "");
  return digits ? like(person.searchPhones, `%${digits}%`) : sql`false`;
}
