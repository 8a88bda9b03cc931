import { and, asc, eq, inArray } from "drizzle-orm";
import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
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

/** The ids of the projects that a body claims. `ALL` is every one that the caller reaches. */
export async function projectScope(db: Db, caller: Caller, claimed = ALL): Promise<number[]> {
  if (claimed !== ALL) return [(await projectFor(db, caller, claimed)).id];
  const found = await db
    .select({ id: project.id })
    .from(project)
    .where(reachable(db, caller))
    .orderBy(asc(project.id));
  return found.map(({ id }) => id);
}

/** A row of this client. Another client's is refused like one that does not exist. */
export async function ownRow<T extends PgTable & { id: AnyPgColumn; clientId: AnyPgColumn }>(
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
