import { and, asc, desc, eq, inArray, type SQL, sql } from "drizzle-orm";
import type { WantedCategoryType } from "../../contract/dashboards";
import {
  categoriesOfType,
  entriesByOthers,
  reportingResponders,
  responderProjects,
  shownReporterName,
  visibleType,
} from "../concerns/shared";
import type { Db } from "../core/database";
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
  /** Only concerns of these. */
  categories?: number[];
}

const clientProjects = prepared((db, caller: Caller, ownerId: number) => {
  const isOwn = ownerId === caller.userId;
  const ofOwner = db
    .select({ id: accountProject.projectId })
    .from(accountProject)
    .where(
      and(
        eq(accountProject.accountId, ownerId),
        isOwn ? undefined : inArray(accountProject.accountId, reportingResponders(db, caller.userId)),
      ),
    );
  const isOpen = isOwn && caller.isAdmin ? sql`true` : inArray(project.id, ofOwner);
  return db
    .select({ id: project.id, isOpen: sql<boolean>`${isOpen}` })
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
  if (!isResponder(caller)) return { projects: [] };
  const all = await clientProjects(db, caller, ownerId).execute();
  const ofOwner = all.filter((row) => row.isOpen);
  const chosen = ofOwner.filter((row) => [ALL, row.id].includes(projectId));
  // Somebody who reports to the caller may work in other companies than the one that the page shows.
  const open = chosen.length > 0 || ownerId === caller.userId ? chosen : ofOwner;
  return {
    projects: open.map((row) => row.id),
    wholeClientId: open.length === all.length ? caller.clientId : undefined,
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
  const parts = inbox.wholeClientId
    ? [eq(concern.clientId, inbox.wholeClientId)]
    : inbox.projects.map((id) => eq(concern.projectId, id));
  const from = Math.max(1, range.from);
  const length = Math.min(Math.max(0, range.to - from + 1), maxPageSize);
  const ordered = parts.flatMap((part) =>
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

export const ofCategories = ({ categories }: Inbox) => categories && inArray(concern.categoryId, categories);

const rows = (db: Db, which: SQL, languageId: number, counts = sql<Partial<Counts> | null>`null`) =>
  db
    .select({
      id: concern.id,
      text: concern.text,
      createdAt: concern.createdAt,
      reporterActedAt: concern.reporterActedAt,
      readByResponder: concern.readByResponder,
      status: concern.status,
      escalatedAt: concern.escalatedAt,
      entriesByOthers: entriesByOthers(sql.placeholder("readerId")),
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

/** A subquery: the numbers of an inbox's concerns as one object by status. */
function counts(db: Db, inbox: Inbox) {
  const byStatus = db
    .select({ status: concernCount.status, count: sql`sum(${concernCount.count})`.as("count") })
    .from(concernCount)
    .where(and(inArray(concernCount.projectId, inbox.projects), countedIn(inbox)))
    .groupBy(concernCount.status);
  return sql<Partial<Counts> | null>`(select json_object_agg(status, count) from ${byStatus} counted)`;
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

interface Reader {
  userId: number;
  languageId: number;
}

/** One page with the inbox's counts. They come with the rows to save a round trip. */
export async function page(db: Db, inbox: Inbox, status: ConcernStatus, range: Range, reader: Reader) {
  const rows = await pageRows(db, inbox, status, range, reader.languageId).execute({
    readerId: reader.userId,
  });
  const [first] = rows.length > 0 ? rows : await countsAlone(db, inbox).execute();
  return { rows, counts: { New: 0, Pending: 0, Closed: 0, Junk: 0, ...first?.counts } };
}

const rowsById = prepared((db, languageId: number) => rows(db, inPlaceholder(concern.id, "ids"), languageId));
export const rowsOf = async (db: Db, ids: number[], { userId, languageId }: Reader) =>
  ids.length > 0 ? rowsById(db, languageId).execute({ ids, readerId: userId }) : [];

export const projectsWithCounts = (db: Db, inbox: Inbox) =>
  db
    .select({
      projectId: project.id,
      projectName: project.name,
      voxtrelCount: sql<number>`coalesce(sum(${concernCount.count}), 0)::int`,
    })
    .from(project)
    .leftJoin(concernCount, and(eq(concernCount.projectId, project.id), countedIn(inbox)))
    .where(and(inArray(project.id, inbox.projects), eq(project.active, true)))
    .groupBy(project.id)
    .orderBy(asc(project.name), asc(project.id));
