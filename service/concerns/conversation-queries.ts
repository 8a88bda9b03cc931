import { and, eq, inArray, isNull, or, type SQL, sql } from "drizzle-orm";
import { alias } from "drizzle-orm/pg-core";
import type { Db } from "../core/database";
import { prepared } from "../core/prepared";
import { shownLabel } from "../lookup-lists/shared";
import { project } from "../tables/clients";
import { concern, concernEntry, concernMove, concernResponse } from "../tables/concerns";
import { attachment } from "../tables/files";
import { reportAction } from "../tables/lookup-lists";
import { account, userType } from "../tables/people";
import { escalated } from "./progress";
import { shownReporterName } from "./shared";

/** What the reporter may read of a response's comment. */
export const sharedComment = sql<string>`case when ${concernResponse.commentShared} then ${concernResponse.comment} else '' end`;

export const isRecorded = isNull(concernResponse.deletedAt);

const editor = alias(account, "editor");

/** What happened to a concern and is told in its conversation, though nobody wrote anything. */
export type ConcernEvent = "escalated" | "Junk" | "Closed";

/** The entry after it, if any: what responders took back themselves is not told. */
const nextReason = sql`(select later.reason from ${concernMove} later
  where later.concern_id = ${concernMove.concernId} and later.id > ${concernMove.id} order by later.id limit 1)`;

const isTold = or(
  eq(concernMove.reason, escalated),
  and(inArray(concernMove.to, ["Junk", "Closed"]), sql`coalesce(${nextReason}, ${escalated}) = ${escalated}`),
);

const conversationRows = prepared((db, languageId: number, forReporter: boolean) => {
  const isWanted = eq(concern.id, sql.placeholder("concernId"));
  const writtenAlone = {
    action: sql<string>`''`,
    editedAt: sql`null::timestamptz`.mapWith(concernResponse.updatedAt) as SQL<Date | null>,
    editorName: sql<string | null>`null::text`,
    event: sql<ConcernEvent | null>`null::text`,
  };
  const entries = db
    .select({
      id: concernEntry.id,
      side: concernEntry.side,
      text: concernEntry.text,
      createdAt: concernEntry.createdAt,
      storedName: attachment.storedName,
      authorName: sql<string>`case when ${concernEntry.side} = 'reporter' then ${shownReporterName(languageId)} else ${account.userName} end`,
      authorType: userType.code,
      ...writtenAlone,
      timeZone: project.timeZone,
    })
    .from(concernEntry)
    .innerJoin(concern, eq(concern.id, concernEntry.concernId))
    .innerJoin(project, eq(project.id, concern.projectId))
    .innerJoin(account, eq(account.id, concernEntry.authorId))
    .innerJoin(userType, eq(userType.id, account.userTypeId))
    .leftJoin(attachment, eq(attachment.id, concernEntry.attachmentId))
    .where(isWanted);
  const report = db
    .select({
      id: sql<number>`0`,
      side: sql<"reporter">`'reporter'`,
      text: concern.text,
      createdAt: concern.createdAt,
      storedName: attachment.storedName,
      authorName: shownReporterName(languageId),
      authorType: sql<string>`'ST'`,
      ...writtenAlone,
      timeZone: project.timeZone,
    })
    .from(concern)
    .innerJoin(project, eq(project.id, concern.projectId))
    .innerJoin(account, eq(account.id, concern.reporterId))
    .leftJoin(attachment, eq(attachment.id, concern.attachmentId))
    .where(isWanted);
  // By what happened, not by who did it: a responder may set aside an anonymous concern of their own.
  const byReporter = eq(concernMove.reason, escalated);
  const events = db
    .select({
      // Entries, responses and events have ids of their own, and a page needs one for each.
      id: sql<number>`-2 * ${concernMove.id} - 1`,
      side: sql<"reporter" | "responder">`case when ${byReporter} then 'reporter' else 'responder' end`,
      text: concernMove.comment,
      createdAt: concernMove.at,
      storedName: sql<string | null>`null::text`,
      authorName: sql<string>`case when ${byReporter} then ${shownReporterName(languageId)} else ${account.userName} end`,
      authorType: userType.code,
      ...writtenAlone,
      event: sql<ConcernEvent>`case when ${byReporter} then ${escalated} else ${concernMove.to} end`,
      timeZone: project.timeZone,
    })
    .from(concernMove)
    .innerJoin(concern, eq(concern.id, concernMove.concernId))
    .innerJoin(project, eq(project.id, concern.projectId))
    .innerJoin(account, eq(account.id, concernMove.byId))
    .innerJoin(userType, eq(userType.id, account.userTypeId))
    .where(and(isWanted, isTold));
  const said = entries.unionAll(report).unionAll(events);
  if (!forReporter) return said;
  const responses = db
    .select({
      id: sql<number>`-2 * ${concernResponse.id}`,
      side: sql<"responder">`'responder'`,
      text: sharedComment,
      createdAt: concernResponse.createdAt,
      storedName: sql<string | null>`null::text`,
      authorName: account.userName,
      authorType: userType.code,
      action: shownLabel("action", reportAction, languageId),
      editedAt: sql`${concernResponse.updatedAt}`.mapWith(concernResponse.updatedAt) as SQL<Date | null>,
      editorName: sql<string | null>`${editor.userName}`,
      event: sql<ConcernEvent | null>`null::text`,
      timeZone: project.timeZone,
    })
    .from(concernResponse)
    .innerJoin(concern, eq(concern.id, concernResponse.concernId))
    .innerJoin(project, eq(project.id, concern.projectId))
    .innerJoin(reportAction, eq(reportAction.id, concernResponse.actionId))
    .innerJoin(account, eq(account.id, concernResponse.byId))
    .innerJoin(userType, eq(userType.id, account.userTypeId))
    .leftJoin(editor, eq(editor.id, concernResponse.updatedById))
    .where(and(isWanted, isRecorded));
  return said.unionAll(responses);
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
  return found?.ofReport ?? found?.ofEntry ?? undefined;
}
