import { and, asc, eq, inArray } from "drizzle-orm";
import type { AnyPgColumn, PgTable, PgUpdateSetSource } from "drizzle-orm/pg-core";
import type { Db } from "../core/database";
import { notFound } from "../core/refusal";
import { client, project } from "../tables/clients";
import { accountProject } from "../tables/people";
import type { Caller } from "./caller";

/** What pages send for "all" or "no restriction". */
export const ALL = -1;

/** The client that a body claims: the caller's own, else the refusal of an unknown one. */
export function clientScope(caller: Caller, claimed = ALL): number {
  if (claimed !== ALL && claimed !== caller.clientId) throw notFound();
  return caller.clientId;
}

/** As `clientScope`, but the operator reaches every client. For people, roles and settings only. */
export async function administeredClient(db: Db, caller: Caller, claimed = ALL): Promise<number> {
  if (!caller.isOperator || claimed === ALL) return clientScope(caller, claimed);
  const [found] = await db.select({ id: client.id }).from(client).where(eq(client.id, claimed));
  if (!found) throw notFound();
  return found.id;
}

/** Administrators reach every project of their client, everybody else the own ones. */
function reachable(db: Db, caller: Caller) {
  const own = db
    .select({ id: accountProject.projectId })
    .from(accountProject)
    .where(eq(accountProject.accountId, caller.userId));
  return and(eq(project.clientId, caller.clientId), caller.isAdmin ? undefined : inArray(project.id, own));
}

/** The project that a body claims, else the refusal of an unknown one. `ALL` is the caller's own project. */
export async function projectFor(db: Db, caller: Caller, claimed = ALL) {
  const which =
    claimed === ALL ? eq(project.id, caller.projectId) : and(eq(project.id, claimed), reachable(db, caller));
  const [found] = await db.select().from(project).where(which);
  if (!found) throw notFound();
  return found;
}

/** The project of a body that claims a client too. */
export function claimedProject(db: Db, caller: Caller, body: { clientId?: number; projectId: number }) {
  clientScope(caller, body.clientId);
  return projectFor(db, caller, body.projectId);
}

/** The ids of the projects that the caller reaches. */
export async function projectScope(db: Db, caller: Caller): Promise<number[]> {
  const found = await db
    .select({ id: project.id })
    .from(project)
    .where(reachable(db, caller))
    .orderBy(asc(project.id));
  return found.map(({ id }) => id);
}

export type OwnTable = PgTable & { id: AnyPgColumn; clientId: AnyPgColumn };
/** The id of a row, and the client in which it must be. */
export type Own = { id: number; clientId: number };
export type Values<T extends OwnTable> = Omit<T["$inferInsert"], keyof Own>;
/** Of several tables, what fits one of them. */
export type Changes<T> = T extends OwnTable ? Omit<PgUpdateSetSource<T>, keyof Own> : never;

/** A row of this client. Another client's is refused like one that does not exist. */
export async function ownRow<T extends OwnTable>(
  db: Db,
  table: T,
  id: number,
  clientId: number,
): Promise<T["$inferSelect"]> {
  const [found] = await db
    .select()
    .from(table as PgTable)
    .where(and(eq(table.id, id), eq(table.clientId, clientId)));
  if (!found) throw notFound();
  return found as T["$inferSelect"];
}

/** A row of a client that the caller administers: see `administeredClient`. */
export async function administeredRow<T extends OwnTable>(db: Db, caller: Caller, table: T, id: number) {
  const [found] = await db
    .select()
    .from(table as PgTable)
    .where(eq(table.id, id));
  if (!found) throw notFound();
  await administeredClient(db, caller, found.clientId as number);
  return found as T["$inferSelect"];
}

/** What a body names by this id, in the client that it claims. */
export const claimedOwn = (
  { caller, body }: { caller: Caller; body: { clientId?: number } },
  id: number,
): Own => ({ id, clientId: clientScope(caller, body.clientId) });

/** Changes a row of this client, and refuses any other like `ownRow`. */
export async function changeOwn<T extends OwnTable>(
  db: Db,
  table: T,
  { id, clientId }: Own,
  values: Changes<T>,
): Promise<T["$inferSelect"]> {
  const [changed] = await db
    .update(table as PgTable)
    // The client is among them, since a form may have changed nothing.
    .set({ ...values, clientId })
    .where(and(eq(table.id, id), eq(table.clientId, clientId)))
    .returning();
  if (!changed) throw notFound();
  return changed as T["$inferSelect"];
}

/** A status request carries the flag that the page shows, so a repeated one changes nothing more. */
export async function switchOwn(
  db: Db,
  table: OwnTable & { active: AnyPgColumn },
  own: Own,
  shown: "Y" | "N",
) {
  await changeOwn(db, table, own, { active: shown === "N" });
  return {};
}
