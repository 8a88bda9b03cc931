import { and, eq, inArray, ne, or, sql } from "drizzle-orm";
import { type Db, intArray } from "../core/database";
import { Refusal } from "../core/refusal";
import { account, reportsTo, userTypeIds } from "../tables/people";

/** A condition on `account`: those whom the people of a client can report to. */
export const isSuperiorIn = (clientId: number) =>
  and(eq(account.clientId, clientId), eq(account.active, true), ne(account.userTypeId, userTypeIds.ST));

/** Whether one of these superiors is one of these people, or stands below one. */
export async function makesCircle(db: Db, accountIds: number[], superiorIds: number[]): Promise<boolean> {
  const above = sql`(with recursive above(id) as (
      select unnest(${intArray(superiorIds)})
      union select manager_id from ${reportsTo} join above on account_id = above.id)
    select id from above)`;
  const found = await db
    .select({ id: account.id })
    .from(account)
    .where(and(inArray(account.id, accountIds), sql`${account.id} in ${above}`));
  return found.length > 0;
}

/** Of people and their superiors: those who choose everybody on both sides would make others wait. */
const maxReports = 20_000;

export async function replaceSuperiors(tx: Db, accountIds: number[], superiorIds: number[]) {
  await tx.delete(reportsTo).where(inArray(reportsTo.accountId, accountIds));
  await tx
    .insert(reportsTo)
    .select(
      sql`select * from unnest(${intArray(superiorIds)}) manager, unnest(${intArray(accountIds)}) member`,
    );
}

/**
 * Checks and replaces whom these people report to. A superior who has become inactive since may stay. Whoever steps down may
 * come under a successor who has reported to them.
 */
export async function setSuperiors(
  tx: Db,
  clientId: number,
  accountIds: number[],
  superiorIds: number[],
  { stepsDown = false } = {},
) {
  if (accountIds.length * superiorIds.length > maxReports)
    throw new Refusal(400, "This is too much at once. Please choose fewer users or fewer superiors.", {
      messageKey: "refusal_manySuperiors",
    });
  if (stepsDown)
    await tx
      .delete(reportsTo)
      .where(and(inArray(reportsTo.managerId, accountIds), inArray(reportsTo.accountId, superiorIds)));
  const subordinates = tx.$count(
    reportsTo,
    and(eq(reportsTo.managerId, account.id), inArray(reportsTo.accountId, accountIds)),
  );
  const isAllowed = or(isSuperiorIn(clientId), eq(subordinates, accountIds.length));
  if ((await tx.$count(account, and(inArray(account.id, superiorIds), isAllowed))) < superiorIds.length)
    throw new Refusal(400, "Please choose an active team lead or manager of the same organization.", {
      messageKey: "refusal_superiors",
    });
  if (await makesCircle(tx, accountIds, superiorIds))
    throw new Refusal(400, "Nobody can report to themselves, or to somebody who reports to them.", {
      messageKey: "refusal_circle",
    });
  await replaceSuperiors(tx, accountIds, superiorIds);
}
