import { and, asc, desc, eq, inArray, isNotNull, or, type SQL, sql } from "drizzle-orm";
import type { WantedCategoryType } from "../../contract/dashboards";
import {
  categoriesOfType,
  hasUnread,
  reportingResponders,
  responderProjects,
  shownReporterName,
  visibleType,
} from "../concerns/shared";
import { type Db, isOneOf } from "../core/database";
import { inPlaceholder, prepared } from "../core/prepared";
import { shownLabel } from "../lookup-lists/shared";
import { type Caller, isResponder } from "../requests/caller";
import { ALL } from "../requests/scope";
import { project } from "../tables/clients";
import { type ConcernStatus, concern, concernCount, concernEntry } from "../tables/concerns";
import { attachment } from "../tables/files";
import { category, incidentLocation } from "../tables/lookup-lists";
import { account, accountProject } from "../tables/people";

export const statuses = ["New", "Pending", "Closed", "Junk"] as const;
export type Counts = Record<ConcernStatus, number>;

/** Positions in a list, counted from 1, both included. */
export interface Range {
  from: number;
  to: number;
}

export interface Inbox {
  projects: number[];
  /** All projects of this organisation: then nothing needs merging. */
  wholeClientId?: number;
  /** Only the escalated concerns of these: their managers are asked, whichever companies are their own. */
  escalatedFrom?: number[];
  /** Only concerns of these. */
  categories?: number[];
}

const clientProjects = prepared((db, caller: Caller, ownerId: number) => {
  const isOwn = ownerId === caller.userId;
  const projectsOf = (who: SQL | undefined) =>
    db.select({ id: accountProject.projectId }).from(accountProject).where(who);
  const ofTeam = inArray(accountProject.accountId, reportingResponders(db, caller.userId));
  const ofOwner = projectsOf(and(eq(accountProject.accountId, ownerId), isOwn ? undefined : ofTeam));
  const isOpen = isOwn && caller.isAdmin ? sql`true` : inArray(project.id, ofOwner);
  return db
    .select({
      id: project.id,
      isOpen: sql<boolean>`${isOpen}`,
      isOfTeam: sql<boolean>`${inArray(project.id, projectsOf(ofTeam))}`,
    })
    .from(project)
    .where(eq(project.clientId, caller.clientId));
});

/** The categories that an inbox is narrowed to, if any. */
async function openCategories(db: Db, caller: Caller, asked?: WantedCategoryType) {
  const type = visibleType(caller, asked);
  if (type === "-1") return undefined;
  return (await categoriesOfType(db, caller.clientId, type)).map(({ id }) => id);
}

/** Somebody's inbox, as the caller may see it: the caller's own, or that of a responder who reports to the caller. */
export async function inboxOf(
  db: Db,
  caller: Caller,
  ownerId: number,
  projectId: number,
  categoryType?: WantedCategoryType,
): Promise<Inbox> {
  const { escalatedFrom: _, ...inbox } = await inboxWithEscalated(
    db,
    caller,
    ownerId,
    projectId,
    categoryType,
  );
  return inbox;
}

/** The same with the concerns about which a manager was asked, though they are in a company of her team leads alone. */
export async function inboxWithEscalated(
  db: Db,
  caller: Caller,
  ownerId: number,
  projectId: number,
  categoryType?: WantedCategoryType,
): Promise<Inbox> {
  if (!isResponder(caller)) return { projects: [] };
  const isOwn = ownerId === caller.userId;
  const all = await clientProjects(db, caller, ownerId).execute();
  const ofOwner = all.filter((row) => row.isOpen);
  const chosen = ofOwner.filter((row) => [ALL, row.id].includes(projectId));
  // Somebody who reports to the caller may work in other companies than the one that the page shows.
  const open = chosen.length > 0 || isOwn ? chosen : ofOwner;
  const elsewhere = isOwn ? all.filter((row) => row.isOfTeam && !row.isOpen) : [];
  return {
    projects: open.map((row) => row.id),
    wholeClientId: open.length === all.length ? caller.clientId : undefined,
    // Her own company is what her inbox opens with.
    escalatedFrom: elsewhere
      .map((row) => row.id)
      .filter((id) => [ALL, caller.projectId, id].includes(projectId)),
    categories: await openCategories(db, caller, categoryType),
  };
}

/** Everything that the caller may see, in whosever inbox it is. */
export async function wholeInbox(db: Db, caller: Caller): Promise<Inbox> {
  const projects = await responderProjects(db, caller);
  return { projects: projects.map((row) => row.id), categories: await openCategories(db, caller) };
}

/** A longer page would hold up other requests. */
const maxPageSize = 1000;

/** What an inbox consists of. The concerns of each part lie in the order of the lists. */
function partsOf({ wholeClientId, projects, escalatedFrom = [] }: Inbox) {
  if (wholeClientId) return [eq(concern.clientId, wholeClientId)];
  return [
    ...projects.map((id) => eq(concern.projectId, id)),
    ...escalatedFrom.map((id) => and(eq(concern.projectId, id), isNotNull(concern.escalatedAt))),
  ];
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
    ofCategories(inbox),
  );

/**
 * The ids of one page, the latest first. The concerns of a project lie in this order already; those of several are
 * merged. So a page takes as long among millions of concerns as among hundreds.
 */
export function pageOf(
  db: Db,
  inbox: Inbox,
  wanted: readonly ConcernStatus[],
  range: Range,
  which?: SQL,
): SQL {
  const from = Math.max(1, range.from);
  const length = Math.min(Math.max(0, range.to - from + 1), maxPageSize);
  const ordered = partsOf(inbox).flatMap((part) =>
    wanted.map((status) =>
      db
        .select({ id: concern.id, at: concern.reporterActedAt })
        .from(concern)
        .where(and(part, eq(concern.status, status), ofCategories(inbox), which))
        .orderBy(desc(concern.reporterActedAt), desc(concern.id))
        // More than this of one part is never on the page; without it, the database may sort all of them.
        .limit(from - 1 + length),
    ),
  );
  if (ordered.length === 0) return sql`(select 0 limit 0)`;
  return sql`(select id from (${sql.join(ordered, sql` union all `)}) ordered
    order by reporter_acted_at desc, id desc limit ${length} offset ${from - 1})`;
}

const ofCategories = ({ categories }: Inbox) => categories && inArray(concern.categoryId, categories);

const rows = (db: Db, which: SQL, languageId: number, counts = sql<Partial<Counts> | null>`null`) =>
  db
    .select({
      id: concern.id,
      text: concern.text,
      createdAt: concern.createdAt,
      reporterActedAt: concern.reporterActedAt,
      readByResponder: concern.readByResponder,
      hasUnread: hasUnread(sql.placeholder("accountId")),
      status: concern.status,
      escalatedAt: concern.escalatedAt,
      inReporterInbox: concern.inReporterInbox,
      reporterName: shownReporterName(languageId),
      categoryType: category.type,
      categoryName: shownLabel("category", category, languageId),
      locationName: shownLabel("location", incidentLocation, languageId),
      projectName: project.name,
      timeZone: project.timeZone,
      storedName: attachment.storedName,
      counts,
      hasConversation: sql<boolean>`exists (select 1 from ${concernEntry} where ${concernEntry.concernId} = ${concern.id})`,
    })
    .from(concern)
    .innerJoin(account, eq(account.id, concern.reporterId))
    .innerJoin(category, eq(category.id, concern.categoryId))
    .innerJoin(incidentLocation, eq(incidentLocation.id, concern.locationId))
    .innerJoin(project, eq(project.id, concern.projectId))
    .leftJoin(attachment, eq(attachment.id, concern.attachmentId))
    .where(which)
    .orderBy(desc(concern.reporterActedAt), desc(concern.id));

export type Row = Awaited<ReturnType<typeof rows>>[number];

const countedIn = ({ categories }: Inbox) => categories && inArray(concernCount.categoryId, categories);

/** By project and status. Of other companies, the few escalated ones are counted as they are. */
function countsByProject(db: Db, inbox: Inbox) {
  const whole = db
    .select({
      projectId: concernCount.projectId,
      status: concernCount.status,
      count: sql<number>`${concernCount.count}::int`.as("count"),
    })
    .from(concernCount)
    .where(and(inArray(concernCount.projectId, inbox.projects), countedIn(inbox)));
  if (!inbox.escalatedFrom?.length) return whole.as("counted");
  const escalated = db
    .select({
      projectId: concern.projectId,
      status: concern.status,
      count: sql<number>`count(*)::int`.as("count"),
    })
    .from(concern)
    .where(and(isIn({ ...inbox, projects: [] }), isNotNull(concern.escalatedAt)))
    .groupBy(concern.projectId, concern.status);
  return whole.unionAll(escalated).as("counted");
}

/** A subquery: the numbers of an inbox's concerns as one object by status. */
function counts(db: Db, inbox: Inbox) {
  const counted = countsByProject(db, inbox);
  const byStatus = db
    .select({ status: counted.status, count: sql`sum(${counted.count})`.as("count") })
    .from(counted)
    .groupBy(counted.status);
  return sql<Partial<Counts> | null>`(select json_object_agg(status, count) from ${byStatus} summed)`;
}

const pageRows = prepared((db, inbox: Inbox, status: ConcernStatus, range: Range, languageId: number) =>
  rows(
    db,
    sql`${concern.id} = any(array${pageOf(db, inbox, [status], range)})`,
    languageId,
    counts(db, inbox),
  ),
);
const countsAlone = prepared((db, inbox: Inbox) =>
  db.select({ counts: counts(db, inbox) }).from(sql`(select) one`),
);

/** Who reads the rows, and in which language. */
interface Reading {
  accountId: number;
  languageId: number;
}

/** One page with the inbox's counts. They come with the rows to save a round trip. */
export async function page(
  db: Db,
  inbox: Inbox,
  status: ConcernStatus,
  range: Range,
  { accountId, languageId }: Reading,
) {
  const rows = await pageRows(db, inbox, status, range, languageId).execute({ accountId });
  const [first] = rows.length > 0 ? rows : await countsAlone(db, inbox).execute();
  return { rows, counts: { New: 0, Pending: 0, Closed: 0, Junk: 0, ...first?.counts } };
}

const rowsById = prepared((db, languageId: number) => rows(db, inPlaceholder(concern.id, "ids"), languageId));
export const rowsOf = async (db: Db, ids: number[], { accountId, languageId }: Reading) =>
  ids.length > 0 ? rowsById(db, languageId).execute({ ids, accountId }) : [];

export function projectsWithCounts(db: Db, inbox: Inbox) {
  const counted = countsByProject(db, inbox);
  return db
    .select({
      projectId: project.id,
      projectName: project.name,
      voxtrelCount: sql<number>`coalesce(sum(${counted.count}), 0)::int`,
    })
    .from(project)
    .leftJoin(counted, eq(counted.projectId, project.id))
    .where(
      and(eq(project.active, true), or(inArray(project.id, inbox.projects), isNotNull(counted.projectId))),
    )
    .groupBy(project.id)
    .orderBy(asc(project.name), asc(project.id));
}
