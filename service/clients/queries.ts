/*
 * Holds the reads and writes on clients, projects and project groups that the handlers and saving
 * functions share. Apart from clientsOf, which narrows its rows by the caller, the queries trust
 * the ids they are given, so rights must be settled before the call. Several functions return the
 * drizzle query itself: it runs when awaited, inside a transaction if db is one, and can also be
 * embedded in another query.
 */
import { and, asc, desc, eq, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import type { Caller } from "../requests/caller";
import { client, project, projectGroup } from "../tables/clients";
import { folded } from "../tables/columns";
import { account, accountProject } from "../tables/people";

/** The own client first; the operator gets all others after it. */
export const clientsOf = (db: Db, caller: Caller, registerType?: "SFTP" | "INV") =>
  db
    .select()
    .from(client)
    .where(
      and(
        caller.isOperator ? undefined : eq(client.id, caller.clientId),
        registerType && eq(client.registerType, registerType),
      ),
    )
    .orderBy(desc(eq(client.id, caller.clientId)), asc(sql`lower(${client.name})`));

/**
 * Case does not matter, so "acme" finds "ACME". The result is undefined when no client has the
 * code, which saveClientProject takes as the sign to found one.
 */
export async function clientByCode(db: Db, code: string) {
  const [found] = await db.select().from(client).where(sql`lower(${client.code}) = lower(${code})`);
  return found;
}

/**
 * The keys are the field names of the request, so a handler can use one name for the sent value
 * and for the column.
 */
const uniqueColumns = {
  clientcode: client.code,
  clientname: client.name,
  projectcode: project.code,
  projectname: project.name,
};

/** The codes and names of projects are unique within their client, which may be still to be founded. */
export async function isTaken(db: Db, field: keyof typeof uniqueColumns, value: string, ownerId?: number) {
  const column = uniqueColumns[field];
  // The column's own table tells the two cases apart: client values are compared with all clients,
  // project values only within the owner.
  const isProject = column.table === project;
  // A client still to be founded has no projects that could clash.
  if (isProject && ownerId === undefined) return false;
  const found = await db
    .select({ column })
    .from(column.table)
    .where(
      and(
        isProject ? eq(project.clientId, ownerId ?? 0) : undefined,
        // Whichever keyboard typed it.
        sql`${folded(column)} = ${folded(value)}`,
      ),
    )
    .limit(1);
  return found.length > 0;
}

/** Not inside a transaction: an unknown zone fails the query. */
export const knowsTimeZone = (db: Db, name: string) =>
  db.execute(sql`select now() at time zone ${name}`).then(
    () => true,
    () => false,
  );

/**
 * Undefined fields stay as stored, whereas null empties a column. Drizzle refuses an update in
 * which every field is undefined, so at least one must have a value.
 */
export const updateClient = (db: Db, id: number, change: Partial<typeof client.$inferInsert>) =>
  db.update(client).set(change).where(eq(client.id, id));

/**
 * Left unawaited, this serves as a subquery, and the ids need not be loaded first.
 */
export const membersOf = (db: Db, clientId: number) =>
  db.select({ id: account.id }).from(account).where(eq(account.clientId, clientId));

/**
 * Inactive projects are included here, unlike in projectsOfClient and projectsOfMember.
 */
export const projectsByName = (db: Db, clientId: number) =>
  db
    .select()
    .from(project)
    .where(eq(project.clientId, clientId))
    .orderBy(asc(sql`lower(${project.name})`));

/** The own one first: an administrator starts there. */
export const projectsOfClient = (db: Db, { clientId, projectId }: Caller) =>
  db
    .select({ projectId: project.id, projectName: project.name, clientId: project.clientId })
    .from(project)
    .where(and(eq(project.clientId, clientId), eq(project.active, true)))
    .orderBy(desc(eq(project.id, projectId)), asc(project.id));

/**
 * Follows the member's own order of projects; the id settles equal positions, so the list does not
 * shift between calls.
 */
export const projectsOfMember = (db: Db, accountId: number) =>
  db
    .select({ projectId: project.id, projectName: project.name, clientId: project.clientId })
    .from(accountProject)
    .innerJoin(project, eq(project.id, accountProject.projectId))
    .where(and(eq(accountProject.accountId, accountId), eq(project.active, true)))
    .orderBy(asc(accountProject.position), asc(project.id));

/**
 * The join is there for the client's sake: a group row knows only its project, and a project of
 * another client must give no rows.
 */
export const groupsOfProject = (db: Db, projectId: number, clientId: number) =>
  db
    .select({
      projectGroupId: projectGroup.id,
      projectGroupName: projectGroup.name,
      htmlName: projectGroup.htmlName,
    })
    .from(projectGroup)
    .innerJoin(project, eq(project.id, projectGroup.projectId))
    .where(and(eq(projectGroup.projectId, projectId), eq(project.clientId, clientId)))
    .orderBy(asc(projectGroup.id));
