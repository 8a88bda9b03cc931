import { and, eq, sql } from "drizzle-orm";
import type { PgColumn, PgTable } from "drizzle-orm/pg-core";
import { brokenUniqueConstraint, type Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { entryKey } from "../core/text";
import { english, languages } from "../reference/languages";
import type { LookupKind } from "../tables/lookup-lists";
import { baseNamesOf, type NewEntry, namesLike } from "./queries";

export const maxEntryNameLength = 500;
export const badName = () => new Refusal(204, `A name needs 1 to ${maxEntryNameLength} characters.`);
export const nameExists = ({ onlyInactive = false } = {}) =>
  onlyInactive
    ? new Refusal(400, "An inactive entry has this name. Activate that one, or choose another name.", {
        messageKey: "lookup_inactiveName",
      })
    : new Refusal(297, "This name exists already.");

type NamedTable = PgTable & Record<"clientId" | "name" | "active", PgColumn>;

/** Turns the broken unique index of a client's names into a refusal. */
export async function unlessNameExists(
  write: Promise<unknown>,
  db: Db,
  table: NamedTable,
  { clientId, name }: { clientId: number; name: string },
) {
  try {
    await write;
  } catch (error) {
    if (!brokenUniqueConstraint(error)) throw error;
    const isSame = sql`lower(${table.name}) = lower(${name})`;
    const holder = and(eq(table.clientId, clientId), eq(table.active, false), isSame);
    throw nameExists({ onlyInactive: (await db.$count(table, holder)) > 0 });
  }
}

export const fits = ({ name, labels }: NewEntry) =>
  name !== "" && [name, ...labels.values()].every((text) => text.length <= maxEntryNameLength);

/** The inbox sends these in place of an action's name, for a question to the reporter and for junk. */
const reservedActionNames = ["TeacherRequest", "fwdHeadmaster"].map(entryKey);
export const isReserved = (name: string) => reservedActionNames.includes(entryKey(name));

/** The older inbox pages know two of these actions by such a name, and organisations of earlier versions have all six. */
const codedNames = [
  "closeConversation2",
  "closeConversation3",
  "talkToReporter",
  "investigate",
  "discussTeam",
  "forwardHr",
];

/** The base name as administrators read it. */
export const readableName = ({ name, englishName }: { name: string; englishName: string }) =>
  codedNames.includes(name) ? englishName : name;

/** What people see, by language: two entries that look alike in one would share its reports. */
const shownNames = ({ name, labels }: Pick<NewEntry, "name" | "labels">) =>
  languages.map(({ id }) => `${id} ${entryKey(labels.get(id) || labels.get(english) || name)}`);

const labelsOf = (stored: Record<string, string>) =>
  new Map(Object.entries(stored).map(([language, text]) => [Number(language), text]));

type Named = Pick<NewEntry, "name" | "labels">;

/** The names of these entries that the list holds already, active or not. Call it under `lockLists`. */
export async function takenNames(
  tx: Db,
  kind: LookupKind,
  clientId: number,
  entries: Named[],
  exceptId?: number,
) {
  const texts = entries.flatMap(({ name, labels }) => [name, ...labels.values()]);
  const rows = await namesLike(tx, kind, { id: exceptId ?? 0, clientId }, texts);
  const shown = new Set(rows.flatMap(({ name, labels }) => shownNames({ name, labels: labelsOf(labels) })));
  const baseNames = new Set(kind === "action" ? (await baseNamesOf(tx, kind, clientId)).map(entryKey) : []);
  /** The inbox finds an action by its base name, which stays with it after a rename: another one gets a number. */
  function freeBaseName(name: string) {
    let free = name;
    for (let n = 2; kind === "action" && baseNames.has(entryKey(free)); n++) free = `${name} (${n})`;
    baseNames.add(entryKey(free));
    return free;
  }
  return {
    onlyInactive: rows.length > 0 && !rows.some(({ active }) => active),
    /** Takes an entry's names and gives it as it is stored, or nothing where a name is taken that it did not have. */
    claim(entry: NewEntry, before?: Named): NewEntry | undefined {
      if (kind === "action" && isReserved(entry.name)) return undefined;
      const names = shownNames(entry);
      const own = before ? shownNames(before) : [];
      if (names.some((name) => shown.has(name) && !own.includes(name))) return undefined;
      for (const name of names) shown.add(name);
      return { ...entry, name: before ? entry.name : freeBaseName(entry.name) };
    },
  };
}
