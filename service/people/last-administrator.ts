import { and, eq, inArray, sql } from "drizzle-orm";
import { rolePages } from "../../contract/people/roles";
import type { Db } from "../core/database";
import { lockRow } from "../core/records";
import { Refusal } from "../core/refusal";
import { isHeldBy } from "../requests/access";
import { client } from "../tables/clients";
import { menuEntry } from "../tables/menus";
import { account } from "../tables/people";

/** Whether an active administrator can open both role pages, and so give rights back. */
async function canRestoreRights(db: Db, clientId: number) {
  const held = db
    .select({ count: sql`count(distinct ${menuEntry.pageName})` })
    .from(menuEntry)
    .where(and(inArray(menuEntry.pageName, [...rolePages]), isHeldBy(account.id)));
  const isAdministrator = and(eq(account.isAdmin, true), eq(account.active, true));
  const which = and(eq(account.clientId, clientId), isAdministrator, eq(held, rolePages.length));
  return (await db.$count(account, which)) > 0;
}

/** Makes others wait who change the client's people and rights, until the transaction ends. */
export const lockRights = (tx: Db, clientId: number) => lockRow(tx, client, clientId);

/**
 * A transaction that changes people or rights of a client, one at a time. It is undone if nobody is left who could give
 * rights back.
 */
export const changeRights = <T>(db: Db, clientId: number, change: (tx: Db) => Promise<T>): Promise<T> =>
  db.transaction(async (tx) => {
    await lockRights(tx, clientId);
    const couldBefore = await canRestoreRights(tx, clientId);
    const result = await change(tx);
    if (couldBefore && !(await canRestoreRights(tx, clientId)))
      throw new Refusal(400, "One active administrator must keep the pages for roles and permissions.", {
        messageKey: "people_lastAdministrator",
      });
    return result;
  });
