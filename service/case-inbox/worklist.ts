import { and, asc, desc, eq, inArray, isNotNull, notInArray, or, type SQL, sql } from "drizzle-orm";
import { hasUnread, shownReporterName } from "../concerns/shared";
import type { Db } from "../core/database";
import { inPlaceholder, prepared } from "../core/prepared";
import { shownLabel } from "../lookup-lists/shared";
import { project } from "../tables/clients";
import { type ConcernStatus, concern, concernEntry } from "../tables/concerns";
import { concernTally as tally } from "../tables/dashboards";
import { attachment } from "../tables/files";
import { category, incidentLocation } from "../tables/lookup-lists";
import { account } from "../tables/people";
import { type Inbox, isCountedIn, isIn, partsOf } from "./inboxes";

export const statuses = ["New", "Pending", "Closed", "Junk"] as const;
export type Counts = Record<ConcernStatus, number>;

/** Positions in a list, counted from 1, both included. */
export interface Range {
  from: number;
  to: number;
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
  const from = Math.max(1, range.from);
  const length = Math.min(Math.max(0, range.to - from + 1), maxPageSize);
  const ordered = partsOf(inbox).flatMap((part) =>
    wanted.map((status) =>
      db
        .select({ id: concern.id, at: concern.reporterActedAt })
        .from(concern)
        .where(and(part, eq(concern.status, status), which))
        .orderBy(desc(concern.reporterActedAt), desc(concern.id))
        // More than this of one part is never on the page; without it, the database may sort all of them.
        .limit(from - 1 + length),
    ),
  );
  if (ordered.length === 0) return sql`(select 0 limit 0)`;
  return sql`(select id from (${sql.join(ordered, sql` union all `)}) ordered
    order by reporter_acted_at desc, id desc limit ${length} offset ${from - 1})`;
}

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

/** By project and status. Of other companies, the few escalated ones are counted as they are. */
function countsByProject(db: Db, inbox: Inbox) {
  const whole = db
    .select({
      projectId: tally.projectId,
      status: tally.status,
      count: sql<number>`${tally.count}::int`.as("count"),
    })
    .from(tally)
    .where(and(isCountedIn(inbox), eq(tally.grain, "all")));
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
      isOnlyEscalated: sql<boolean>`${notInArray(project.id, inbox.projects)}`,
    })
    .from(project)
    .leftJoin(counted, eq(counted.projectId, project.id))
    .where(
      and(eq(project.active, true), or(inArray(project.id, inbox.projects), isNotNull(counted.projectId))),
    )
    .groupBy(project.id)
    .orderBy(asc(project.name), asc(project.id));
}
