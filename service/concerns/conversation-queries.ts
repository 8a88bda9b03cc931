import { and, eq, isNull, type SQL, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { prepared } from "../core/prepared";
import { shownLabel } from "../lookup-lists/shared";
import { project } from "../tables/clients";
import { concern, concernEntry, concernResponse } from "../tables/concerns";
import { attachment } from "../tables/files";
import { reportAction } from "../tables/lookup-lists";
import { account, userType } from "../tables/people";
import { shownReporterName } from "./shared";

/** What the reporter may read of a response's comment. */
export const sharedComment = sql<string>`case when ${concernResponse.commentShared} then ${concernResponse.comment} else '' end`;

export const isRecorded = isNull(concernResponse.deletedAt);

const conversationRows = prepared((db, languageId: number, withResponses: boolean) => {
  const isWanted = eq(concern.id, sql.placeholder("concernId"));
  const noResponse = {
    action: sql<string>`''`,
    editedAt: sql`null::timestamptz`.mapWith(concernResponse.updatedAt) as SQL<Date | null>,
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
      ...noResponse,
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
      ...noResponse,
      timeZone: project.timeZone,
    })
    .from(concern)
    .innerJoin(project, eq(project.id, concern.projectId))
    .innerJoin(account, eq(account.id, concern.reporterId))
    .leftJoin(attachment, eq(attachment.id, concern.attachmentId))
    .where(isWanted);
  const said = entries.unionAll(report);
  if (!withResponses) return said.orderBy(sql`1`);
  const responses = db
    .select({
      // Entries have ids of their own, so that a response needs one that no entry has.
      id: sql<number>`-${concernResponse.id}`,
      side: sql<"responder">`'responder'`,
      text: sharedComment,
      createdAt: concernResponse.createdAt,
      storedName: sql<string | null>`null::text`,
      authorName: account.userName,
      authorType: userType.code,
      action: shownLabel("action", reportAction, languageId),
      editedAt: concernResponse.updatedAt,
      timeZone: project.timeZone,
    })
    .from(concernResponse)
    .innerJoin(concern, eq(concern.id, concernResponse.concernId))
    .innerJoin(project, eq(project.id, concern.projectId))
    .innerJoin(reportAction, eq(reportAction.id, concernResponse.actionId))
    .innerJoin(account, eq(account.id, concernResponse.byId))
    .innerJoin(userType, eq(userType.id, account.userTypeId))
    .where(and(isWanted, isRecorded));
  return said.unionAll(responses).orderBy(sql`1`);
});

/** The report itself, with the id 0, and then what was said after it. Each row carries its project's time zone. */
export const entriesOf = (db: Db, concernId: number, languageId: number) =>
  conversationRows(db, languageId, false).execute({ concernId });

/** The same with the recorded responses, each in its place in time: what the reporter reads. */
export async function entriesForReporter(db: Db, concernId: number, languageId: number) {
  const rows = await conversationRows(db, languageId, true).execute({ concernId });
  const isReport = (row: { id: number }) => Number(row.id === 0);
  return rows.sort(
    (a, b) => isReport(b) - isReport(a) || a.createdAt.getTime() - b.createdAt.getTime() || a.id - b.id,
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
