import { boolean, date, integer, numeric, pgTable, primaryKey, text, uniqueIndex } from "drizzle-orm/pg-core";
import { projectGroup } from "./clients";
import { id, owned } from "./columns";
import type { ConcernStatus } from "./concerns";
import { account } from "./people";

/** One panel, heading, input or switch of a page, for one project group. */
export const pageRow = pgTable(
  "page_row",
  {
    id: id(),
    projectGroupId: owned(() => projectGroup.id),
    pageName: text().notNull(),
    titleCode: text().notNull(),
    titleName: text().notNull(),
    titleDisplay: text().notNull(),
    /** The figure of a stat box, or the name by which filters and exports find a chart panel. */
    titleValue: text(),
    alternateTitleName: text(),
    imageFileName: text(),
    shown: boolean().notNull().default(true),
    /** Y a chart panel, I an input, N anything else. */
    chartFlag: text().$type<"Y" | "N" | "I">().notNull(),
    chartType: text(),
    defaultGraphType: text(),
    showPercent: integer(),
    showHeight: integer(),
    axisXLable: text(),
    axisYLable: text(),
    divSequence: integer(),
    /** The key of a dataset. Nothing is ever run by this name. */
    procedureName: text(),
    procedureImode: integer(),
    graphColor: text(),
    showMultiColor: boolean().notNull().default(false),
    minGraphValue: numeric({ precision: 18, scale: 6 }),
    maxGraphValue: numeric({ precision: 18, scale: 6 }),
    showPointValue: text().$type<"D" | "R" | "N">().notNull().default("N"),
    showGroupValue: boolean().notNull().default(true),
    animation: boolean().notNull().default(false),
  },
  (t) => [uniqueIndex().on(t.projectGroupId, t.pageName, t.titleCode)],
);

/** The picture or page of a panel. Small and few, so they stand here and change together with their row. */
export const pageRowFile = pgTable("page_row_file", {
  rowId: owned(() => pageRow.id).primaryKey(),
  contentType: text().notNull(),
  base64: text().notNull(),
});

/** A person's own values for a chart panel. Null follows the page. */
export const ownPageRow = pgTable(
  "own_page_row",
  {
    accountId: owned(() => account.id),
    rowId: owned(() => pageRow.id),
    shown: boolean(),
    showPercent: integer(),
    showHeight: integer(),
    graphType: text(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.rowId] })],
);

/**
 * Concerns by day and by month, in their project's time zone, and all of them. Triggers maintain it: see
 * triggers/concern-tally.ts. It holds nothing about who wrote them, and so no chart can.
 */
export const concernTally = pgTable(
  "concern_tally",
  {
    clientId: integer().notNull(),
    /** 0 stands for the whole organisation. */
    projectId: integer().notNull(),
    grain: text().$type<"day" | "month" | "all">().notNull(),
    /** The day, the first of the month, or of all 1970-01-01. */
    period: date().notNull(),
    categoryId: integer().notNull(),
    /** 0 where the grain is "all": the inboxes need no location. */
    locationId: integer().notNull(),
    status: text().$type<ConcernStatus>().notNull(),
    count: integer().notNull(),
  },
  (t) => [
    primaryKey({
      name: "concern_tally_key",
      columns: [t.clientId, t.projectId, t.grain, t.period, t.categoryId, t.locationId, t.status],
    }),
  ],
);
