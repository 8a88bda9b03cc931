/*
 * Builds the conversation of one concern as a single union of report, entries, told events and,
 * for the reporter, responses. Each part selects the same columns in the same order, with blank
 * filling in what it lacks, and conversationRows joins authors, files, actions and editors to the
 * result. The concern id is a placeholder bound at execution. The SQL sets no order, so entriesOf
 * sorts the rows before it returns them. concernOfAttachment goes the other way, from a stored
 * file name to its concern.
 */
import { and, eq, isNull, type SQL, sql } from "drizzle-orm";
import { type AnyPgColumn, alias } from "drizzle-orm/pg-core";
import type { Db } from "../core/database";
import { prepared } from "../core/prepared";
import { shownLabel } from "../lookup-lists/shared";
import { project } from "../tables/clients";
import { concern, concernEntry, concernMove, concernResponse } from "../tables/concerns";
import { attachment } from "../tables/files";
import { reportAction } from "../tables/lookup-lists";
import { account, userType } from "../tables/people";
import { type ConcernEvent, escalated, isTold, toldEvent } from "./events";
import { shownReporterName } from "./shared";

/** What the reporter may read of a response's comment. */
export const sharedComment = sql<string>`case when ${concernResponse.commentShared} then ${concernResponse.comment} else '' end`;

/**
 * Goes by the same flag as sharedComment, so an unshared comment gives an empty string here too.
 */
export const searchedComment = sql<string>`case when ${concernResponse.commentShared} then ${concernResponse.searchComment} else '' end`;

export const isRecorded = isNull(concernResponse.deletedAt);

/**
 * The account table is joined twice in conversationRows, for the author and for the editor, so the
 * second needs its own name.
 */
const editor = alias(account, "editor");

type Side = "reporter" | "responder";

const isWanted = (concernId: AnyPgColumn) => eq(concernId, sql.placeholder("concernId"));

/** The columns that only some parts of a conversation have. */
const blank = {
  attachmentId: sql<number | null>`null::integer`.as("attachment_id"),
  actionId: sql<number | null>`null::integer`.as("action_id"),
  editedAt: sql`null::timestamptz`
    .mapWith(concernResponse.updatedAt)
    .as("edited_at") as SQL.Aliased<Date | null>,
  editorId: sql<number | null>`null::integer`.as("editor_id"),
  event: sql<ConcernEvent | null>`null::text`.as("event"),
};

/**
 * This part comes first in the union and therefore names its columns. Overwriting attachmentId
 * after the spread keeps its place among the keys, which matters because a union matches columns
 * by position.
 */
const reportPart = (db: Db) =>
  db
    .select({
      ...blank,
      id: sql<number>`0`.as("part_id"),
      side: sql<Side>`'reporter'`.as("side"),
      text: concern.text,
      createdAt: concern.createdAt,
      authorId: concern.reporterId,
      attachmentId: concern.attachmentId,
    })
    .from(concern)
    .where(isWanted(concern.id));

const entryPart = (db: Db) =>
  db
    .select({
      ...blank,
      id: concernEntry.id,
      side: concernEntry.side,
      text: concernEntry.text,
      createdAt: concernEntry.createdAt,
      authorId: concernEntry.authorId,
      attachmentId: concernEntry.attachmentId,
    })
    .from(concernEntry)
    .where(isWanted(concernEntry.concernId));

function eventPart(db: Db) {
  // By what happened, not by who did it: a responder may set aside an anonymous concern of their own.
  const byReporter = eq(concernMove.reason, escalated);
  // Ids become negative and odd here: move 7 gives -15, while response 7 gives -14 and entry 7
  // stays 7.
  return db
    .select({
      ...blank,
      // Entries, responses and events have ids of their own, and a page needs one for each.
      id: sql<number>`-2 * ${concernMove.id} - 1`,
      side: sql<Side>`case when ${byReporter} then 'reporter' else 'responder' end`,
      text: concernMove.comment,
      createdAt: concernMove.at,
      authorId: concernMove.byId,
      event: toldEvent,
    })
    .from(concernMove)
    .where(and(isWanted(concernMove.concernId), isTold));
}

/**
 * Takes the comment through sharedComment, so an unshared one arrives as an empty text while its
 * action and date still show. Deleted responses are left out.
 */
const responsePart = (db: Db) =>
  db
    .select({
      ...blank,
      id: sql<number>`-2 * ${concernResponse.id}`,
      side: sql<Side>`'responder'`,
      text: sharedComment,
      createdAt: concernResponse.createdAt,
      authorId: concernResponse.byId,
      actionId: concernResponse.actionId,
      editedAt: concernResponse.updatedAt,
      editorId: concernResponse.updatedById,
    })
    .from(concernResponse)
    .where(and(isWanted(concernResponse.concernId), isRecorded));

/**
 * The language and the kind of reader shape the SQL itself; only the concern id is bound later.
 * Attachment, action and editor are null in some parts, so they need left joins, or those rows
 * would vanish.
 */
const conversationRows = prepared((db, languageId: number, forReporter: boolean) => {
  const told = reportPart(db).unionAll(entryPart(db)).unionAll(eventPart(db));
  const part = (forReporter ? told.unionAll(responsePart(db)) : told).as("part");
  return db
    .select({
      id: part.id,
      side: part.side,
      text: part.text,
      createdAt: part.createdAt,
      event: part.event,
      editedAt: part.editedAt,
      storedName: attachment.storedName,
      authorName: sql<string>`case when ${part.side} = 'reporter' then ${shownReporterName(languageId)} else ${account.userName} end`,
      authorType: userType.code,
      action: sql<string>`coalesce(${shownLabel("action", reportAction, languageId)}, '')`,
      editorName: editor.userName,
      timeZone: project.timeZone,
    })
    .from(part)
    .innerJoin(concern, isWanted(concern.id))
    .innerJoin(project, eq(project.id, concern.projectId))
    .innerJoin(account, eq(account.id, part.authorId))
    .innerJoin(userType, eq(userType.id, account.userTypeId))
    .leftJoin(attachment, eq(attachment.id, part.attachmentId))
    .leftJoin(reportAction, eq(reportAction.id, part.actionId))
    .leftJoin(editor, eq(editor.id, part.editorId));
});

/**
 * The report itself, with the id 0, and then what was said and what happened after it, in the same order for everybody.
 * The reporter reads the recorded responses among it. Each row carries its project's time zone.
 */
export async function entriesOf(db: Db, concernId: number, languageId: number, forReporter: boolean) {
  const rows = await conversationRows(db, languageId, forReporter).execute({ concernId });
  const isReport = (row: { id: number }) => Number(row.id === 0);
  // What happened through a response follows it.
  const isEvent = (row: { event: unknown }) => Number(row.event !== null);
  // Times can be equal, so ties need rules: a response and the event it caused share a moment, and
  // the event goes second. Absolute values are compared last because negative ids fall as the
  // numbers grow: responses 7 and 8 are -14 and -16, and 7 must come first.
  return rows.sort(
    (a, b) =>
      isReport(b) - isReport(a) ||
      a.createdAt.getTime() - b.createdAt.getTime() ||
      isEvent(a) - isEvent(b) ||
      Math.abs(a.id) - Math.abs(b.id),
  );
}

/** The concern that an attachment belongs to. */
export async function concernOfAttachment(db: Db, storedName: string): Promise<number | undefined> {
  const [found] = await db
    .select({ ofReport: concern.id, ofEntry: concernEntry.concernId })
    .from(attachment)
    .leftJoin(concern, eq(concern.attachmentId, attachment.id))
    .leftJoin(concernEntry, eq(concernEntry.attachmentId, attachment.id))
    .where(eq(attachment.storedName, storedName));
  // A file hangs on a report or on an entry, and the left joins leave null for the other. An
  // unknown name, or a file on neither, gives undefined.
  return found?.ofReport ?? found?.ofEntry ?? undefined;
}
