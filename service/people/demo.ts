import { and, asc, eq, inArray, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { department } from "../tables/lookup-lists";
import { account, person, reportsTo } from "../tables/people";
import { userTypeIds } from "./members";

const women = "Mara Helen Priya Ines Noor Amara Lucia Aisha Greta Lena".split(" ");
/** Whom the reporters of each project report to. */
const superiors = { 21: 104, 22: 103, 23: 111, 24: 113, 25: 117 };

/** Gives the demo's people what the edit form asks for: a gender, a department and a superior. */
export async function completeDemoPeople(db: Db) {
  const departments = db
    .select({ ids: sql`array_agg(${department.id} order by ${asc(department.id)})` })
    .from(department)
    .where(eq(department.clientId, person.clientId));
  await db
    .update(person)
    .set({
      gender: sql`case when ${inArray(person.firstName, women)} then 'F' else 'M' end`,
      departmentId: sql`(${departments})[1 + ${person.accountId} % cardinality(${departments})]`,
    })
    .where(sql`${person.accountId} is not null and ${person.departmentId} is null`);
  for (const [projectId, managerId] of Object.entries(superiors))
    await db
      .insert(reportsTo)
      .select(
        db
          .select({ managerId: sql<number>`${managerId}::int`.as("manager_id"), accountId: account.id })
          .from(account)
          .where(and(eq(account.projectId, Number(projectId)), eq(account.userTypeId, userTypeIds.ST))),
      )
      .onConflictDoNothing();
}
