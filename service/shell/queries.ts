import { and, desc, eq, inArray } from "drizzle-orm";
import type { Db } from "../core/database";
import { feedback } from "../tables/menus";
import { project, projectGroup } from "../tables/organisation";
import { account } from "../tables/people";
import { labelSet } from "../tables/sessions";

export async function ownDetails(db: Db, accountId: number) {
  const [found] = await db
    .select({
      userName: account.userName,
      loginName: account.loginName,
      emailId: account.emailId,
      notificationMobile: account.notificationMobile,
    })
    .from(account)
    .where(eq(account.id, accountId));
  return found;
}

/** The screen texts of a language, or the English ones where it has none. */
export async function labelsOf(db: Db, languageId: number): Promise<Record<string, unknown>> {
  const [found] = await db
    .select({ labels: labelSet.labels })
    .from(labelSet)
    .where(inArray(labelSet.languageId, [languageId, 1]))
    .orderBy(desc(eq(labelSet.languageId, languageId)))
    .limit(1);
  return found?.labels ?? {};
}

export const saveFeedback = (db: Db, values: typeof feedback.$inferInsert) =>
  db.insert(feedback).values(values);

export async function hasProjectGroup(db: Db, clientId: number, projectId: number, groupId: number) {
  const found = await db
    .select({ id: projectGroup.id })
    .from(projectGroup)
    .innerJoin(project, eq(project.id, projectGroup.projectId))
    .where(and(eq(projectGroup.id, groupId), eq(project.id, projectId), eq(project.clientId, clientId)));
  return found.length > 0;
}
