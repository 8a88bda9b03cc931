import { and, asc, count, desc, eq, inArray, isNull, type SQL, sql } from "drizzle-orm";
import { shownReporterName } from "../core/concern-access";
import type { Db } from "../core/database";
import { shownLabel } from "../core/labels";
import { type ConcernStatus, concern, concernEntry, concernResponse } from "../tables/concerns";
import { attachment } from "../tables/files";
import { category, incidentLocation, reportAction } from "../tables/lookups";
import { project } from "../tables/organisation";
import { account, accountProject, reportsTo, userType } from "../tables/people";

/** Positions in a list, counted from 1, both included. */
export interface Range {
  from: number;
  to: number;
}

const columns = (languageId: number) => ({
  concern,
  reporterName: shownReporterName,
  categoryType: category.type,
  categoryName: shownLabel("category", category, languageId),
  locationName: shownLabel("location", incidentLocation, languageId),
  projectName: project.name,
  timeZone: project.timeZone,
  storedName: attachment.storedName,
  hasConversation: sql<boolean>`exists (select 1 from ${concernEntry} where ${concernEntry.concernId} = ${concern.id})`,
});

export const worklist = (db: Db, which: SQL | undefined, { from, to }: Range, languageId: number) =>
  db
    .select(columns(languageId))
    .from(concern)
    .innerJoin(account, eq(account.id, concern.reporterId))
    .innerJoin(category, eq(category.id, concern.categoryId))
    .innerJoin(incidentLocation, eq(incidentLocation.id, concern.locationId))
    .innerJoin(project, eq(project.id, concern.projectId))
    .leftJoin(attachment, eq(attachment.id, concern.attachmentId))
    .where(which)
    .orderBy(desc(concern.createdAt), desc(concern.id))
    .limit(Math.max(0, to - from + 1))
    .offset(Math.max(0, from - 1));

export type WorklistRow = Awaited<ReturnType<typeof worklist>>[number];

export async function statusCounts(db: Db, which: SQL | undefined): Promise<Record<ConcernStatus, number>> {
  const rows = await db
    .select({ status: concern.status, count: count() })
    .from(concern)
    .innerJoin(category, eq(category.id, concern.categoryId))
    .innerJoin(account, eq(account.id, concern.reporterId))
    .where(which)
    .groupBy(concern.status);
  return {
    New: 0,
    Pending: 0,
    Closed: 0,
    Junk: 0,
    ...Object.fromEntries(rows.map((row) => [row.status, row.count])),
  };
}

/** The projects whose concerns reach a responder's inbox. */
export const projectsOfInbox = async (db: Db, accountId: number) =>
  (
    await db
      .select({ id: accountProject.projectId })
      .from(accountProject)
      .where(eq(accountProject.accountId, accountId))
  ).map((row) => row.id);

/** The responders who report to a manager, with a project in common with the wanted ones. */
export const reportingResponders = (db: Db, managerId: number, projects: number[]) =>
  db
    .selectDistinct({ reportToId: account.id, reportToName: account.userName })
    .from(reportsTo)
    .innerJoin(account, eq(account.id, reportsTo.accountId))
    .innerJoin(userType, eq(userType.id, account.userTypeId))
    .innerJoin(accountProject, eq(accountProject.accountId, account.id))
    .where(
      and(
        eq(reportsTo.managerId, managerId),
        eq(account.active, true),
        inArray(userType.code, ["TH", "HM"]),
        inArray(accountProject.projectId, projects),
      ),
    )
    .orderBy(asc(account.userName), asc(account.id));

export const responseActions = (db: Db, clientId: number, languageId: number) =>
  db
    .select({
      name: reportAction.name,
      aliaseName: shownLabel("action", reportAction, languageId),
      closes: reportAction.closes,
    })
    .from(reportAction)
    .where(and(eq(reportAction.clientId, clientId), eq(reportAction.active, true)))
    .orderBy(sql`${reportAction.sequence} asc nulls last`, asc(reportAction.id));

export async function actionByName(db: Db, clientId: number, name: string) {
  const [found] = await db
    .select()
    .from(reportAction)
    .where(and(eq(reportAction.clientId, clientId), eq(reportAction.name, name)));
  return found;
}

export const responsesOf = (db: Db, concernId: number, languageId: number, { from, to }: Range) =>
  db
    .select({
      response: concernResponse,
      actionName: reportAction.name,
      actionText: shownLabel("action", reportAction, languageId),
      byName: account.userName,
      updatedByName: sql<string>`(select user_name from account where id = ${concernResponse.updatedById})`,
    })
    .from(concernResponse)
    .innerJoin(reportAction, eq(reportAction.id, concernResponse.actionId))
    .innerJoin(account, eq(account.id, concernResponse.byId))
    .where(and(eq(concernResponse.concernId, concernId), isNull(concernResponse.deletedAt)))
    .orderBy(desc(concernResponse.createdAt), desc(concernResponse.id))
    .limit(Math.max(0, to - from + 1))
    .offset(Math.max(0, from - 1));

export const projectById = async (db: Db, id: number) =>
  (await db.select().from(project).where(eq(project.id, id)))[0];

export const projectsWithCounts = (db: Db, projects: number[]) =>
  db
    .select({
      projectId: project.id,
      projectName: project.name,
      voxtrelCount: sql<number>`(select count(*)::int from ${concern} where ${concern.projectId} = ${project.id})`,
    })
    .from(project)
    .where(and(inArray(project.id, projects), eq(project.active, true)))
    .orderBy(asc(project.name), asc(project.id));

export const searchCategories = (db: Db, clientId: number, languageId: number) => {
  const name = shownLabel("category", category, languageId);
  return db
    .select({ id: category.id, name })
    .from(category)
    .where(eq(category.clientId, clientId))
    .orderBy(asc(name));
};

export const searchLocations = (db: Db, clientId: number, languageId: number) => {
  const name = shownLabel("location", incidentLocation, languageId);
  return db
    .select({ id: incidentLocation.id, name })
    .from(incidentLocation)
    .where(eq(incidentLocation.clientId, clientId))
    .orderBy(asc(name));
};
