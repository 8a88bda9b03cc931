import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { oneLine } from "../core/text";
import { english } from "../reference/languages";
import type { LookupKind } from "../tables/lookup-lists";
import { listState, type NewEntry, namesOf } from "./queries";

export const maxEntryNameLength = 500;
export const badName = () => new Refusal(204, `A name needs 1 to ${maxEntryNameLength} characters.`);
export const nameExists = () => new Refusal(297, "This name exists already.");

const key = (name: string) => oneLine(name).normalize().toLowerCase();

export const fits = ({ name, labels }: NewEntry) =>
  name !== "" && [name, ...labels.values()].every((text) => text.length <= maxEntryNameLength);

/** The inbox sends these in place of an action's name, for a question to the reporter and for junk. */
const reservedActionNames = ["TeacherRequest", "fwdHeadmaster"].map(key);
export const isReserved = (name: string) => reservedActionNames.includes(key(name));

/**
 * The names that a list holds, active or not: the English ones and, for actions, the base names, by which the
 * inbox finds them. Call it under `lockLists`.
 */
export async function takenNames(tx: Db, kind: LookupKind, clientId: number, exceptId?: number) {
  const rows = await namesOf(tx, kind, clientId, exceptId);
  const englishNames = new Set(rows.map(({ name, label }) => key(label || name)));
  const baseNames = new Set([...reservedActionNames, ...rows.map(({ name }) => name)].map(key));
  return {
    /** Takes an entry's names, or gives false where one is taken. */
    claim({ name, labels }: NewEntry): boolean {
      const englishName = key(labels.get(english) || name);
      if (englishNames.has(englishName) || (kind === "action" && baseNames.has(key(name)))) return false;
      englishNames.add(englishName);
      baseNames.add(key(name));
      return true;
    },
  };
}

/** The names for an import's many batches, read again only after somebody else has changed the list. */
export function keptNames(kind: LookupKind, clientId: number) {
  let names: Awaited<ReturnType<typeof takenNames>> | undefined;
  let state: string | undefined;
  return {
    async read(tx: Db) {
      if (!names || state !== (await listState(tx, kind, clientId)))
        names = await takenNames(tx, kind, clientId);
      return names;
    },
    /** Call it after the batch's own entries are in. */
    async keep(tx: Db) {
      state = await listState(tx, kind, clientId);
    },
  };
}
