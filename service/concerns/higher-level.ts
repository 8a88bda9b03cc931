import { and, desc, eq, inArray, ne, or } from "drizzle-orm";
import type { Db } from "../core/database";
import { type Concern, concernMove } from "../tables/concerns";
import { account, accountProject, reportsTo, userType, userTypeIds } from "../tables/people";

/**
 * Who is asked when a reporter wants a higher level: the organisation's administrators, and the managers to whom the
 * project's team leads report.
 */
export function higherLevel(db: Db, { clientId, projectId }: Pick<Concern, "clientId" | "projectId">) {
  const managers = db
    .select({ id: reportsTo.managerId })
    .from(reportsTo)
    .innerJoin(accountProject, eq(accountProject.accountId, reportsTo.accountId))
    .innerJoin(account, eq(account.id, reportsTo.accountId))
    .innerJoin(userType, eq(userType.id, account.userTypeId))
    .where(and(eq(accountProject.projectId, projectId), eq(account.active, true), eq(userType.code, "TH")));
  return db
    .select({
      id: account.id,
      languageId: account.languageId,
      emailId: account.emailId,
    })
    .from(account)
    .where(
      and(
        eq(account.clientId, clientId),
        eq(account.active, true),
        // They see praise alone.
        eq(account.isStakeholder, false),
        // Who was their manager still has them in "Report To".
        ne(account.userTypeId, userTypeIds.ST),
        or(eq(account.isAdmin, true), inArray(account.id, managers)),
      ),
    );
}

export async function isSettledByHigherLevel(db: Db, concern: Concern): Promise<boolean> {
  const [last] = await db
    .select({ byId: concernMove.byId })
    .from(concernMove)
    .where(eq(concernMove.concernId, concern.id))
    .orderBy(desc(concernMove.id))
    .limit(1);
  const asked = await higherLevel(db, concern);
  return asked.some(({ id }) => id === last?.byId);
}
