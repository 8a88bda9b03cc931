/*
 * Compares the cost of single rules over 100,000 customers with a plain count of the same table.
 * Each set of criteria is turned into a selection once; then counting the people it matches and
 * computing its statistics are timed apart. The count is also shown as a multiple of the plain
 * one.
 */
import { count, eq, sql } from "drizzle-orm";
import type { Db } from "../service/core/database";
import type { Rule } from "../service/rules/conditions";
import { statisticsOf } from "../service/rules/results";
import { selectionOf } from "../service/rules/selection";
import { everybody } from "../service/rules/sources";
import { customer } from "../service/tables/customers";
import { person } from "../service/tables/people";
import type { Criterion } from "../service/tables/rules";
import { addCustomers } from "./customers";
import { openInbox } from "./inbox";
import { median, print } from "./tools";

const row = (fieldId: number, operator: Criterion["operator"], value: string, targetFieldId?: number) =>
  ({ fieldId, operator, value, targetFieldId, connector: "OR" }) as const;
/**
 * Sixteen different words, `x0` to `x15`, sought in the same field, so no two conditions are
 * equal.
 */
const sixteen = (fieldId: number) => Array.from({ length: 16 }, (_, i) => row(fieldId, "contains", `x${i}`));
const rules: Record<string, Criterion[]> = {
  "a number": [row(107, ">", "150")],
  "a text": [row(2, "contains", "delacroix")],
  "a text without a folded copy": [row(6, "=", "oh")],
  "a target": [row(107, "<", "", 401)],
  'sixteen "contains"': sixteen(2),
};

/**
 * Takes a `PromiseLike` because drizzle's queries are thenables that run when awaited. `work` has
 * to build a new one for each of the seven runs.
 */
async function timeOf(work: () => PromiseLike<unknown>) {
  const times: number[] = [];
  for (let i = 0; i < 7; i++) {
    const start = performance.now();
    await work();
    times.push(performance.now() - start);
  }
  return median(times);
}

/**
 * Bills run from 0 to 239 and states are spread in thirds. Postgres arrays start at 1, hence the
 * `+ 1`: without it a remainder of 0 would give null.
 */
async function fillCustomers(db: Db) {
  await addCustomers(db, 100_000);
  await db.execute(sql`update customer set current_bill = person_id % 240`);
  await db.execute(sql`update person set state = (array['OH', 'TX', 'PA'])[id % 3 + 1]`);
  // The updates leave a dead version of each changed row behind. `full` rewrites the tables, so
  // that the counts do not read through these as well.
  await db.execute(sql`vacuum full analyze`);
}

/** One criterion over 100,000 customers should take at most ten times a plain count of them. */
export async function benchRules() {
  const { db, stop } = await openInbox(1);
  await fillCustomers(db);
  const [first] = await db
    .select()
    .from(person)
    .innerJoin(customer, eq(customer.personId, person.id))
    .limit(1);
  const project = { id: Number(first?.person.projectId), timeZone: "UTC" };
  const plain = await timeOf(() => db.$count(customer));
  const rows = [["a plain count", `${plain.toFixed(0)} ms`, "1.0", ""]];
  for (const [name, criteria] of Object.entries(rules)) {
    // Built outside the timed work, so preparing the selection is not part of either figure.
    const selection = await selectionOf(db, project, [
      { name, source: "Customers", target: "Payments", criteria } as Rule,
    ]);
    const counting = await timeOf(() =>
      db.select({ total: count() }).from(everybody).where(selection.condition),
    );
    const describing = await timeOf(() => statisticsOf(db, selection));
    rows.push([
      name,
      `${counting.toFixed(0)} ms`,
      (counting / plain).toFixed(1),
      `${describing.toFixed(0)} ms`,
    ]);
  }
  await stop();
  print("Rules over 100,000 customers", ["", "count", "times", "statistics"], rows);
}
