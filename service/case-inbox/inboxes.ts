import { and, eq, inArray, isNotNull, or, type SQL, sql } from "drizzle-orm";
import type { WantedCategoryType } from "../../contract/dashboards";
import {
  isVisibleProject,
  reportingResponders,
  responderProjects,
  visibleCategories,
} from "../concerns/shared";
import { type Db, isOneOf } from "../core/database";
import { prepared } from "../core/prepared";
import type { Caller } from "../requests/caller";
import { ALL } from "../requests/scope";
import { project } from "../tables/clients";
import { concern } from "../tables/concerns";
import { concernTally as tally } from "../tables/dashboards";
import { category } from "../tables/lookup-lists";
import { account, accountProject } from "../tables/people";

/** What somebody sees, narrowed to what a page asks for. */
export interface Inbox {
  clientId: number;
  projects: number[];
  /** All projects of the organisation: then nothing needs merging. */
  isWhole?: boolean;
  /** Only the escalated concerns of these: their managers are asked, whichever companies are their own. */
  escalatedFrom?: number[];
  /** Only concerns of these. */
  categories?: number[];
}

const clientProjects = prepared((db, caller: Caller, ownerId: number) => {
  const isOwn = ownerId === caller.userId;
  const ofTeam = inArray(accountProject.accountId, reportingResponders(db, caller.userId));
  const ofOwner = db
    .select({ id: accountProject.projectId })
    .from(accountProject)
    .where(and(eq(accountProject.accountId, ownerId), isOwn ? undefined : ofTeam));
  const isOfOwner = isOwn && caller.isAdmin ? sql`true` : inArray(project.id, ofOwner);
  return db
    .select({
      id: project.id,
      isVisible: sql<boolean>`${isVisibleProject(db, caller)}`,
      isOfOwner: sql<boolean>`${isOfOwner}`,
      isOfStakeholder: sql<boolean>`(select is_stakeholder from ${account} where id = ${ownerId}::int)`,
    })
    .from(project)
    .where(eq(project.clientId, caller.clientId));
});

/** The categories that an inbox is narrowed to, if any. */
async function openCategories(db: Db, caller: Caller, asked: WantedCategoryType = "-1") {
  const found = await visibleCategories(db, caller, asked === "-1" ? undefined : eq(category.type, asked));
  return found?.map(({ id }) => id);
}

/**
 * Somebody's inbox, as the caller may see it: the caller's own, or that of a responder who reports to the caller, with what
 * both of them see. A manager's own also has the concerns about which she was asked, though they are in a company of her
 * team leads alone.
 */
export async function inboxOf(
  db: Db,
  caller: Caller,
  ownerId: number,
  projectId: number,
  categoryType?: WantedCategoryType,
): Promise<Inbox> {
  const isOwn = ownerId === caller.userId;
  const all = await clientProjects(db, caller, ownerId).execute();
  const visible = all.filter((row) => row.isVisible);
  const ofOwner = visible.filter((row) => row.isOfOwner);
  const chosen = ofOwner.filter((row) => [ALL, row.id].includes(projectId));
  // Somebody who reports to the caller may work in other companies than the one that the page shows.
  const open = chosen.length > 0 || isOwn ? chosen : ofOwner;
  const elsewhere = isOwn ? visible.filter((row) => !row.isOfOwner) : [];
  const isStakeholder = caller.isStakeholder || all.some((row) => row.isOfStakeholder);
  return {
    clientId: caller.clientId,
    projects: open.map((row) => row.id),
    isWhole: open.length === all.length,
    // Her own company is what her inbox opens with.
    escalatedFrom: elsewhere
      .map((row) => row.id)
      .filter((id) => [ALL, caller.projectId, id].includes(projectId)),
    categories: await openCategories(db, { ...caller, isStakeholder }, categoryType),
  };
}

/** Everything that the caller may see, in whosever inbox it is. */
export async function wholeInbox(db: Db, caller: Caller): Promise<Inbox> {
  const projects = await responderProjects(db, caller);
  return {
    clientId: caller.clientId,
    projects: projects.map((row) => row.id),
    categories: await openCategories(db, caller),
  };
}

const ofCategories = ({ categories }: Inbox, { categoryId }: typeof concern | typeof tally) =>
  categories && isOneOf(categoryId, categories);

/** What an inbox consists of. The concerns of each part lie in the order of the lists. */
export function partsOf(inbox: Inbox): (SQL | undefined)[] {
  const { clientId, isWhole, projects, escalatedFrom = [] } = inbox;
  const parts = isWhole
    ? [eq(concern.clientId, clientId)]
    : [
        ...projects.map((id) => eq(concern.projectId, id)),
        ...escalatedFrom.map((id) => and(eq(concern.projectId, id), isNotNull(concern.escalatedAt))),
      ];
  return parts.map((part) => and(part, ofCategories(inbox, concern)));
}

/** As a condition on `concern`. */
export const isIn = (inbox: Inbox) =>
  and(
    or(
      isOneOf(concern.projectId, inbox.projects),
      inbox.escalatedFrom?.length
        ? and(isOneOf(concern.projectId, inbox.escalatedFrom), isNotNull(concern.escalatedAt))
        : undefined,
    ),
    ofCategories(inbox, concern),
  );

/** As a condition on the tally, which has no escalated ones apart. With `isSummed`, it has one row for all projects. */
export const isCountedIn = (inbox: Inbox, { isSummed = false } = {}) =>
  and(
    eq(tally.clientId, inbox.clientId),
    isSummed && inbox.isWhole ? eq(tally.projectId, 0) : inArray(tally.projectId, inbox.projects),
    ofCategories(inbox, tally),
  );
