import { boolean, index, integer, jsonb, pgTable, primaryKey, text } from "drizzle-orm/pg-core";
import { createdAt, id } from "./columns";
import { account } from "./people";

/** A product area with menus of its own. Pages call it "manager". */
export const module = pgTable("module", {
  id: id(),
  code: text().notNull().unique(),
  name: text().notNull(),
  iconName: text().notNull(),
  position: integer().notNull().default(0),
});

export interface MenuNames {
  de?: string;
  sv?: string;
  es?: string;
  fr?: string;
  nl?: string;
  ja?: string;
}

export const menuEntry = pgTable(
  "menu_entry",
  {
    id: id(),
    moduleId: integer()
      .notNull()
      .references(() => module.id),
    parentId: integer(),
    name: text().notNull(),
    names: jsonb().$type<MenuNames>().notNull().default({}),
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
    roleId: integer()
      .notNull()
      .references(() => role.id),
    menuId: integer()
      .notNull()
      .references(() => menuEntry.id),
  },
  (t) => [primaryKey({ columns: [t.roleId, t.menuId] })],
);

export const accountRole = pgTable(
  "account_role",
  {
    accountId: integer()
      .notNull()
      .references(() => account.id),
    roleId: integer()
      .notNull()
      .references(() => role.id),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.roleId] })],
);

export const feedback = pgTable("feedback", {
  id: id(),
  accountId: integer()
    .notNull()
    .references(() => account.id),
  projectId: integer().notNull(),
  message: text().notNull(),
  createdAt: createdAt(),
});
