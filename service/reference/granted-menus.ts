/*
 * Keeps the menu tables in step with the list in `menus` and decides which built-in role gets
 * which entry. `entries` turns the list into rows, and `grantsOf` turns it into pairs of entry and
 * role, which are stored as defaults. `loadMenus` compares these with what is stored and passes
 * only the new ones to existing clients, while `addBuiltInRoles` gives a new client all of them.
 * Roles must exist before `grantDefaults` runs, because it joins them with the defaults.
 */
import { and, eq, notInArray, or, type SQL, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { client } from "../tables/clients";
import { type BuiltInRole, defaultMenu, menuEntry, module, role, roleMenu } from "../tables/menus";
import { userType } from "../tables/people";
import { additions } from "./languages";
import { type Menu, menus } from "./menus";
import { userTypes } from "./user-types";

/**
 * `entries` puts `moduleId` 1 on each row, so this id has to stay.
 */
const modules = [{ id: 1, code: "ORVIX", name: "ORVIX", iconName: "module-orvix", position: 1 }];

function entries() {
  const texts = Object.entries(additions());
  const named = (key: string) => {
    const names = Object.fromEntries(texts.map(([language, labels]) => [language, labels[key]]));
    // A key without an English label is shown as it is.
    return { name: names.en_us ?? key, names };
  };
  const all = menus.flatMap(({ id, key, text = key, page = "", children = [], onRequest = [] }, position) =>
    [
      { ...named(text), id, parentId: null, pageName: page, position },
      ...[...children, ...onRequest].map(([childId, childText, pageName], i) => ({
        ...named(childText),
        id: childId,
        parentId: id,
        pageName,
        position: i,
      })),
    ].map((entry) => ({ ...entry, moduleId: 1, labelKey: key })),
  );
  const ids = all.map(({ id }) => id);
  // Finds an id that already stood further up: in 4, 7, 4 the last one has index 2, but `indexOf`
  // gives 0. Stopping here is clearer than the database error, as one insert cannot update the
  // same row twice.
  const repeated = ids.find((id, i) => ids.indexOf(id) !== i);
  if (repeated) throw new Error(`Two menu entries have the id ${repeated}.`);
  return all;
}

/** Which built-in role holds which entry. A folder comes with what is in it. */
const grantsOf = (granted: Menu[]) =>
  granted
    .flatMap(({ id, page, for: roles, children = [] }) => {
      // A child is held by the roles of its parent and by those named for it alone.
      const inside = children.map(
        ([childId, , , alsoFor = []]) => [childId, [...roles, ...alsoFor]] as const,
      );
      // An entry with a page keeps its own roles. A folder has none and takes the holders of its
      // children: with one child for managers and one for managers and reporters, both roles get
      // the folder, each once.
      return [[id, page ? roles : inside.flatMap(([, holders]) => holders)] as const, ...inside];
    })
    .flatMap(([menuId, holders]) => [...new Set(holders)].map((builtIn) => ({ menuId, builtIn })));

/**
 * `grantsOf` does not read `onRequest`, so those entries are written to the menu but granted to
 * nobody by default.
 */
const defaults = grantsOf(menus);

const isOneOf = (grants: typeof defaults) =>
  or(
    ...grants.map(({ builtIn, menuId }) =>
      and(eq(defaultMenu.builtIn, builtIn), eq(defaultMenu.menuId, menuId)),
    ),
  );

/** Writes the menu entries anew, and grants those that are new to the built-in roles of every client. */
export async function loadMenus(db: Db) {
  await db
    .insert(userType)
    .values([...userTypes])
    .onConflictDoNothing();
  await db.insert(module).values(modules).onConflictDoNothing();
  const all = entries();
  await db
    .insert(menuEntry)
    .values(all)
    .onConflictDoUpdate({
      target: menuEntry.id,
      set: {
        name: sql`excluded.name`,
        names: sql`excluded.names`,
        parentId: sql`excluded.parent_id`,
        pageName: sql`excluded.page_name`,
        position: sql`excluded.position`,
        labelKey: sql`excluded.label_key`,
      },
    });
  const ids = all.map(({ id }) => id);
  // Entries that are no longer listed are switched off and not deleted, so grants that point to
  // them stay valid.
  await db.update(menuEntry).set({ active: false }).where(notInArray(menuEntry.id, ids));
  // Clients that have such an entry keep it.
  await db.delete(defaultMenu).where(sql`not (${isOneOf(defaults)})`);
  // Conflicting rows are skipped and not returned, so `added` holds just the defaults that were
  // not there before.
  const added = await db.insert(defaultMenu).values(defaults).onConflictDoNothing().returning();
  // With an empty list `isOneOf` would give no condition at all, and `grantDefaults` would then
  // hand out every default again, even those that a role has lost since.
  if (added.length === 0) return;
  // Has to come before the grants, or a client without the role would miss its new entries.
  for (const builtIn of new Set(added.map((entry) => entry.builtIn))) await addMissingRole(db, builtIn);
  await grantDefaults(db, isOneOf(added));
}

const grantDefaults = (db: Db, which: SQL | undefined) =>
  db
    .insert(roleMenu)
    .select(
      db
        .select({ roleId: role.id, menuId: defaultMenu.menuId })
        .from(role)
        .innerJoin(defaultMenu, eq(defaultMenu.builtIn, role.builtIn))
        .where(which),
    )
    .onConflictDoNothing();

/**
 * The type asks for a name for each built-in role, so a new one cannot be forgotten here.
 * `addBuiltInRoles` creates exactly these.
 */
const roleNames: Record<BuiltInRole, string> = {
  reporter: "Reporter",
  teamLead: "Team Lead",
  manager: "Manager",
  administrator: "Administrator",
  stakeholder: "Stakeholder",
  stakeholderRespondent: "Stakeholder Respondent",
};

/** For the clients that are older than this built-in role. */
const addMissingRole = (db: Db, builtIn: BuiltInRole) =>
  db.execute(sql`
    insert into ${role} (client_id, name, built_in)
    select id, ${roleNames[builtIn]}, ${builtIn} from ${client} on conflict do nothing`);

/** Gives a new client its built-in roles with their menus. */
export async function addBuiltInRoles(db: Db, clientId: number) {
  await db.insert(role).values(
    Object.entries(roleNames).map(([builtIn, name]) => ({
      clientId,
      name,
      builtIn: builtIn as BuiltInRole,
    })),
  );
  // Limited to this client, and run after the insert, since the grants are found through its
  // roles.
  await grantDefaults(db, eq(role.clientId, clientId));
}

/** Gives the built-in roles of every client also what is granted on request. The demo shows all pages. */
export async function grantEveryPage(db: Db) {
  // Moves the entries on request in among the children, so `grantsOf` treats them alike and a
  // folder also opens for their holders.
  const everything = grantsOf(
    menus.map(({ children = [], onRequest = [], ...menu }) => ({
      ...menu,
      children: [...children, ...onRequest],
    })),
  );
  const roles = await db.select().from(role);
  // A role that a client made itself has no `builtIn`, matches no grant and gets nothing.
  const rows = roles.flatMap(({ id, builtIn }) =>
    everything.filter((grant) => grant.builtIn === builtIn).map(({ menuId }) => ({ roleId: id, menuId })),
  );
  await db.insert(roleMenu).values(rows).onConflictDoNothing();
}
