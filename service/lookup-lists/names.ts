import { typedPlainly } from "../../contract/without-accents";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { oneLine } from "../core/text";
import { english, languages } from "../reference/languages";
import type { LookupKind } from "../tables/lookup-lists";
import { listState, type NewEntry, namesOf } from "./queries";

export const maxEntryNameLength = 500;
export const badName = () => new Refusal(204, `A name needs 1 to ${maxEntryNameLength} characters.`);
export const nameExists = () => new Refusal(297, "This name exists already.");

const key = (name: string) => oneLine(typedPlainly(name)).normalize().toLowerCase();

export const fits = ({ name, labels }: NewEntry) =>
  name !== "" && [name, ...labels.values()].every((text) => text.length <= maxEntryNameLength);

/** The inbox sends these in place of an action's name, for a question to the reporter and for junk. */
const reservedActionNames = ["TeacherRequest", "fwdHeadmaster"].map(key);
export const isReserved = (name: string) => reservedActionNames.includes(key(name));

/** What people see, by language: two entries that look alike in one would share its reports. */
const shownNames = ({ name, labels }: Pick<NewEntry, "name" | "labels">) =>
  languages.map(({ id }) => `${id} ${key(labels.get(id) || labels.get(english) || name)}`);

const labelsOf = (stored: Record<string, string>) =>
  new Map(Object.entries(stored).map(([language, text]) => [Number(language), text]));

/** The names that a list holds, active or not. Call it under `lockLists`. */
export async function takenNames(tx: Db, kind: LookupKind, clientId: number, exceptId?: number) {
  const rows = await namesOf(tx, kind, clientId, exceptId);
  const shown = new Set(rows.flatMap(({ name, labels }) => shownNames({ name, labels: labelsOf(labels) })));
  const baseNames = new Set(rows.map(({ name }) => key(name)));
  /** The inbox finds an action by its base name, which stays with it after a rename: another one gets a number. */
  function freeBaseName(name: string) {
    let free = name;
    for (let n = 2; kind === "action" && baseNames.has(key(free)); n++) free = `${name} (${n})`;
    baseNames.add(key(free));
    return free;
  }
  return {
    /** Takes an entry's names and gives it as it is stored, or nothing where a name is taken that it did not have. */
    claim(entry: NewEntry, before?: Pick<NewEntry, "name" | "labels">): NewEntry | undefined {
      if (kind === "action" && isReserved(entry.name)) return undefined;
      const names = shownNames(entry);
      const own = before ? shownNames(before) : [];
      if (names.some((name) => shown.has(name) && !own.includes(name))) return undefined;
      for (const name of names) shown.add(name);
      return { ...entry, name: before ? entry.name : freeBaseName(entry.name) };
    },
  };
}

/** The names for an import's many batches, read again only after somebody else has changed the list. */
export function cachedNames(kind: LookupKind, clientId: number) {
  let names: Awaited<ReturnType<typeof takenNames>> | undefined;
  let state: string | undefined;
  return {
    async read(tx: Db) {
      if (!names || state !== (await listState(tx, kind, clientId)))
        names = await takenNames(tx, kind, clientId);
      return names;
    },
    /** Call it after the batch's own entries are in. */
    async update(tx: Db) {
      state = await listState(tx, kind, clientId);
    },
  };
}
