import { sql } from "drizzle-orm";
import { boolean, index, integer, jsonb, pgTable, primaryKey, text, uniqueIndex } from "drizzle-orm/pg-core";
import { client } from "./clients";
import { createdAt, id, owned } from "./columns";
import { account } from "./people";

/** A product area with menus of its own. Pages call it "manager". */
export const module = pgTable("module", {
  id: id(),
  code: text().notNull().unique(),
  name: text().notNull(),
  iconName: text().notNull(),
  position: integer().notNull().default(0),
});

export const menuEntry = pgTable(
  "menu_entry",
  {
    id: id(),
    moduleId: owned(() => module.id),
    parentId: integer(),
    name: text().notNull(),
    /** By the code of the language. */
    names: jsonb().$type<Record<string, string | undefined>>().notNull().default({}),
    labelKey: text().notNull(),
    pageName: text().notNull(),
    position: integer().notNull(),
    active: boolean().notNull().default(true),
  },
  (t) => [index().on(t.moduleId)],
);

export type BuiltInRole =
  "reporter" | "teamLead" | "manager" | "administrator" | "stakeholder" | "stakeholderRespondent";

export const role = pgTable(
  "role",
  {
    id: id(),
    clientId: owned(() => client.id),
    name: text().notNull(),
    /** Set on the roles that every client starts with, whatever they are called later. */
    builtIn: text().$type<BuiltInRole>(),
    active: boolean().notNull().default(true),
  },
  (t) => [
    uniqueIndex("role_name").on(t.clientId, sql`lower(${t.name})`),
    uniqueIndex().on(t.clientId, t.builtIn),
  ],
);

/** The menus that a built-in role starts with. Each is granted once, so one that was taken away stays away. */
export const defaultMenu = pgTable(
  "default_menu",
  { builtIn: text().$type<BuiltInRole>().notNull(), menuId: owned(() => menuEntry.id) },
  (t) => [primaryKey({ columns: [t.builtIn, t.menuId] })],
);

/** Where a person's menus differ from those of the roles. */
export const accountMenu = pgTable(
  "account_menu",
  { accountId: owned(() => account.id), menuId: owned(() => menuEntry.id), granted: boolean().notNull() },
  (t) => [primaryKey({ columns: [t.accountId, t.menuId] })],
);

export const roleMenu = pgTable(
  "role_menu",
  {
    roleId: owned(() => role.id),
    menuId: owned(() => menuEntry.id),
  },
  (t) => [primaryKey({ columns: [t.roleId, t.menuId] })],
);

export const accountRole = pgTable(
  "account_role",
  {
    accountId: owned(() => account.id),
    roleId: owned(() => role.id),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.roleId] }), index().on(t.roleId)],
);

export const feedback = pgTable("feedback", {
  id: id(),
  accountId: owned(() => account.id),
  projectId: integer().notNull(),
  message: text().notNull(),
  createdAt: createdAt(),
});
