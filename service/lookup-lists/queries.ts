/*
 * Reads and writes the four lookup lists and the label rows that give their entries a name in each
 * language. A kind picks both the entry table and its share of the label table, so most functions
 * here serve several lists with the same code. List queries filter by client and let the database
 * choose the displayed name, while lookups by entry id, such as the labels or user types of one
 * entry, do not look at the client. Writers send whole batches as one JSON parameter that the
 * database unpacks into rows. None of them opens a transaction: the caller passes one, and takes
 * the client's lock in it before it compares names and writes.
 */
import { and, asc, countDistinct, eq, getTableColumns, isNull, ne, sql } from "drizzle-orm";
import { foldWords } from "../../contract/fold-words";
import type { Db } from "../core/database";
import { english } from "../reference/languages";
import type { Own } from "../requests/scope";
import { categoryUserType } from "../tables/category-user-types";
import { concern, concernResponse } from "../tables/concerns";
import { language } from "../tables/languages";
import {
  category,
  department,
  incidentLocation,
  type LookupKind,
  lookupLabel,
  reportAction,
} from "../tables/lookup-lists";
import { shownLabel } from "./shown-label";
import { gradeIds, isMeantFor } from "./user-types";

/**
 * The keys are the same words that label rows store as their kind. An entry id alone does not
 * identify a label, because a location and an action can both have id 5.
 */
export const tables = { category, location: incidentLocation, action: reportAction, department };

/** An entry's texts by language id. */
export type Labels = Map<number, string>;

/** What one list alone has. */
export type OwnColumns = Partial<
  Omit<
    typeof category.$inferInsert & typeof reportAction.$inferInsert,
    keyof typeof incidentLocation.$inferInsert
  >
>;

/**
 * The base name goes into the entry's own row and the labels into the label table. User types are
 * for categories alone, as their rows refer to a category id.
 */
export interface NewEntry {
  name: string;
  labels: Labels;
  columns?: OwnColumns;
  userTypeIds?: number[];
}

/**
 * Without an id the second condition is undefined, which "and" leaves out, so the client's whole
 * list comes back. The test is for undefined and not for a falsy value, so an id of 0 still
 * narrows the query.
 */
export const categories = (db: Db, clientId: number, languageId: number, id?: number) =>
  db
    .select({
      ...getTableColumns(category),
      aliasName: shownLabel("category", category, languageId),
      gradeIds,
    })
    .from(category)
    .where(and(eq(category.clientId, clientId), id === undefined ? undefined : eq(category.id, id)))
    .orderBy(asc(category.id));

/**
 * Actions without a sequence come after the numbered ones, and equal sequences fall back to the
 * id, so the order is stable between calls.
 */
export const actions = (db: Db, clientId: number, languageId: number) =>
  db
    .select({
      ...getTableColumns(reportAction),
      aliaseName: shownLabel("action", reportAction, languageId),
      englishName: shownLabel("action", reportAction, english),
    })
    .from(reportAction)
    .where(eq(reportAction.clientId, clientId))
    .orderBy(sql`${reportAction.sequence} asc nulls last`, asc(reportAction.id));

/**
 * The two kinds share one query because it names just the columns that both tables have.
 */
export function plainEntries(db: Db, kind: "location" | "department", clientId: number, languageId: number) {
  const table = tables[kind];
  return db
    .select({
      id: table.id,
      name: table.name,
      aliasName: shownLabel(kind, table, languageId),
      active: table.active,
    })
    .from(table)
    .where(eq(table.clientId, clientId))
    .orderBy(asc(table.id));
}

/**
 * Gives only the languages that have a label row, in the order of the languages' positions. The
 * kind has to be in the condition along with the entry id.
 */
export const labelsOf = (db: Db, kind: LookupKind, entryId: number) =>
  db
    .select({
      id: lookupLabel.id,
      languageId: language.id,
      languageName: language.name,
      name: lookupLabel.text,
    })
    .from(lookupLabel)
    .innerJoin(language, eq(language.id, lookupLabel.languageId))
    .where(and(eq(lookupLabel.kind, kind), eq(lookupLabel.entryId, entryId)))
    .orderBy(asc(language.position));

export async function userTypesOf(db: Db, categoryId: number) {
  const rows = await db.select().from(categoryUserType).where(eq(categoryUserType.categoryId, categoryId));
  return rows.map(({ userTypeId }) => userTypeId);
}

/** The number of concerns that show an entry's name. */
export async function pastReports(db: Db, kind: "category" | "location" | "action", id: number) {
  // A concern holds its category and its location itself, so its rows can be counted directly.
  // Actions hang on the responses to a concern.
  if (kind !== "action")
    return db.$count(concern, eq(kind === "category" ? concern.categoryId : concern.locationId, id));
  // Distinct concerns are counted, not responses: a concern with three responses that use this
  // action counts once, and one whose only such response is deleted does not count.
  const isRecorded = and(eq(concernResponse.actionId, id), isNull(concernResponse.deletedAt));
  const [found] = await db
    .select({ count: countDistinct(concernResponse.concernId) })
    .from(concernResponse)
    .where(isRecorded);
  return found?.count ?? 0;
}

/** Names are compared across two tables, which no index can keep unique: a client's writers take turns instead. */
export const lockLists = (tx: Db, clientId: number) =>
  tx.execute(sql`select pg_advisory_xact_lock(7150, ${clientId})`);

/** The other entries that have one of these texts as a name, in any language and whatever its case and accents. */
export function namesLike(db: Db, kind: LookupKind, { id, clientId }: Own, texts: string[]) {
  const table = tables[kind];
  // The texts are folded the same way as the stored search columns they are compared with, and
  // duplicates are dropped. They travel as one JSON parameter, and an empty list gives an empty
  // array, which matches nothing.
  const wanted = sql`any(array(select jsonb_array_elements_text(${JSON.stringify([...new Set(texts.map(foldWords))])}::text::jsonb)))`;
  // The bare column names belong to the label table of the subquery, while the qualified id
  // reaches out to the entry of the outer query.
  const ofEntry = sql`kind = ${kind} and entry_id = ${table}.id`;
  // Aggregating no rows gives null, so an entry without labels gets an empty object instead. The
  // keys are language ids as strings.
  const labels = sql<Record<string, string>>`(select coalesce(jsonb_object_agg(language_id, text), '{}')
    from ${lookupLabel} where ${ofEntry})`;
  const isLike = sql`(${table.searchName} = ${wanted}
    or ${table}.id in (select entry_id from ${lookupLabel} where kind = ${kind} and search_text = ${wanted}))`;
  // Inactive entries are found too, and come with their state so that the caller can tell the two
  // cases apart.
  return db
    .select({ name: table.name, active: table.active, labels })
    .from(table)
    .where(and(eq(table.clientId, clientId), ne(table.id, id), isLike));
}

/** What people can choose from, and of categories also what employees can: a form that finds nothing cannot be sent. */
export async function choices(db: Db, kind: LookupKind, clientId: number): Promise<string[]> {
  const table = tables[kind];
  const isOffered = and(eq(table.clientId, clientId), eq(table.active, true));
  // Three kinds answer with their own name or with nothing, such as ["location"] or [].
  if (kind !== "category") return (await db.$count(table, isOffered)) > 0 ? [kind] : [];
  const found = await db
    .selectDistinct({ type: category.type, isForEmployees: isMeantFor("ST").mapWith(Boolean) })
    .from(category)
    .where(isOffered);
  // A type offered to employees adds a second word, as in "Negative" and "Negative ST". If other
  // categories of that type are not for employees, "Negative" comes twice, so read the result as a
  // set.
  return found.flatMap(({ type, isForEmployees }) => (isForEmployees ? [type, `${type} ST`] : [type]));
}

export async function baseNamesOf(db: Db, kind: LookupKind, clientId: number) {
  const table = tables[kind];
  const rows = await db.select({ name: table.name }).from(table).where(eq(table.clientId, clientId));
  return rows.map(({ name }) => name);
}

export async function writeLabels(tx: Db, kind: LookupKind, entries: { id: number; labels: Labels }[]) {
  // One row for each entry and language. A Map cannot repeat a language, but the same entry must
  // not be passed twice: the upsert fails when one statement touches a row a second time.
  const rows = entries.flatMap(({ id, labels }) =>
    [...labels].map(([language, text]) => ({ id, language, text })),
  );
  // Existing labels are overwritten, and languages missing from the map keep the text they have.
  await tx.execute(sql`
    insert into ${lookupLabel} (kind, entry_id, language_id, text)
    select ${kind}, id, language, text
    from jsonb_to_recordset(${JSON.stringify(rows)}::text::jsonb) as sent(id integer, language integer, text text)
    on conflict (kind, entry_id, language_id) do update set text = excluded.text`);
}

/** Adds entries with their labels and user types, in three statements at most. */
export async function insertEntries(tx: Db, kind: LookupKind, clientId: number, entries: NewEntry[]) {
  // Drizzle throws when it is asked to insert an empty list of values.
  if (entries.length === 0) return;
  const rows = await tx
    .insert(tables[kind] as typeof category)
    .values(
      entries.map(({ name, columns }) => ({ clientId, name, ...columns }) as typeof category.$inferInsert),
    )
    .returning({ id: tables[kind].id });
  // New ids are matched to entries by position, so the insert must return its rows in the order of
  // the values.
  const added = rows.map(({ id }, i) => ({ id, ...(entries[i] as NewEntry) }));
  await writeLabels(tx, kind, added);
  // Entries without user types add nothing here, and the third statement is skipped if none has
  // any.
  const meant = added.flatMap(({ id, userTypeIds = [] }) => userTypeIds.map((type) => ({ id, type })));
  if (meant.length > 0)
    await tx.execute(sql`
      insert into ${categoryUserType} (category_id, user_type_id)
      select id, type from jsonb_to_recordset(${JSON.stringify(meant)}::text::jsonb) as sent(id integer, type integer)`);
}

/**
 * Rows are matched by id alone, so the ids must be known to be the client's before this is called.
 * Actions that are not in the list keep their sequence.
 */
export const setSequence = (tx: Db, order: { id: number; sequence: number }[]) =>
  tx.execute(sql`
    update ${reportAction} set sequence = sent.sequence, updated_at = now()
    from jsonb_to_recordset(${JSON.stringify(order)}::text::jsonb) as sent(id integer, sequence integer)
    where report_action.id = sent.id`);
