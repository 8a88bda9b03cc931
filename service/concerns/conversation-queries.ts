import { eq, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { prepared } from "../core/prepared";
import { project } from "../tables/clients";
import { concern, concernEntry } from "../tables/concerns";
import { attachment } from "../tables/files";
import { account, userType } from "../tables/people";
import { shownReporterName } from "./shared";

const conversationRows = prepared((db, languageId: number) => {
  const isWanted = eq(concern.id, sql.placeholder("concernId"));
  const ofProject = { timeZone: project.timeZone, allowsEscalation: project.allowsEscalation };
  const entries = db
    .select({
      id: concernEntry.id,
      side: concernEntry.side,
      text: concernEntry.text,
      createdAt: concernEntry.createdAt,
      storedName: attachment.storedName,
      authorName: sql<string>`case when ${concernEntry.side} = 'reporter' then ${shownReporterName(languageId)} else ${account.userName} end`,
      authorType: userType.code,
      ...ofProject,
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
      ...ofProject,
    })
    .from(concern)
    .innerJoin(project, eq(project.id, concern.projectId))
    .innerJoin(account, eq(account.id, concern.reporterId))
    .leftJoin(attachment, eq(attachment.id, concern.attachmentId))
    .where(isWanted);
  return entries.unionAll(report).orderBy(sql`1`);
});

/** The report itself, with the id 0, and then what was said after it. Each row carries its project's settings. */
export const entriesOf = (db: Db, concernId: number, languageId: number) =>
  conversationRows(db, languageId).execute({ concernId });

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
