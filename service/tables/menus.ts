import { boolean, index, integer, jsonb, pgTable, primaryKey, text } from "drizzle-orm/pg-core";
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

export const role = pgTable("role", { id: id(), name: text().notNull().unique() });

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
  (t) => [primaryKey({ columns: [t.accountId, t.roleId] })],
);

export const feedback = pgTable("feedback", {
  id: id(),
  accountId: owned(() => account.id),
  projectId: integer().notNull(),
  message: text().notNull(),
  createdAt: createdAt(),
});
