import { and, asc, eq, inArray, not, sql } from "drizzle-orm";
import { type LeastRole, leastRoles, type MenuPage } from "../../contract/pages";
import type { OfferedMenu, Ticks } from "../../contract/people/roles";
import type { Db } from "../core/database";
import { parseIds } from "../core/records";
import { notFound } from "../core/refusal";
import { isHeldBy } from "../requests/access";
import { changedBy, type SentForm } from "../requests/forms";
import { accountMenu, defaultMenu, menuEntry, module, roleMenu } from "../tables/menus";

export const modules = (db: Db) =>
  db.select({ managerId: module.id, managerName: module.name }).from(module).orderBy(asc(module.position));

const fromLeastToMost = [
  "signedIn",
  "employee",
  "responder",
  "manager",
  "admin",
] as const satisfies LeastRole[];

export async function menusOfModule(db: Db, moduleId: number): Promise<OfferedMenu[]> {
  const entries = await db
    .select({
      menuId: menuEntry.id,
      menuName: menuEntry.name,
      parentMenuId: sql<number>`coalesce(${menuEntry.parentId}, 0)`,
      pageName: menuEntry.pageName,
    })
    .from(menuEntry)
    .where(and(eq(menuEntry.moduleId, moduleId), eq(menuEntry.active, true)))
    .orderBy(asc(menuEntry.position), asc(menuEntry.id));
  return entries.map(({ pageName, ...entry }) => {
    const pages = pageName
      ? [pageName]
      : entries.filter((inside) => inside.parentMenuId === entry.menuId).map((inside) => inside.pageName);
    const needed = pages.map((page) => leastRoles[page as MenuPage]);
    return { ...entry, leastRole: fromLeastToMost.find((role) => needed.includes(role)) ?? "signedIn" };
  });
}

async function menusHeld(db: Db, accountId: number, moduleId: number): Promise<number[]> {
  const held = await db
    .select({ id: menuEntry.id })
    .from(menuEntry)
    .where(and(eq(menuEntry.moduleId, moduleId), isHeldBy(accountId)));
  return held.map(({ id }) => id);
}

/**
 * The ticked entries that work for holders of these roles. A folder is granted exactly when something in it is:
 * otherwise a page would answer that no menu shows.
 */
async function choose(db: Db, moduleId: number, ticked: number[], roles: LeastRole[] = fromLeastToMost) {
  const offered = await menusOfModule(db, moduleId);
  const all = offered.map(({ menuId }) => menuId);
  if (all.length === 0 || !ticked.every((id) => all.includes(id))) throw notFound();
  const open = offered.filter(({ leastRole }) => roles.includes(leastRole)).map(({ menuId }) => menuId);
  const inside = (id: number) =>
    offered.filter(({ parentMenuId }) => parentMenuId === id).map(({ menuId }) => menuId);
  const chosen = open.filter((id) =>
    (inside(id).length > 0 ? inside(id) : [id]).some((leaf) => open.includes(leaf) && ticked.includes(leaf)),
  );
  return { open, chosen, inside };
}

/** The entries that a person holds and can use. */
export const menusInUse = async (db: Db, accountId: number, moduleId: number, roles: LeastRole[]) =>
  (await choose(db, moduleId, await menusHeld(db, accountId, moduleId), roles)).chosen.sort((a, b) => a - b);

type SentTicks = Ticks & SentForm;
const ticksForm = { valuesOf: ({ assignedMenus }: Ticks) => ({ ticked: parseIds(assignedMenus) }) };

/** The stored ticks with those that a form has changed. */
const ticksAfter = (sent: SentTicks, stored: number[]) =>
  changedBy<SentTicks, { ticked: number[] }>({ ticked: stored }, sent, ticksForm).ticked ?? stored;

export async function setRoleMenus(tx: Db, roleId: number, ticks: SentTicks) {
  const stored = await tx
    .select({ id: menuEntry.id })
    .from(roleMenu)
    .innerJoin(menuEntry, eq(menuEntry.id, roleMenu.menuId))
    .where(and(eq(roleMenu.roleId, roleId), eq(menuEntry.moduleId, ticks.managerId), menuEntry.active));
  const ticked = ticksAfter(
    ticks,
    stored.map(({ id }) => id),
  );
  const { open, chosen } = await choose(tx, ticks.managerId, ticked);
  await tx.delete(roleMenu).where(and(eq(roleMenu.roleId, roleId), inArray(roleMenu.menuId, open)));
  if (chosen.length > 0) await tx.insert(roleMenu).values(chosen.map((menuId) => ({ roleId, menuId })));
}

/**
 * Only the differences from the person's roles are stored, so that a later change of a role still reaches the person.
 * Entries that do not work for the person stay as they are: another user type may come to use them.
 */
export async function setOwnMenus(tx: Db, accountId: number, ticks: SentTicks, roles: LeastRole[]) {
  const moduleId = ticks.managerId;
  const ticked = ticksAfter(ticks, await menusHeld(tx, accountId, moduleId));
  const { open, chosen, inside } = await choose(tx, moduleId, ticked, roles);
  await tx
    .delete(accountMenu)
    .where(and(eq(accountMenu.accountId, accountId), inArray(accountMenu.menuId, open)));
  const byRole = await menusHeld(tx, accountId, moduleId);
  const isExtra = (id: number) => chosen.includes(id) && !byRole.includes(id);
  const differences = open
    // The folder of an extra entry is granted too, in case the role loses it.
    .filter((id) => chosen.includes(id) !== byRole.includes(id) || inside(id).some(isExtra))
    // Without its folder, an entry that does not work yet never would.
    .filter((id) => chosen.includes(id) || inside(id).every((leaf) => open.includes(leaf)))
    .map((menuId) => ({ accountId, menuId, granted: chosen.includes(menuId) }));
  if (differences.length > 0) await tx.insert(accountMenu).values(differences);
}

/** Gives an administrator every page that the role starts with, whatever has become of the roles since. */
export async function restorePages(tx: Db, accountId: number) {
  await tx
    .delete(accountMenu)
    .where(and(eq(accountMenu.accountId, accountId), eq(accountMenu.granted, false)));
  const missing = await tx
    .select({ menuId: menuEntry.id })
    .from(menuEntry)
    .innerJoin(defaultMenu, eq(defaultMenu.menuId, menuEntry.id))
    .where(and(eq(defaultMenu.builtIn, "administrator"), not(isHeldBy(accountId))));
  const granted = missing.map(({ menuId }) => ({ accountId, menuId, granted: true }));
  if (granted.length > 0) await tx.insert(accountMenu).values(granted).onConflictDoNothing();
}
