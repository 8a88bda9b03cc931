import type { Db } from "../core/database";
import { notFound, Refusal } from "../core/refusal";
import { decodedText, oneLine } from "../core/text";
import { english, languages } from "../reference/languages";
import { assertSamePerson } from "../requests/caller";
import type { Call } from "../requests/endpoints";
import { changeOwn, claimedOwn, clientScope, ownRow, projectFor } from "../requests/scope";
import type { LookupKind } from "../tables/lookup-lists";
import { badName, fits, nameExists, takenNames } from "./names";
import * as queries from "./queries";
import { setUserTypes, userTypes } from "./user-types";

interface Claims {
  userId: number;
  projectId: number;
  clientId: number;
}

/** Checks the ids that a body claims, and gives the client. */
export async function claimedClient({ db, caller, body }: Call<Claims>) {
  const clientId = clientScope(caller, body.clientId);
  await projectFor(db, caller, body.projectId);
  assertSamePerson(caller, body.userId);
  return clientId;
}

/** A "|" or "~" may stand inside a text: an entry ends only where the two ids of the next one follow. */
function parseLabels(clientLabel: string) {
  return (clientLabel ? clientLabel.split(/\|(?=\d+~\d+~)/) : []).map((entry) => {
    const [, labelId, languageId, text = ""] = /^(\d+)~(\d+)~(.*)$/s.exec(entry) ?? [];
    if (!languages.some(({ id }) => id === Number(languageId)))
      throw new Refusal(204, "The labels could not be read.");
    return { labelId: Number(labelId), languageId: Number(languageId), text: oneLine(decodedText(text)) };
  });
}

export async function parseUserTypes(db: Db, gradeIds: string): Promise<number[]> {
  const known = (await userTypes(db)).map(({ id }) => id);
  const chosen = [...new Set(gradeIds.split(",").map(Number))];
  if (!chosen.every((id) => known.includes(id))) throw new Refusal(204, "Please select user Type.");
  return chosen;
}

interface Sent extends Pick<queries.NewEntry, "columns" | "userTypeIds"> {
  /** 0 for a new entry. */
  id: number;
  text: string;
}

/** Adds an entry, or changes its labels and own columns. The base name never changes. */
export async function saveEntry(call: Call<Claims & { clientLabel: string }>, kind: LookupKind, sent: Sent) {
  const { id, columns, userTypeIds } = sent;
  const clientId = await claimedClient(call);
  const sentLabels = parseLabels(call.body.clientLabel);
  await call.db.transaction(async (tx) => {
    await queries.lockLists(tx, clientId);
    const name = id
      ? (await ownRow(tx, queries.tables[kind], id, clientId)).name
      : oneLine(decodedText(sent.text));
    const stored = id ? await queries.labelsOf(tx, kind, id) : [];
    const labels: queries.Labels = new Map(
      id ? stored.map((row) => [row.languageId, row.name]) : [[english, name]],
    );
    for (const { labelId, languageId, text } of sentLabels) {
      if (labelId && !stored.some((row) => row.id === labelId && row.languageId === languageId))
        throw notFound();
      labels.set(languageId, text);
    }
    const entry = { name, labels, columns, userTypeIds };
    const isEmptied = id && sentLabels.length > 0 && !sentLabels.some(({ text }) => text);
    if (!fits(entry) || isEmptied) throw badName();
    const before = id
      ? { name, labels: new Map(stored.map((row) => [row.languageId, row.name])) }
      : undefined;
    const claimed = (await takenNames(tx, kind, clientId, id)).claim(entry, before);
    if (!claimed) throw nameExists();
    if (!id) return queries.insertEntries(tx, kind, clientId, [claimed]);
    await changeOwn(tx, queries.tables[kind], { id, clientId }, { ...columns });
    await queries.writeLabels(tx, kind, [{ id, labels }]);
    if (userTypeIds) await setUserTypes(tx, id, userTypeIds);
  });
  return {};
}

export async function switchEntry(
  call: Call<{ active: "Y" | "N"; clientId?: number }>,
  kind: LookupKind,
  id: number,
) {
  const active = call.body.active === "Y";
  await changeOwn(call.db, queries.tables[kind], claimedOwn(call, id), { active });
  return {};
}

export async function saveSequence({ db, caller, body }: Call<{ clientLabel: string; clientId?: number }>) {
  const clientId = clientScope(caller, body.clientId);
  const refused = (reason: string) => new Refusal(204, reason);
  const order = (body.clientLabel ? body.clientLabel.split("|") : []).map((entry) => {
    const [, id, sequence] = /^(\d{1,9})~(\d{1,9})~\d+$/.exec(entry) ?? [];
    if (!sequence) throw refused("A sequence number has up to nine digits.");
    return { id: Number(id), sequence: Number(sequence) };
  });
  await db.transaction(async (tx) => {
    await queries.lockLists(tx, clientId);
    const numbers = new Map(
      (await queries.actions(tx, clientId, english)).map((row) => [row.id, row.sequence]),
    );
    for (const { id, sequence } of order) {
      if (!numbers.has(id)) throw notFound();
      numbers.set(id, sequence);
    }
    const used = [...numbers.values()].filter(Boolean);
    if (new Set(used).size < used.length) throw refused("Two actions have the same sequence number.");
    await queries.setSequence(tx, order);
  });
  return {};
}
