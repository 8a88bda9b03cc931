import { and, asc, eq, notInArray, or, type SQL, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { notFound, Refusal } from "../core/refusal";
import type { Caller } from "../requests/caller";
import { ALL, administeredClient, ownRow, projectFor, projectScope } from "../requests/scope";
import { project } from "../tables/clients";
import { account, accountProject } from "../tables/people";
import { userTypeIds } from "./members";

/** The people of one client whom a caller looks after. */
export interface Reach {
  caller: Caller;
  clientId: number;
  /** A condition on `account`, beside its client. Administrators have none. */
  limit?: SQL;
}

/**
 * Other than administrators, callers reach only non-administrators whose projects are all their own:
 * making somebody report to oneself opens that person's inboxes.
 */
export async function reachOf(db: Db, caller: Caller, claimedClient = ALL): Promise<Reach> {
  const clientId = await administeredClient(db, caller, claimedClient);
  if (caller.isAdmin) return { caller, clientId };
  const otherProjects = db
    .select({ id: project.id })
    .from(project)
    .where(and(eq(project.clientId, clientId), notInArray(project.id, await projectScope(db, caller))));
  const limit = sql`not ${account.isAdmin} and not exists (select from ${accountProject}
    where ${accountProject.accountId} = ${account.id} and ${accountProject.projectId} in ${otherProjects})`;
  return { caller, clientId, limit };
}

export const isReached = ({ clientId, limit }: Reach) => and(eq(account.clientId, clientId), limit);

/** Whom a caller may enter as an employee: stakeholders come by themselves, and may stand in any company. */
export function isEnterable({ clientId, limit }: Reach) {
  const isFree = and(account.isStakeholder, eq(account.userTypeId, userTypeIds.ST));
  return and(eq(account.clientId, clientId), limit && or(limit, isFree));
}

/** The project that a body claims. In another client the operator's own project stands for the first one there. */
export async function projectIn(db: Db, { caller, clientId }: Reach, claimed: number) {
  if (clientId === caller.clientId) return projectFor(db, caller, claimed);
  if (claimed !== ALL) return ownRow(db, project, claimed, clientId);
  const [first] = await db
    .select()
    .from(project)
    .where(eq(project.clientId, clientId))
    .orderBy(asc(project.id))
    .limit(1);
  if (!first) throw notFound();
  return first;
}

/** Why the caller may not change this account, if there is a reason. */
export function whyUntouchable(caller: Caller, target: { id: number; isOperator: boolean }) {
  if (target.id === caller.userId) return "You cannot change your own record or permissions here.";
  if (target.isOperator && !caller.isOperator)
    return "Only an operator can change the operator of the service.";
}

export function assertTouchable(caller: Caller, target: { id: number; isOperator: boolean }) {
  const reason = whyUntouchable(caller, target);
  if (reason) throw new Refusal(400, reason);
}
