import { and, asc, eq } from "drizzle-orm";
import type { Db } from "../core/database";
import { client, project, projectGroup } from "../tables/clients";
import { accountProject } from "../tables/people";

export const ownClient = (db: Db, clientId: number) =>
  db.select({ clientId: client.id, clientName: client.name }).from(client).where(eq(client.id, clientId));

export const projectsOfClient = (db: Db, clientId: number) =>
  db
    .select({ projectId: project.id, projectName: project.name, clientId: project.clientId })
    .from(project)
    .where(and(eq(project.clientId, clientId), eq(project.active, true)))
    .orderBy(asc(project.id));

export const projectsOfMember = (db: Db, accountId: number) =>
  db
    .select({ projectId: project.id, projectName: project.name, clientId: project.clientId })
    .from(accountProject)
    .innerJoin(project, eq(project.id, accountProject.projectId))
    .where(and(eq(accountProject.accountId, accountId), eq(project.active, true)))
    .orderBy(asc(accountProject.position), asc(project.id));

export const groupsOfProject = (db: Db, projectId: number, clientId: number) =>
  db
    .select({
      projectGroupId: projectGroup.id,
      projectGroupName: projectGroup.name,
      htmlName: projectGroup.htmlName,
    })
    .from(projectGroup)
    .innerJoin(project, eq(project.id, projectGroup.projectId))
    .where(and(eq(projectGroup.projectId, projectId), eq(project.clientId, clientId)))
    .orderBy(asc(projectGroup.id));
