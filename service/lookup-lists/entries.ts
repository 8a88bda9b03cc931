/*
 * Adds, edits and switches the entries of a client's lookup lists, and renumbers its actions. The
 * three handlers that write settle first which client the caller may act for, then open a
 * transaction and take `lockLists` before reading what they compare with, so that checks on names,
 * room and remaining choices still hold at the write. Edits pass stored values and body through
 * `changedBy` and write just the fields it returns. A refusal thrown inside the transaction undoes
 * what was already written.
 */
import type { Db } from "../core/database";
import { assertRoom } from "../core/list-limit";
import { notFound, Refusal } from "../core/refusal";
import { decodedText, oneLine } from "../core/text";
import { english, languages } from "../reference/languages";
import { assertSamePerson } from "../requests/caller";
import type { Call } from "../requests/endpoints";
import { changedBy, type SentForm } from "../requests/forms";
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
  // `12~1~A|B|13~2~C` gives `12~1~A|B` and `13~2~C`, since no pair of ids follows the bar before
  // B. An empty string is caught first, as splitting it would give one empty entry, which would
  // then be refused.
  return (clientLabel ? clientLabel.split(/\|(?=\d+~\d+~)/) : []).map((entry) => {
    const [, labelId, languageId, text = ""] = /^(\d+)~(\d+)~(.*)$/s.exec(entry) ?? [];
    // An entry that does not match the pattern leaves `languageId` undefined, which becomes NaN
    // and equals no language, so this one test refuses malformed entries and unknown languages
    // alike.
    if (!languages.some(({ id }) => id === Number(languageId)))
      throw new Refusal(204, "The labels could not be read.");
    return { labelId: Number(labelId), languageId: Number(languageId), text: oneLine(decodedText(text)) };
  });
}

export async function assertUserTypes(db: Db, gradeIds: string) {
  const known = (await userTypes(db)).map(({ id }) => id);
  const chosen = idsIn(gradeIds);
  // `every` is true for an empty list, hence the test of its length.
  if (chosen.length === 0 || !chosen.every((id) => known.includes(id)))
    throw new Refusal(204, "Please select user Type.");
}

/** As typed: the service checks them before it stores them. */
export const idsIn = (joined = "") => [...new Set(joined.split(",").filter(Boolean).map(Number))];

type Own = Pick<queries.NewEntry, "userTypeIds"> & Omit<NonNullable<queries.NewEntry["columns"]>, "sequence">;

interface Sent<Body> {
  /** 0 for a new entry. */
  id: number;
  text: string;
  /** What this list has besides names. */
  own?(body: Omit<Body, keyof SentForm>): Own;
}

/**
 * Language 7 has the field `label7`. No own column may begin with this prefix: `labelsIn` would
 * take it for a text, and `columnsOf` would drop it.
 */
const labelPrefix = "label";
/** Each language's text is a field of its own, which a colleague may have changed alone. */
const labelFields = (labels: Iterable<[number, string]>): Record<string, string> =>
  Object.fromEntries([...labels].map(([languageId, text]) => [labelPrefix + languageId, text]));
const labelsIn = (fields: object) =>
  Object.entries(fields).flatMap(([field, text]): [number, string][] =>
    field.startsWith(labelPrefix) ? [[Number(field.slice(labelPrefix.length)), text]] : [],
  );

/** Adds an entry, or changes its labels and own columns. The base name never changes. */
export async function saveEntry<Body extends Claims & SentForm & { clientLabel: string }>(
  call: Call<Body>,
  kind: LookupKind,
  { id, text, own }: Sent<Body>,
) {
  const clientId = await claimedClient(call);
  const sentLabels = parseLabels(call.body.clientLabel);
  const form = {
    valuesOf: (body: Omit<Body, keyof SentForm>): Own & Record<string, unknown> => ({
      ...labelFields(parseLabels(body.clientLabel).map(({ languageId, text }) => [languageId, text])),
      ...own?.(body),
    }),
  };
  await call.db.transaction(async (tx) => {
    await queries.lockLists(tx, clientId);
    if (!id) return addEntry(tx, kind, clientId, oneLine(decodedText(text)), form.valuesOf(call.body));
    const { name, ...columns } = await ownRow(tx, queries.tables[kind], id, clientId);
    const rows = await queries.labelsOf(tx, kind, id);
    // A label id of 0 is not looked up. Any other must be a row of this very entry in the same
    // language. The ids serve this check alone: `writeLabels` gets the entry's id and the
    // languages.
    if (sentLabels.some((sent) => sent.labelId && !rows.some((row) => isLabel(row, sent)))) throw notFound();
    const before = { name, labels: new Map(rows.map((row) => [row.languageId, row.name])) };
    const userTypeIds = kind === "category" ? await queries.userTypesOf(tx, id) : undefined;
    const stored = { ...labelFields(before.labels), ...columns, userTypeIds };
    const { userTypeIds: meant, ...changed } = changedBy(stored, call.body, form);
    const changedLabels = labelsIn(changed);
    // A save that touches no label, say of the user types alone, must pass, and `some` is false
    // for an empty list, hence the test of the length.
    if (changedLabels.length > 0 && !changedLabels.some(([, text]) => text)) throw badName();
    // Changed texts override stored ones: `{1: Noise, 7: Lärm}` with Krach sent for 7 is checked
    // as `{1: Noise, 7: Krach}`, so length and clashes are judged on the entry as it will stand.
    const entry = { name, labels: new Map([...before.labels, ...changedLabels]) };
    if (!fits(entry)) throw badName();
    const names = await takenNames(tx, kind, clientId, [entry], id);
    // With `before`, names that the entry showed already pass even if another entry shows them
    // too; only newly taken ones can clash.
    if (!names.claim(entry, before)) throw nameExists(names);
    await queries.writeLabels(tx, kind, [{ id, labels: new Map(changedLabels) }]);
    await keepChoices(tx, kind, clientId, async () => {
      await changeOwn(tx, queries.tables[kind], { id, clientId }, columnsOf(changed));
      if (meant) await setUserTypes(tx, id, meant);
    });
  });
  return {};
}

const isLabel = (row: { id: number; languageId: number }, sent: { labelId: number; languageId: number }) =>
  row.id === sent.labelId && row.languageId === sent.languageId;

const columnsOf = (fields: Omit<Own, "userTypeIds">): queries.OwnColumns =>
  Object.fromEntries(Object.entries(fields).filter(([field]) => !field.startsWith(labelPrefix)));

async function addEntry(
  tx: Db,
  kind: LookupKind,
  clientId: number,
  name: string,
  { userTypeIds, ...fields }: Own,
) {
  // A sent English text replaces the name as the English label, because the later pair wins in a
  // Map; the base name is untouched.
  const labels: queries.Labels = new Map([[english, name], ...labelsIn(fields)]);
  const entry = { name, labels, columns: columnsOf(fields), userTypeIds };
  if (!fits(entry)) throw badName();
  const names = await takenNames(tx, kind, clientId, [entry]);
  // Store `claimed` and not `entry`: for an action the base name may have got a number, such as
  // `Phoned (2)`.
  const claimed = names.claim(entry);
  if (!claimed) throw nameExists(names);
  await assertRoom(tx, queries.tables[kind].clientId, clientId);
  await queries.insertEntries(tx, kind, clientId, [claimed]);
}

const lastChoice = (kind: LookupKind) =>
  kind === "category"
    ? new Refusal(
        400,
        "Without this category, people could no longer report anything of its type. Please first add or activate another one for the same user types.",
        { messageKey: "lookup_lastCategory" },
      )
    : new Refusal(
        400,
        "This is the last active entry, and people have to choose one. Please first add or activate another one.",
        { messageKey: "lookup_lastEntry" },
      );

/** Refuses a change after which a form has nothing left to choose from. Call it under `lockLists`. */
async function keepChoices(tx: Db, kind: LookupKind, clientId: number, change: () => Promise<unknown>) {
  const before = await queries.choices(tx, kind, clientId);
  // The change is written before it is judged, so the caller's transaction must roll back on the
  // refusal. Choices A and B before and only B after are refused; a choice that was missing
  // already does not count.
  await change();
  const after = await queries.choices(tx, kind, clientId);
  if (before.some((choice) => !after.includes(choice))) throw lastChoice(kind);
}

export async function switchEntry(
  call: Call<{ active: "Y" | "N"; clientId?: number }>,
  kind: LookupKind,
  id: number,
) {
  const active = call.body.active === "Y";
  const own = claimedOwn(call, id);
  await call.db.transaction(async (tx) => {
    await queries.lockLists(tx, own.clientId);
    await keepChoices(tx, kind, own.clientId, () => changeOwn(tx, queries.tables[kind], own, { active }));
  });
  return {};
}

const refusedSequence = (reason: string) => new Refusal(204, reason);

const numberTaken = () =>
  new Refusal(204, "Sequence number is already exist for other action. Please enter other sequence number.", {
    messageKey: "sequenceNumberExist",
  });

/** The number of each action, by its id. */
const sequenceForm = {
  valuesOf: ({ clientLabel }: { clientLabel: string }): Record<string, number> =>
    Object.fromEntries(
      (clientLabel ? clientLabel.split("|") : []).map((entry) => {
        // `5~20~1|6~30~1` gives `{5: 20, 6: 30}`; the third number has to be there but is not
        // read. Nine digits keep a value below 2,147,483,647, the top of a 32-bit integer.
        const [, id, sequence] = /^(\d{1,9})~(\d{1,9})~\d+$/.exec(entry) ?? [];
        if (!sequence) throw refusedSequence("A sequence number has up to nine digits.");
        return [Number(id), Number(sequence)];
      }),
    ),
};

export async function saveSequence({
  db,
  caller,
  body,
}: Call<SentForm & { clientLabel: string; clientId?: number }>) {
  const clientId = clientScope(caller, body.clientId);
  await db.transaction(async (tx) => {
    await queries.lockLists(tx, clientId);
    const rows = await queries.actions(tx, clientId, english);
    const numbers = Object.fromEntries(rows.map((row) => [row.id, row.sequence ?? undefined]));
    const changed = changedBy(numbers, body, sequenceForm);
    if (Object.keys(changed).some((id) => !(id in numbers))) throw notFound();
    // Stored and new numbers are judged together, so two actions may swap theirs in one save. With
    // action 5 at 10 and 6 at 20, sending 20 for 5 alone gives two 20s and is refused. Zeros and
    // unset numbers are left out, so several actions may go without one.
    const used = Object.values({ ...numbers, ...changed }).filter(Boolean);
    if (new Set(used).size < used.length) throw numberTaken();
    const order = Object.entries(changed).map(([id, sequence = 0]) => ({ id: Number(id), sequence }));
    await queries.setSequence(tx, order);
  });
  return {};
}
