import { and, eq, inArray, or, type SQL, sql } from "drizzle-orm";
import { concern } from "../tables/concerns";
import { project } from "../tables/organisation";
import { account, accountProject } from "../tables/people";
import { type Caller, isResponder } from "./caller";
import type { Db } from "./database";
import { notFound } from "./refusal";

/** The projects whose concerns a responder works on: the own ones, or all of the organisation for its administrators. */
export async function responderProjects(db: Db, caller: Caller): Promise<number[]> {
  if (!isResponder(caller)) return [];
  const rows = caller.isAdmin
    ? await db.select({ id: project.id }).from(project).where(eq(project.clientId, caller.clientId))
    : await db
        .select({ id: accountProject.projectId })
        .from(accountProject)
        .where(eq(accountProject.accountId, caller.userId));
  return rows.map((row) => row.id);
}

export type Side = "reporter" | "responder";

/** Where both are possible, whoever reported a concern is its reporter. */
async function visibleTo(db: Db, caller: Caller, side: Side | "either"): Promise<SQL | undefined> {
  const asReporter = eq(concern.reporterId, caller.userId);
  if (side === "reporter") return asReporter;
  const projects = await responderProjects(db, caller);
  const asResponder = projects.length > 0 ? inArray(concern.projectId, projects) : sql`false`;
  return side === "responder" ? asResponder : or(asReporter, asResponder);
}

/**
 * The concern, if this caller may see it from that side; otherwise the same refusal as for one that does not
 * exist. The project in a page's request is that of its session, not the concern's: it is never asked here.
 */
export async function concernFor(db: Db, caller: Caller, id: number, side: Side | "either" = "either") {
  const [found] = await db
    .select()
    .from(concern)
    .where(and(eq(concern.id, id), await visibleTo(db, caller, side)));
  if (!found) throw notFound();
  return found;
}

/** The reporter's name as responders may read it. Needs `account` joined as the reporter. */
export const shownReporterName = sql<string>`case when ${concern.anonymous} then 'Anonymous' else ${account.userName} end`;
