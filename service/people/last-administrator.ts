import { and, eq, inArray, sql } from "drizzle-orm";
import { rolePages } from "../../contract/people/roles";
import type { Db } from "../core/database";
import { lockRow } from "../core/records";
import { Refusal } from "../core/refusal";
import { isHeldBy } from "../requests/access";
import { client } from "../tables/clients";
import { menuEntry } from "../tables/menus";
import { account } from "../tables/people";

async function canGrantRights(db: Db, clientId: number): Promise<boolean> {
  const held = db
    .select({ count: sql`count(distinct ${menuEntry.pageName})` })
    .from(menuEntry)
    .where(and(inArray(menuEntry.pageName, [...rolePages]), isHeldBy(account.id)));
  const found = await db
    .select({ id: account.id })
    .from(account)
    .where(
      and(
        eq(account.clientId, clientId),
        sql`${account.isAdmin}`,
        eq(account.active, true),
        eq(held, rolePages.length),
      ),
    )
    .limit(1);
  return found.length > 0;
}

/** Keeps others from changing the client's people and rights until the transaction ends. */
export const lockRights = (tx: Db, clientId: number) => lockRow(tx, client, clientId);

/**
 * A transaction that changes people or rights of a client, one at a time. It is undone if it takes away the last
 * active administrator who can open both role pages: nobody could give that right back.
 */
export const changeRights = <T>(db: Db, clientId: number, change: (tx: Db) => Promise<T>): Promise<T> =>
  db.transaction(async (tx) => {
    await lockRights(tx, clientId);
    const couldBefore = await canGrantRights(tx, clientId);
    const result = await change(tx);
    if (couldBefore && !(await canGrantRights(tx, clientId))) throw lastAdministrator();
    return result;
  });

const lastAdministrator = () =>
  new Refusal(203, "One active administrator must keep the pages for roles and permissions.");
