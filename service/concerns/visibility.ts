import { and, eq, inArray, ne, or, type SQL, sql } from "drizzle-orm";
import type { AnyPgColumn } from "drizzle-orm/pg-core";
import type { Db } from "../core/database";
import { type Caller, isResponder } from "../requests/caller";
import { project } from "../tables/clients";
import { concern } from "../tables/concerns";
import { category } from "../tables/lookup-lists";
import { account, accountProject, reportsTo, userType, userTypeIds } from "../tables/people";

/** The responders who report to a manager: the manager looks after their inboxes as well. */
export const reportingResponders = (db: Db, managerId: number | SQL) =>
  db
    .select({ id: account.id })
    .from(reportsTo)
    .innerJoin(account, eq(account.id, reportsTo.accountId))
    .innerJoin(userType, eq(userType.id, account.userTypeId))
    .where(
      and(eq(reportsTo.managerId, managerId), eq(account.active, true), inArray(userType.code, ["TH", "HM"])),
    );

/** The projects in the inboxes of a responder. */
const inboxProjects = (db: Db, responderId: number | SQL) =>
  db
    .select({ id: accountProject.projectId })
    .from(accountProject)
    .where(
      or(
        eq(accountProject.accountId, responderId),
        inArray(accountProject.accountId, reportingResponders(db, responderId)),
      ),
    );

/** Responders see the rows of the projects in their inboxes, administrators those of the organisation. */
function ofVisibleProject(db: Db, caller: Caller, row: Record<"clientId" | "projectId", AnyPgColumn>): SQL {
  if (!isResponder(caller)) return sql`false`;
  const ofClient = eq(row.clientId, caller.clientId);
  if (caller.isAdmin) return ofClient;
  return sql`(${ofClient} and ${inArray(row.projectId, inboxProjects(db, caller.userId))})`;
}

/**
 * The categories whose concerns a caller sees, as a condition on `category`; nothing where that is all. Stakeholders who
 * answer others see praise alone.
 */
export const isVisibleCategory = ({ isStakeholder }: Caller) =>
  isStakeholder ? eq(category.type, "Positive") : undefined;

/** How many concerns of a negative category stakeholders who answer others would see if it were positive. */
export function openedAsPraise(
  db: Db,
  { id, clientId }: Pick<typeof category.$inferSelect, "id" | "clientId">,
) {
  const isLead = and(
    eq(account.clientId, clientId),
    eq(account.active, true),
    eq(account.isStakeholder, true),
    ne(account.userTypeId, userTypeIds.ST),
  );
  const leads = db.select({ id: account.id }).from(account).where(isLead);
  const projects = inboxProjects(db, sql`any(array${leads})`);
  return db.$count(concern, and(eq(concern.categoryId, id), inArray(concern.projectId, projects)));
}

/** The ids of those that fit: nothing where all do. */
export function visibleCategories(db: Db, caller: Caller, which?: SQL) {
  const fits = and(isVisibleCategory(caller), which);
  return (
    fits &&
    db
      .select({ id: category.id })
      .from(category)
      .where(and(eq(category.clientId, caller.clientId), fits))
  );
}

/** The concerns that a caller sees as a responder. */
export function openToResponder(db: Db, caller: Caller) {
  const categories = visibleCategories(db, caller);
  return and(ofVisibleProject(db, caller, concern), categories && inArray(concern.categoryId, categories));
}

/** The projects whose concerns a caller sees, as a condition on `project`. */
export const isVisibleProject = (db: Db, caller: Caller) =>
  ofVisibleProject(db, caller, { clientId: project.clientId, projectId: project.id });

/** Their ids. */
export const responderProjects = (db: Db, caller: Caller) =>
  db.select({ id: project.id }).from(project).where(isVisibleProject(db, caller));
