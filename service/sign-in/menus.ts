/*
 * Builds the side menu for one module from the entries the caller holds. The entries are read
 * once, folders with nothing beneath them are dropped, the rest become page records, and these are
 * split by whether they have a parent.
 */
import type { Db } from "../core/database";
import type { Caller } from "../requests/caller";
import { menuEntriesOf } from "./queries";

/** The two lists from which pages draw the side menu, each in its order. */
export async function menusFor(db: Db, caller: Caller, moduleId: number) {
  const held = await menuEntriesOf(db, caller, moduleId);
  const parents = new Set(held.map(({ entry }) => entry.parentId));
  // With folder 5, folder 6 and a page under 5 held, `parents` contains 5 but not 6, so folder 6
  // goes.
  const rows = held.filter(({ entry }) => entry.pageName || parents.has(entry.id));
  // A parent that the caller does not hold is missing here, which makes its `parentMenuName` null.
  const names = new Map(rows.map(({ entry }) => [entry.id, entry.name]));
  const entries = rows.map(({ entry, module }) => ({
    active: "Y" as const,
    hasChild: parents.has(entry.id) ? ("Y" as const) : ("N" as const),
    isNode: null,
    managerId: module.id,
    managerName: module.name,
    menuId: entry.id,
    menuLabelKey: entry.labelKey,
    menuName: entry.name,
    // A name that was never translated shows in English rather than not at all.
    menuNameDa: entry.names.da ?? entry.name,
    menuNameDr: entry.names.de ?? entry.name,
    menuNameEs: entry.names.sv ?? entry.name,
    menuNameFr: entry.names.fr ?? entry.name,
    menuNameJaPa: entry.names.jp ?? entry.name,
    menuNameNb: entry.names.nb ?? entry.name,
    menuNameNl: entry.names.nl ?? entry.name,
    menuNameSp: entry.names.sp ?? entry.name,
    pageName: entry.pageName,
    parentMenuId: entry.parentId ?? 0,
    parentMenuName: entry.parentId ? (names.get(entry.parentId) ?? null) : null,
    responsivePageName: null,
    sequenceNumber: entry.position,
  }));
  // Filtering keeps the query's order in both lists.
  return {
    parentMenuList: entries.filter((e) => e.parentMenuId === 0),
    childMenuList: entries.filter((e) => e.parentMenuId !== 0),
  };
}
