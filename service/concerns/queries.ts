import {
  and,
  asc,
  count,
  desc,
  eq,
  exists,
  gte,
  ilike,
  isNull,
  lte,
  or,
  type Placeholder,
  type SQL,
  sql,
} from "drizzle-orm";
import type { Caller } from "../core/caller";
import { type Db, single } from "../core/database";
import { prepared } from "../core/prepared";
import { containing } from "../core/text";
import { isMeantFor, shownLabel } from "../lookup-lists/shared";
import { project } from "../tables/clients";
import { concern, concernEntry, holidayNotice, notice, noticeRecipient } from "../tables/concerns";
import { attachment } from "../tables/files";
import { category, incidentLocation } from "../tables/lookup-lists";
import { account, accountProject, person, userType } from "../tables/people";
import { shownReporterName } from "./shared";

const isOfferedTo = ({ clientId, userTypeCode }: Caller) =>
  and(eq(category.clientId, clientId), eq(category.active, true), isMeantFor(userTypeCode));

export const categories = (db: Db, caller: Caller, languageId: number) =>
  db
    .select({
      id: category.id,
      name: shownLabel("category", category, languageId),
      categoryType: category.type,
    })
    .from(category)
    .where(isOfferedTo(caller))
    .orderBy(asc(category.id));

export const locations = (db: Db, clientId: number, languageId: number) =>
  db
    .select({ id: incidentLocation.id, name: shownLabel("location", incidentLocation, languageId) })
    .from(incidentLocation)
    .where(and(eq(incidentLocation.clientId, clientId), eq(incidentLocation.active, true)))
    .orderBy(asc(incidentLocation.id));

export const personsOf = (db: Db, accountId: number) =>
  db
    .select({ poiId: person.id, firstName: person.firstName, lastName: person.lastName })
    .from(person)
    .where(eq(person.accountId, accountId));

/** The project that a page names, if it is open to this person; else the person's own. */
function wantedOrOwnProject(db: Db, caller: Caller, wanted: number | Placeholder) {
  const isMember = exists(
    db
      .select({ id: accountProject.projectId })
      .from(accountProject)
      .where(and(eq(accountProject.accountId, caller.userId), eq(accountProject.projectId, project.id))),
  );
  const isOpen = caller.isAdmin ? eq(project.clientId, caller.clientId) : isMember;
  return db
    .select({ id: project.id, timeZone: project.timeZone })
    .from(project)
    .where(or(and(eq(project.id, wanted), isOpen), eq(project.id, caller.projectId)))
    .orderBy(desc(eq(project.id, wanted)))
    .limit(1);
}

export const chosenProject = async (db: Db, caller: Caller, wanted: number) =>
  single(await wantedOrOwnProject(db, caller, wanted));

const choiceRows = prepared((db, caller: Caller) => {
  const chosen = wantedOrOwnProject(db, caller, sql.placeholder("projectId")).as("chosen");
  const offeredPair = db
    .select({ id: category.id })
    .from(category)
    .innerJoin(incidentLocation, eq(incidentLocation.clientId, category.clientId))
    .where(
      and(
        isOfferedTo(caller),
        eq(category.id, sql.placeholder("categoryId")),
        eq(incidentLocation.id, sql.placeholder("locationId")),
        eq(incidentLocation.active, true),
      ),
    );
  const isNamedPerson = eq(sql`${person.id}::text`, sql.placeholder("poiId"));
  return db
    .select({ projectId: chosen.id, personId: person.id, isOffered: exists(offeredPair).mapWith(Boolean) })
    .from(chosen)
    .leftJoin(person, and(eq(person.accountId, caller.userId), isNamedPerson));
});

type Choices = { projectId: number; poiId: string; categoryId: number; locationId: number };

/** What counts of a reporter's choices: the project, the own person, and whether both list entries are offered. */
export const checkChoices = async (db: Db, caller: Caller, choices: Choices) =>
  single(await choiceRows(db, caller).execute(choices));

const oneProject = prepared((db) =>
  db
    .select()
    .from(project)
    .where(eq(project.id, sql.placeholder("id"))),
);

export async function projectById(db: Db, id: number) {
  const [found] = await oneProject(db).execute({ id });
  if (!found) throw new Error(`There is no project ${id}.`);
  return found;
}

/** Keeps others from changing the concern until the transaction ends. */
export const lock = (tx: Db, concernId: number) =>
  tx.select({ id: concern.id }).from(concern).where(eq(concern.id, concernId)).for("update");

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

/** Who is asked when a reporter wants a higher level: the organisation's supervisors and administrators. */
export const higherLevel = (db: Db, clientId: number) =>
  db
    .select({ emailId: account.emailId, languageId: account.languageId })
    .from(account)
    .where(
      and(
        eq(account.clientId, clientId),
        eq(account.active, true),
        or(eq(account.isAdmin, true), eq(account.isSupervisor, true)),
      ),
    );

export async function noticeOfDay(db: Db, projectId: number, day: string) {
  const [found] = await db
    .select({ message: holidayNotice.message })
    .from(holidayNotice)
    .where(
      and(
        eq(holidayNotice.projectId, projectId),
        eq(holidayNotice.active, true),
        lte(holidayNotice.startDate, day),
        gte(holidayNotice.endDate, day),
      ),
    )
    .orderBy(desc(holidayNotice.startDate), desc(holidayNotice.id))
    .limit(1);
  return found?.message;
}

const readMark = prepared((db, readBy: "readByReporter" | "readByResponder") =>
  db
    .update(concern)
    .set({ [readBy]: true })
    .where(eq(concern.id, sql.placeholder("id"))),
);
export const markRead = (db: Db, id: number, readBy: Parameters<typeof readMark>[1]) =>
  readMark(db, readBy).execute({ id });

export const change = (db: Db, concernId: number, values: Partial<typeof concern.$inferInsert>) =>
  db.update(concern).set(values).where(eq(concern.id, concernId));
