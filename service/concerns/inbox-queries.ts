import { and, count, desc, eq, ilike, isNull, or, type SQL, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { containing } from "../core/text";
import { shownLabel } from "../lookup-lists/shared";
import { project } from "../tables/clients";
import { concern, concernEntry, notice, noticeRecipient } from "../tables/concerns";
import { category, incidentLocation } from "../tables/lookup-lists";

/** What the reporter's inbox holds; the unread count counts the same. */
const ownConcerns = (reporterId: number) =>
  and(eq(concern.reporterId, reporterId), eq(concern.inReporterInbox, true));

export async function unreadCount(db: Db, accountId: number): Promise<number> {
  const [answers] = await db
    .select({ count: count() })
    .from(concern)
    .where(and(ownConcerns(accountId), eq(concern.readByReporter, false)));
  const [notices] = await db
    .select({ count: count() })
    .from(noticeRecipient)
    .where(and(eq(noticeRecipient.accountId, accountId), isNull(noticeRecipient.readAt)));
  return (answers?.count ?? 0) + (notices?.count ?? 0);
}

export function inboxConcerns(db: Db, reporterId: number, languageId: number, words?: string) {
  const categoryName = shownLabel("category", category, languageId);
  const locationName = shownLabel("location", incidentLocation, languageId);
  const ofThis = eq(concernEntry.concernId, concern.id);
  const latest = db
    .select({ text: concernEntry.text })
    .from(concernEntry)
    .where(ofThis)
    .orderBy(desc(concernEntry.id))
    .limit(1);
  const found = (pattern: string): SQL | undefined =>
    or(
      // The title of the row.
      sql`${locationName} || ', ' || ${categoryName} ilike ${pattern}`,
      ilike(concern.text, pattern),
      sql`exists (${db
        .select({ id: concernEntry.id })
        .from(concernEntry)
        .where(and(ofThis, ilike(concernEntry.text, pattern)))})`,
    );
  return db
    .select({
      concern,
      categoryName,
      locationName,
      latestText: sql<string>`coalesce((${latest}), ${concern.text})`,
      timeZone: project.timeZone,
    })
    .from(concern)
    .innerJoin(category, eq(category.id, concern.categoryId))
    .innerJoin(incidentLocation, eq(incidentLocation.id, concern.locationId))
    .innerJoin(project, eq(project.id, concern.projectId))
    .where(and(ownConcerns(reporterId), words ? found(containing(words)) : undefined));
}

const noticesOf = (db: Db, accountId: number, which: SQL | undefined) =>
  db
    .select({ notice, readAt: noticeRecipient.readAt })
    .from(noticeRecipient)
    .innerJoin(notice, eq(notice.id, noticeRecipient.noticeId))
    .where(and(eq(noticeRecipient.accountId, accountId), which));

export const inboxNotices = (db: Db, accountId: number, words?: string) =>
  noticesOf(
    db,
    accountId,
    words ? or(ilike(notice.title, containing(words)), ilike(notice.text, containing(words))) : undefined,
  );

export const noticeFor = async (db: Db, accountId: number, id: number) =>
  (await noticesOf(db, accountId, eq(notice.id, id)))[0]?.notice;

export const markNoticeRead = (db: Db, accountId: number, noticeId: number) =>
  db
    .update(noticeRecipient)
    .set({ readAt: sql`coalesce(${noticeRecipient.readAt}, now())` })
    .where(and(eq(noticeRecipient.accountId, accountId), eq(noticeRecipient.noticeId, noticeId)));
