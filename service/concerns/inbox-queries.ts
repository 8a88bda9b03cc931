/*
 * Holds the queries behind a reporter's inbox, which draws on two sources: the concerns somebody
 * reported and the notices addressed to them. The list of concerns and the unread count share one
 * condition, so that the number fits the rows. For each concern the database itself works out the
 * latest text, the latest event and the searchable words. Neither list is ordered here; whoever
 * merges them has to sort.
 */
import { and, count, eq, isNull, type SQL, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { containsWords } from "../core/search";
import { searchedLabel, shownLabel } from "../lookup-lists/shared";
import { project } from "../tables/clients";
import {
  concern,
  concernEntry,
  concernMove,
  concernResponse,
  notice,
  noticeRecipient,
} from "../tables/concerns";
import { category, incidentLocation, reportAction } from "../tables/lookup-lists";
import { isRecorded, searchedComment, sharedComment } from "./conversation-queries";
import { type ConcernEvent, isTold, toldEvent } from "./events";

/** What the reporter's inbox holds; the unread count counts the same. */
const ownConcerns = (reporterId: number) =>
  and(eq(concern.reporterId, reporterId), eq(concern.inReporterInbox, true));

/**
 * Concerns carry their read mark as a flag, notices as a time that is null until they are read.
 * Two unread concerns and three unread notices give 5.
 */
export async function unreadCount(db: Db, accountId: number): Promise<number> {
  const [answers] = await db
    .select({ count: count() })
    .from(concern)
    .where(and(ownConcerns(accountId), eq(concern.readByReporter, false)));
  const [notices] = await db
    .select({ count: count() })
    .from(noticeRecipient)
    .where(and(eq(noticeRecipient.accountId, accountId), isNull(noticeRecipient.readAt)));
  // A count without grouping yields one row even when nothing matches, so the zeros merely satisfy
  // the type of the destructured row.
  return (answers?.count ?? 0) + (notices?.count ?? 0);
}

/**
 * One row per concern in the inbox. With `words` missing or empty there is no filter; otherwise
 * they are sought in everything said in the concern, not just in the latest text that is returned.
 */
export function inboxConcerns(db: Db, reporterId: number, languageId: number, words?: string) {
  const categoryName = shownLabel("category", category, languageId);
  const locationName = shownLabel("location", incidentLocation, languageId);
  const actionName = shownLabel("action", reportAction, languageId);
  // Everything said in one concern, with two times each. `at` picks the latest text, `saidAt`
  // decides whether an event came after it. Take a response of 10:00 corrected at 12:00, and an
  // event of 11:00: the text shown is the corrected one, yet the event remains the latest thing
  // that happened. A response without a comment shows its action alone, as `nullif` turns the
  // empty comment into null and `concat_ws` skips it. The query refers to `concern.id` from
  // outside and so works only within the lateral join below.
  const said = db
    .select({
      text: sql<string>`${concernEntry.text}`.as("text"),
      searched: sql`${concernEntry.searchText}`.as("searched"),
      at: sql`${concernEntry.createdAt}`.as("at"),
      saidAt: sql`${concernEntry.createdAt}`.as("said_at"),
    })
    .from(concernEntry)
    .where(eq(concernEntry.concernId, concern.id))
    .unionAll(
      db
        .select({
          text: sql<string>`concat_ws(': ', ${actionName}, nullif(${sharedComment}, ''))`.as("text"),
          searched:
            sql`concat_ws(': ', ${searchedLabel("action", reportAction, languageId)}, nullif(${searchedComment}, ''))`.as(
              "searched",
            ),
          // What has closed a report stays its outcome, also where its reporter has written since.
          at: sql`case when ${concernResponse.closedConcern} then 'infinity'
            else coalesce(${concernResponse.updatedAt}, ${concernResponse.createdAt}) end`.as("at"),
          saidAt: sql`${concernResponse.createdAt}`.as("said_at"),
        })
        .from(concernResponse)
        .innerJoin(reportAction, eq(reportAction.id, concernResponse.actionId))
        .where(and(eq(concernResponse.concernId, concern.id), isRecorded)),
    );
  // The latest text, and the event that has followed what was said, if any. A correction of an earlier response ends none.
  const latest = db
    .select({
      text: sql<
        string | null
      >`(array_agg(said.text order by said.at desc) filter (where said.event is null))[1]`.as("latest_text"),
      event:
        sql<ConcernEvent | null>`(array_agg(said.event order by said.said_at desc, said.event nulls last))[1]`.as(
          "latest_event",
        ),
      // All that the row and the conversation show.
      searched: sql`concat_ws(' ', ${searchedLabel("location", incidentLocation, languageId)},
        ${searchedLabel("category", category, languageId)}, ${concern.searchText}, string_agg(said.searched, ' '))`.as(
        "searched",
      ),
    })
    .from(
      sql`(select text, searched, null as event, at, said_at from (${said}) texts
        union all select null, null, ${toldEvent}, ${concernMove.at}, ${concernMove.at} from ${concernMove}
        where ${concernMove.concernId} = ${concern.id} and ${isTold}) said`,
    )
    .as("latest");
  // `latest` aggregates without grouping and so gives exactly one row per concern, even where
  // nobody has answered. Its text is null then, and the report's own text takes its place. The
  // search has to stand in this outer condition because the searched words exist only once
  // `latest` is computed.
  return db
    .select({
      // Not the report's text: it may be long, and there may be many.
      concern: {
        id: concern.id,
        anonymous: concern.anonymous,
        status: concern.status,
        lastEntryAt: concern.lastEntryAt,
        readByReporter: concern.readByReporter,
        reporterMayAnswer: concern.reporterMayAnswer,
      },
      categoryName,
      locationName,
      latestText: sql<string>`coalesce(${latest.text}, ${concern.text})`,
      latestEvent: latest.event,
      timeZone: project.timeZone,
    })
    .from(concern)
    .innerJoin(category, eq(category.id, concern.categoryId))
    .innerJoin(incidentLocation, eq(incidentLocation.id, concern.locationId))
    .innerJoin(project, eq(project.id, concern.projectId))
    .leftJoinLateral(latest, sql`true`)
    .where(and(ownConcerns(reporterId), words ? containsWords(latest.searched, words) : undefined));
}

/**
 * Notices are reached through the recipient row of the account, so one addressed to others is not
 * found, whatever `which` asks for. Without `which`, all of the account's notices come back.
 */
const noticesOf = (db: Db, accountId: number, which: SQL | undefined) =>
  db
    .select({ notice, readAt: noticeRecipient.readAt })
    .from(noticeRecipient)
    .innerJoin(notice, eq(notice.id, noticeRecipient.noticeId))
    .where(and(eq(noticeRecipient.accountId, accountId), which));

/**
 * Title and text are joined before the search, so both count as one text.
 */
export const inboxNotices = (db: Db, accountId: number, words?: string) =>
  noticesOf(
    db,
    accountId,
    words
      ? containsWords(sql`concat_ws(' ', ${notice.searchTitle}, ${notice.searchText})`, words)
      : undefined,
  );

/**
 * Undefined when the notice does not exist and also when it was not addressed to this account.
 */
export const noticeFor = async (db: Db, accountId: number, id: number) =>
  (await noticesOf(db, accountId, eq(notice.id, id)))[0]?.notice;

/**
 * Keeps the first time of reading: opened at 9:00 and again at 10:00, a notice stays read at 9:00.
 * For an account that is no recipient, no row matches and nothing changes.
 */
export const markNoticeRead = (db: Db, accountId: number, noticeId: number) =>
  db
    .update(noticeRecipient)
    .set({ readAt: sql`coalesce(${noticeRecipient.readAt}, now())` })
    .where(and(eq(noticeRecipient.accountId, accountId), eq(noticeRecipient.noticeId, noticeId)));
