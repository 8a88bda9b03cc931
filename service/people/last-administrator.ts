import { and, eq, inArray, sql } from "drizzle-orm";
import { rolePages } from "../../contract/people/roles";
import { type Db, isOneOf } from "../core/database";
import { lockRow } from "../core/records";
import { Refusal } from "../core/refusal";
import { isHeldBy } from "../requests/access";
import { client } from "../tables/clients";
import { menuEntry, role, roleMenu } from "../tables/menus";
import { account } from "../tables/people";

/**
 * Who can give rights back, and by what. A page that somebody holds alone does not replace the role: whoever has given
 * it to themselves could take it from all others.
 */
async function keysToRights(db: Db, clientId: number) {
  const held = db
    .select({ count: sql`count(distinct ${menuEntry.pageName})` })
    .from(menuEntry)
    .where(and(inArray(menuEntry.pageName, [...rolePages]), isHeldBy(account.id)));
  const holders = await db
    .select({ id: account.id, isOperator: account.isOperator })
    .from(account)
    .where(
      and(
        eq(account.clientId, clientId),
        eq(account.isAdmin, true),
        eq(account.active, true),
        eq(held, rolePages.length),
      ),
    );
  const roles = await db
    .select({ id: role.id })
    .from(role)
    .innerJoin(roleMenu, eq(roleMenu.roleId, role.id))
    .innerJoin(menuEntry, eq(menuEntry.id, roleMenu.menuId))
    .where(
      and(eq(role.clientId, clientId), eq(role.active, true), inArray(menuEntry.pageName, [...rolePages])),
    )
    .groupBy(role.id)
    .having(sql`count(distinct ${menuEntry.pageName}) = ${rolePages.length}`);
  return { holders, roles };
}

/** The operators who are still administrators there, and cannot reach the role pages any more. */
async function lockedOut(db: Db, operatorIds: number[], after: { id: number }[]) {
  const lost = operatorIds.filter((id) => !after.some((holder) => holder.id === id));
  if (lost.length === 0) return false;
  const isStill = and(isOneOf(account.id, lost), eq(account.isAdmin, true), eq(account.active, true));
  return (await db.$count(account, isStill)) > 0;
}

/** Makes others wait who change the client's people and rights, until the transaction ends. */
export const lockRights = (tx: Db, clientId: number) => lockRow(tx, client, clientId);

/**
 * A transaction that changes people or rights of a client, one at a time. It is undone if it takes away the last
 * active administrator who can open both role pages, or the last role that leads there: nobody could give that right
 * back. Nor does a change of roles lock an operator out.
 */
export const changeRights = <T>(db: Db, clientId: number, change: (tx: Db) => Promise<T>): Promise<T> =>
  db.transaction(async (tx) => {
    await lockRights(tx, clientId);
    const before = await keysToRights(tx, clientId);
    const result = await change(tx);
    const after = await keysToRights(tx, clientId);
    if (before.holders.length > 0 && after.holders.length === 0) throw lastAdministrator();
    if (before.roles.length > 0 && after.roles.length === 0) throw lastRole();
    const operators = before.holders.filter(({ isOperator }) => isOperator).map(({ id }) => id);
    if (await lockedOut(tx, operators, after.holders)) throw lastRole();
    return result;
  });

const lastAdministrator = () =>
  new Refusal(203, "One active administrator must keep the pages for roles and permissions.");

const lastRole = () =>
  new Refusal(
    203,
    "This role leads others to the pages for roles and permissions. It must keep them and stay active.",
  );
