import { and, asc, eq, inArray, sql } from "drizzle-orm";
import type { OfferedMenu } from "../../contract/people/roles";
import type { Db } from "../core/database";
import { notFound } from "../core/refusal";
import { isHeldBy } from "../requests/access";
import { accountMenu, menuEntry, module, roleMenu } from "../tables/menus";

export const modules = (db: Db) =>
  db.select({ managerId: module.id, managerName: module.name }).from(module).orderBy(asc(module.position));

export const menusOfModule = (db: Db, moduleId: number): Promise<OfferedMenu[]> =>
  db
    .select({
      menuId: menuEntry.id,
      menuName: menuEntry.name,
      parentMenuId: sql<number>`coalesce(${menuEntry.parentId}, 0)`,
    })
    .from(menuEntry)
    .where(and(eq(menuEntry.moduleId, moduleId), eq(menuEntry.active, true)))
    .orderBy(asc(menuEntry.position), asc(menuEntry.id));

export async function menusHeld(db: Db, accountId: number, moduleId: number): Promise<number[]> {
  const held = await db
    .select({ id: menuEntry.id })
    .from(menuEntry)
    .where(and(eq(menuEntry.moduleId, moduleId), isHeldBy(accountId)))
    .orderBy(asc(menuEntry.id));
  return held.map(({ id }) => id);
}

/** A folder is granted exactly when something in it is: otherwise a page would answer that no menu shows. */
async function choose(db: Db, moduleId: number, ticked: number[]) {
  const offered = await menusOfModule(db, moduleId);
  const all = offered.map(({ menuId }) => menuId);
  if (all.length === 0 || !ticked.every((id) => all.includes(id))) throw notFound();
  const inside = (id: number) =>
    offered.filter(({ parentMenuId }) => parentMenuId === id).map(({ menuId }) => menuId);
  const chosen = all.filter((id) =>
    (inside(id).length > 0 ? inside(id) : [id]).some((leaf) => ticked.includes(leaf)),
  );
  return { all, chosen, inside };
}

export async function setRoleMenus(tx: Db, roleId: number, moduleId: number, ticked: number[]) {
  const { all, chosen } = await choose(tx, moduleId, ticked);
  await tx.delete(roleMenu).where(and(eq(roleMenu.roleId, roleId), inArray(roleMenu.menuId, all)));
  if (chosen.length > 0) await tx.insert(roleMenu).values(chosen.map((menuId) => ({ roleId, menuId })));
}

/** Only the differences from the person's roles are kept, so that a later change of a role still reaches the person. */
export async function setOwnMenus(tx: Db, accountId: number, moduleId: number, ticked: number[]) {
  const { all, chosen, inside } = await choose(tx, moduleId, ticked);
  await tx
    .delete(accountMenu)
    .where(and(eq(accountMenu.accountId, accountId), inArray(accountMenu.menuId, all)));
  const byRole = await menusHeld(tx, accountId, moduleId);
  const isExtra = (id: number) => chosen.includes(id) && !byRole.includes(id);
  const differences = all
    // The folder of an extra entry is granted too, in case the role loses it.
    .filter((id) => chosen.includes(id) !== byRole.includes(id) || inside(id).some(isExtra))
    .map((menuId) => ({ accountId, menuId, granted: chosen.includes(menuId) }));
  if (differences.length > 0) await tx.insert(accountMenu).values(differences);
}
