/*
 * Replays two people saving the same record from the same form, and checks what `changesIn` makes
 * of it. A case has three versions: what the form loaded, what a colleague has stored since, and
 * what is sent now. `after` lays the computed changes over the stored version, so a field that the
 * merge leaves out shows the colleague's value. Changes that collide must throw, unless the person
 * chose to overwrite.
 */
import { expect, test } from "vitest";
import { changesIn } from "./merge";

interface Values {
  name?: string | null;
  title?: string;
  weight?: number;
  groupId?: number;
  ticks?: number[];
  steps?: { by: string }[];
}
const steps = (joined: string) => Array.from(joined, (by) => ({ by }));
/** What is stored after both have saved what they loaded as `loaded`. */
const after = (loaded: Values, stored: Values, sent: Values, overwrites = false) => ({
  ...stored,
  ...changesIn<Values>(stored, { sent, loaded, overwrites }),
});

test("a form changes what it has changed, and keeps a colleague's changes of the rest", () => {
  const loaded = { name: "Fire", ticks: [1, 2, 3], steps: steps("ab") };
  const stored = { name: "Flood", ticks: [1, 3, 4], steps: steps("abc") };
  expect(after(loaded, stored, loaded)).toEqual(stored);
  expect(after(loaded, stored, { ...loaded, ticks: [1, 2, 5] })).toEqual({ ...stored, ticks: [1, 4, 5] });
  expect(after({ name: null }, { name: "" }, { name: "Storm" })).toEqual({ name: "Storm" });
  // The person unticks 1 and the colleague has unticked 2, so the merged list would be empty
  // although each of them left one tick. That counts as a conflict.
  expect(() => after({ ticks: [1, 2] }, { ticks: [1] }, { ticks: [2] })).toThrow("in the meantime");
});

// Each letter is one row. In the first case the colleague inserts X at index 1 and the person
// replaces index 2; the insertion shifts the own change by one, which gives aXbY. An undefined
// result means that the changes overlap.
test.each([
  ["abc", "aXbc", "abY", "aXbY"],
  ["abc", "ab", "Xbc", "Xb"],
  ["abc", "bc", "abcX", "bcX"],
  ["ab", "abX", "abY", "abXY"],
  ["ab", "aX", "Yb", "YX"],
  ["ab", "aX", "aX", "aX"],
  ["abc", "aXc", "ac", undefined],
  ["ab", "aX", "aY", undefined],
  ["", "X", "Y", "XY"],
  ["ab", "a", "b", undefined],
])("of the rows %s, a colleague's %s and the own %s become %s", (loaded, stored, sent, both) => {
  const merge = (overwrites?: boolean) =>
    after({ steps: steps(loaded) }, { steps: steps(stored) }, { steps: steps(sent) }, overwrites).steps;
  if (both === undefined) expect(merge).toThrow("in the meantime");
  else expect(merge()).toEqual(steps(both));
  expect(merge(true)).toEqual(steps(both ?? sent));
});

test("whoever changes what a colleague has changed since is told the value, and may replace it", () => {
  const both = [{ name: "Fire" }, { name: "Flood" }, { name: "Storm" }] as const;
  expect(() => after(...both)).toThrow("to “Flood” in");
  expect(after(...both, true)).toEqual({ name: "Storm" });
  // "Yes" replaces all of them, so all are told, unless one is an id that nobody can read.
  const weighed = both.map((values, weight) => ({ ...values, weight })) as [Values, Values, Values];
  expect(() => after(...weighed)).toThrow("to “Flood, 1” in");
  const named = both.map(({ name }) => ({ name, title: name })) as [Values, Values, Values];
  // Both fields hold the same text, and the message names it once.
  expect(() => after(...named)).toThrow("to “Flood” in");
  const dated = ["2027-01-04", "2027-01-05", "2027-01-06"].map((name) => ({ name }));
  expect(() => after(...(dated as [Values, Values, Values]))).toThrow("this in the meantime.");
  expect(() => after({ groupId: 7 }, { groupId: 8 }, { groupId: 9 })).toThrow("in the meantime.");
});
