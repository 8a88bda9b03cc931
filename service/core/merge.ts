import { isDeepStrictEqual } from "node:util";
import { saveConflict } from "../../contract/save-conflict";
import { Refusal } from "./refusal";

/** A record in a form, in the columns of its table. */
export interface Edit<Values> {
  sent: Values;
  /** The same record as the form got it. Without it, all counts as changed. */
  loaded?: Partial<Values>;
  /** The person has been told of a colleague's change and wants the own one. */
  overwrites?: boolean;
  /** Collects what a colleague has changed too, for one question about several records. */
  conflicts?: Conflict[];
}

export type Conflict = [field: string, stored: unknown];

/** An empty text and a missing value are the same to a form. */
const plain = (value: unknown) => JSON.stringify(value === "" || value === undefined ? null : value);
const same = (one: unknown, other: unknown) =>
  isDeepStrictEqual(JSON.parse(plain(one)), JSON.parse(plain(other)));

/** Texts and numbers, but not the ids of other rows, nor days as they are stored. */
const isReadable = ([field, value]: Conflict) =>
  typeof value === "number"
    ? !field.endsWith("Id")
    : typeof value === "string" && value !== "" && !/^\d{4}-\d\d-\d\d/.test(value);

/** With the colleague's values, where a person can read them all. */
export function changedMeanwhile(theirs: Conflict[] = []) {
  // A name is stored for each language.
  const stored = [...new Set(theirs.map(([, value]) => value))].join(", ");
  if (!stored || stored.length > 200 || !theirs.every(isReadable))
    return new Refusal(saveConflict, "A colleague has changed this in the meantime.", {
      messageKey: "save_changedMeanwhile",
    });
  return new Refusal(saveConflict, "A colleague has changed this to “{stored}” in the meantime.", {
    messageKey: "save_changedMeanwhileTo",
    messageValues: { stored },
  });
}

/** The ticks of a list: what the form ticked is added, and what it unticked is taken out. */
function mergedTicks(stored: unknown[], loaded: unknown[], sent: unknown[]) {
  const stays = (entry: unknown) => sent.includes(entry) || !loaded.includes(entry);
  const added = sent.filter((entry) => !loaded.includes(entry) && !stored.includes(entry));
  return [...stored.filter(stays), ...added];
}

/** Where two versions of a list begin to differ, and how many entries differ in each. */
function difference(before: unknown[], after: unknown[]) {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && same(before[start], after[start])) start++;
  let end = 0;
  while (end < shorter - start && same(before.at(-1 - end), after.at(-1 - end))) end++;
  return { start, before: before.length - start - end, after: after.slice(start, after.length - end) };
}

/** The rows of a record, in their order. Two changes fit together where they do not overlap. */
function mergedRows(stored: unknown[], loaded: unknown[], sent: unknown[]) {
  const [theirs, own] = [difference(loaded, stored), difference(loaded, sent)];
  const isBefore = (one: typeof own, other: typeof own) => one.start + one.before <= other.start;
  if (!isBefore(theirs, own) && !isBefore(own, theirs)) return undefined;
  const shift = isBefore(theirs, own) ? theirs.after.length - theirs.before : 0;
  return stored.toSpliced(own.start + shift, own.before, ...own.after);
}

/** The entries of a list with both changes, or nothing where they do not fit together. */
function mergedList(stored: unknown, loaded: unknown, sent: unknown) {
  if (!Array.isArray(stored) || !Array.isArray(loaded) || !Array.isArray(sent)) return undefined;
  const hasRows = [...stored, ...loaded, ...sent].some((entry) => typeof entry === "object");
  const merged = hasRows ? mergedRows(stored, loaded, sent) : mergedTicks(stored, loaded, sent);
  // Each has left some, and none of them would stay: a role without pages, or a category for nobody.
  return merged?.length === 0 && stored.length > 0 && sent.length > 0 ? undefined : merged;
}

/**
 * What a form changes in a stored record: the values that differ from what it has loaded, and of a list only the entries. A
 * colleague may have changed the rest since. Where both have changed the same, the later one is told.
 */
export function changesIn<Values extends object>(
  stored: Partial<Values>,
  { sent, loaded, overwrites, conflicts: ofSeveral }: Edit<Values>,
): Partial<Values> {
  if (!loaded) return sent;
  const changes: Partial<Values> = {};
  const conflicts: Conflict[] = [];
  for (const key of Object.keys(sent) as (keyof Values)[]) {
    if (same(sent[key], loaded[key])) continue;
    const isOwnAlone = same(stored[key], loaded[key]) || same(stored[key], sent[key]);
    const list = isOwnAlone ? undefined : mergedList(stored[key], loaded[key], sent[key]);
    if (!isOwnAlone && !list) conflicts.push([String(key), stored[key]]);
    changes[key] = (list as Values[typeof key]) ?? sent[key];
  }
  if (overwrites || conflicts.length === 0) return changes;
  if (!ofSeveral) throw changedMeanwhile(conflicts);
  ofSeveral.push(...conflicts);
  return changes;
}
