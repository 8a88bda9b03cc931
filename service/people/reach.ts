import { and, asc, eq, inArray, type SQL, sql } from "drizzle-orm";
import { reportingResponders } from "../concerns/shared";
import { type Db, isOneOf } from "../core/database";
import { notFound, Refusal } from "../core/refusal";
import { hasMerelyJoined } from "../reference/user-types";
import type { Caller } from "../requests/caller";
import { ALL, administeredClient, ownRow, projectFor, projectScope } from "../requests/scope";
import { project } from "../tables/clients";
import { account, accountProject, userTypeIds } from "../tables/people";

/** The people of one client whom a caller looks after. */
export interface Reach {
  caller: Caller;
  clientId: number;
  /** Conditions on `account`, beside its client: whom the caller sees, and whose entry he may change. */
  sight?: SQL;
  limit?: SQL;
}

/**
 * Other than administrators, callers see who works in one of their companies, and change only non-administrators who work
 * in no other: making somebody report to oneself opens that person's inboxes.
 */
export async function reachOf(db: Db, caller: Caller, claimedClient = ALL): Promise<Reach> {
  const clientId = await administeredClient(db, caller, claimedClient);
  if (caller.isAdmin) return { caller, clientId };
  const own = await projectScope(db, caller);
  const worksIn = (which: SQL) => sql`exists (select from ${accountProject}
    where ${accountProject.accountId} = ${account.id} and ${which})`;
  const isOwn = isOneOf(accountProject.projectId, own);
  return {
    caller,
    clientId,
    sight: worksIn(isOwn),
    limit: sql`(not ${account.isAdmin} and not ${worksIn(sql`not ${isOwn}`)})`,
  };
}

export const isSeen = ({ clientId, sight }: Reach) => and(eq(account.clientId, clientId), sight);
export const isReached = ({ clientId, limit }: Reach) => and(eq(account.clientId, clientId), limit);

/** Who came by the link for stakeholders may be entered as an employee, from whichever company. */
export const isEnterable = ({ clientId }: Reach) => and(eq(account.clientId, clientId), hasMerelyJoined);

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

/**
 * Whether an address leads to inboxes that the caller does not look after: whoever comes in by a changed one takes the
 * person's place.
 */
export async function opensWiderInbox(db: Db, { limit }: Reach, managerId: number) {
  if (!limit) return false;
  const isBeyond = and(inArray(account.id, reportingResponders(db, managerId)), sql`not (${limit})`);
  return (await db.$count(account, isBeyond)) > 0;
}

const reasons = {
  refusal_ownRecord: "You cannot change your own record or permissions here.",
  refusal_operatorRecord: "Only an operator can change the operator of the service.",
  refusal_othersRecord:
    "Only an administrator can change this entry: this person is an administrator, or also works in a company that you do not manage.",
  refusal_respondersRecord:
    "Only a manager or an administrator can change the entry of a team lead or manager.",
};

interface Target {
  id: number;
  isOperator: boolean;
  isReached?: boolean;
  userTypeId: number;
}

export const isManager = ({ isAdmin, userTypeCode }: Caller) => isAdmin || userTypeCode === "HM";

/** Why the caller may not change this account, if there is a reason. */
export function whyUntouchable(caller: Caller, { id, isOperator, isReached = true, userTypeId }: Target) {
  const because = (messageKey: keyof typeof reasons) => ({ messageKey, message: reasons[messageKey] });
  if (id === caller.userId) return because("refusal_ownRecord");
  if (isOperator && !caller.isOperator) return because("refusal_operatorRecord");
  if (!isReached) return because("refusal_othersRecord");
  if (!isManager(caller) && userTypeId !== userTypeIds.ST) return because("refusal_respondersRecord");
}

export function assertTouchable(caller: Caller, target: Target) {
  const { message = "", messageKey } = whyUntouchable(caller, target) ?? {};
  if (messageKey) throw new Refusal(400, message, { messageKey });
}
