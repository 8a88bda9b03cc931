import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
import { type Db, single } from "../core/database";
import { assertRoom } from "../core/list-limit";
import { type Conflict, changesIn } from "../core/merge";
import { lockRow } from "../core/records";
import { type Changes, changeOwn, type Own, type OwnTable, ownRow, type Values } from "./scope";

/** What a `formEndpoint` adds to its request. */
export interface SentForm {
  loaded?: object;
  overwrites?: boolean;
  attempt?: number;
}

/** How the body of a `formEndpoint` fills the columns of a row. */
export interface FormOf<Body, Columns> {
  /** Also reads what the form has loaded: it converts, and refuses nothing that may be stored. */
  valuesOf(record: Omit<Body, keyof SentForm>): Columns;
  /** Refuses what cannot be stored. Of a stored row it gets the changed values alone: the others may be older than a limit. */
  check?(changed: Partial<Columns>): void;
}

/** A page that was opened before an upgrade may send it in another shape. */
function holdsRecord({ loaded = {}, ...body }: SentForm) {
  const records = Object.entries(body).filter(([, value]) => value && typeof value === "object");
  if (records.length > 0) return records.every(([field]) => field in loaded);
  return Object.keys(body).some((field) => field in loaded);
}

/** What a form changes in a stored row, of which a colleague may have changed the rest since. */
export function changedBy<Body extends SentForm, Columns extends object>(
  stored: Partial<Columns>,
  body: Body,
  { valuesOf, check }: FormOf<Body, Columns>,
  conflicts?: Conflict[],
): Partial<Columns> {
  const { loaded, overwrites } = body;
  const before = holdsRecord(body) ? valuesOf({ ...body, ...loaded }) : undefined;
  const changed = changesIn<Columns>(stored, { sent: valuesOf(body), loaded: before, overwrites, conflicts });
  check?.(changed);
  return changed;
}

/** All that a form enters in a new record. */
export function enteredBy<Body, Columns>(body: Body, { valuesOf, check }: FormOf<Body, Columns>): Columns {
  const values = valuesOf(body);
  check?.(values);
  return values;
}

/** Changes a row of this client by what is stored now: nobody else changes it meanwhile. */
export const changeStored = <T extends OwnTable>(
  db: Db,
  table: T,
  own: Own,
  changes: (stored: T["$inferSelect"]) => Changes<T>,
) =>
  db.transaction(async (tx) => {
    await lockRow(tx, table, own.id);
    return changeOwn(tx, table, own, changes(await ownRow(tx, table, own.id, own.clientId)));
  });

/** Adds a row for the id 0. Of any other it changes what the form has changed, and nothing else. */
export async function saveForm<T extends OwnTable, Body extends SentForm, Columns extends Partial<Values<T>>>(
  db: Db,
  table: T,
  own: Own,
  body: Body,
  form: FormOf<Body, Columns>,
  /** What no form shows, for a new row. */
  hidden?: Omit<Values<T>, keyof Columns>,
): Promise<T["$inferSelect"]> {
  if (own.id !== 0)
    return changeStored(
      db,
      table,
      own,
      (stored) => changedBy(stored as Partial<Columns>, body, form) as Changes<T>,
    );
  await assertRoom(db, table.clientId, own.clientId);
  const added = await db
    .insert(table as PgTable & { id: AnyPgColumn })
    .values({ ...hidden, ...enteredBy(body, form), clientId: own.clientId })
    .returning();
  return single(added) as T["$inferSelect"];
}
