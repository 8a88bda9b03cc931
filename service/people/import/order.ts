/*
 * Orders planned rows so that superiors are stored before those who report to them. A depth-first
 * walk over addresses sets each valid row's level, and the storing code works through the levels
 * in turn.
 */
import type { PlannedRow } from "./plan";

export const superiorHeading = "Report to emailId";

/** Puts superiors before their people, by a search in depth. Where one leads back to itself, that step is left out. */
export function superiorsFirst(rows: PlannedRow[]): PlannedRow[] {
  const valid = rows.flatMap((row) => (Array.isArray(row.wanted) ? [] : { row, ...row.wanted }));
  const byAddress = new Map(valid.map((entry) => [entry.address, entry]));
  const [placed, open] = [new Set<string>(), new Set<string>()];
  for (const start of valid) {
    const path = placed.has(start.address) ? [] : [start];
    for (let entry = path.at(-1); entry; entry = path.at(-1)) {
      const { address, row, superiors, leftOut } = entry;
      open.add(address);
      const above = superiors.flatMap((name) => byAddress.get(name) ?? []);
      const next = above.find((superior) => !placed.has(superior.address) && !open.has(superior.address));
      if (next) {
        path.push(next);
        continue;
      }
      // If A and B name each other, the walk from A reaches B while A is open: B loses A and gets
      // level 0, then A gets level 1.
      const isCircular = (name: string) => open.has(name);
      if (superiors.some(isCircular)) leftOut.push(superiorHeading);
      // Changed in place, because the entry is a copy that shares this array with the row's own
      // data.
      superiors.splice(0, superiors.length, ...superiors.filter((name) => !isCircular(name)));
      row.level = Math.max(
        0,
        ...above.filter((superior) => placed.has(superior.address)).map((superior) => superior.row.level + 1),
      );
      open.delete(address);
      placed.add(address);
      path.pop();
    }
  }
  return rows.toSorted((a, b) => a.level - b.level);
}
