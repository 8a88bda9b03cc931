import { and, eq, inArray, sql } from "drizzle-orm";
import type { dashboards, EditedRow } from "../../contract/dashboards";
import { graphTypes } from "../../contract/panels";
import type { Db } from "../core/database";
import { notFound, Refusal } from "../core/refusal";
import type { Caller } from "../requests/caller";
import type { Handlers } from "../requests/endpoints";
import { clientScope, projectFor, projectScope } from "../requests/scope";
import { projectGroup } from "../tables/clients";
import { ownPageRow, pageRow, pageRowFile } from "../tables/dashboards";
import { choiceOf, editedValues, refuseRow, sizeOf, uploadOf } from "./edits";
import { groupOf, ownRows, pageRows, storedRows } from "./rows";

/** The group that a body claims, in a project that the caller reaches. */
async function claimedGroup(
  db: Db,
  caller: Caller,
  body: { clientId?: number; projectId: number; projectGroupId: number },
) {
  const project = await projectFor(db, caller, body.projectId);
  return groupOf(db, clientScope(caller, body.clientId), project.id, body.projectGroupId);
}

/** The rows of these ids in the same order: all of them, or the refusal. */
async function reachableRows(db: Db, caller: Caller, pageName: string, ids: number[]) {
  const found = await db
    .select({ row: pageRow })
    .from(pageRow)
    .innerJoin(projectGroup, eq(projectGroup.id, pageRow.projectGroupId))
    .where(
      and(
        inArray(pageRow.id, ids),
        eq(pageRow.pageName, pageName),
        inArray(projectGroup.projectId, await projectScope(db, caller)),
      ),
    );
  if (found.length < ids.length) throw notFound();
  return found.map(({ row }) => row).sort((a, b) => ids.indexOf(a.id) - ids.indexOf(b.id));
}

async function saveRow(tx: Db, row: typeof pageRow.$inferSelect, sent: EditedRow) {
  const file = uploadOf(row, sent);
  await tx
    .update(pageRow)
    .set({ ...editedValues(row, sent), imageFileName: file?.name })
    .where(eq(pageRow.id, row.id));
  if (!file) return;
  const { name, ...content } = file;
  await tx
    .insert(pageRowFile)
    .values({ rowId: row.id, ...content })
    .onConflictDoUpdate({ target: pageRowFile.rowId, set: content });
  // A group has one folder: under one name, two panels would show the same file.
  const others = await tx
    .select({ base64: pageRowFile.base64 })
    .from(pageRow)
    .innerJoin(pageRowFile, eq(pageRowFile.rowId, pageRow.id))
    .where(and(eq(pageRow.projectGroupId, row.projectGroupId), eq(pageRow.imageFileName, name)));
  if (others.some(({ base64 }) => base64 !== content.base64))
    throw refuseRow(row, `Another panel has a different file named "${name}". Please rename this one.`);
}

export const configurationHandlers: Handlers<typeof dashboards>["restConfigureTitleWsUrl"] = {
  loadConfigPageTitles: async ({ db, caller, body }) => ({
    configurePage: await pageRows(db, await claimedGroup(db, caller, body), body.pageName),
  }),
  loadUserConfigPageTitles: async ({ db, caller, body }) => ({
    configurePage: await ownRows(db, caller, await claimedGroup(db, caller, body), body.pageName),
  }),
  getDistinctPageNameList: async ({ db, caller, body }) => {
    const rows = await storedRows(db, (await claimedGroup(db, caller, body)).id);
    const names = new Set(rows.map((row) => row.pageName));
    return { distinctPageNameList: [...names].map((pageName) => ({ pageName })) };
  },
  updateConfigPageTitlesList: async ({ db, caller, body }) => {
    clientScope(caller, body.clientId);
    // In one order, so that parallel saves cannot deadlock.
    const edited = body.pageTitleConfigurationList.toSorted((a, b) => a.id - b.id);
    const ids = edited.map(({ id }) => id);
    const rows = await reachableRows(db, caller, body.pageName, ids);
    await db.transaction(async (tx) => {
      for (const [i, row] of rows.entries()) await saveRow(tx, row, edited[i] as EditedRow);
    });
    return {};
  },
  insertUpdateUserConfigPageTitles: async ({ db, caller, body }) => {
    const { titleId, titleShow, titleShowPercent, titleShowHeight, defaultGraphType } = body;
    const lists = [titleShow, titleShowPercent, titleShowHeight, defaultGraphType];
    if (lists.some(({ length }) => length !== titleId.length))
      throw new Refusal(400, "The lists of this request differ in length.");
    const rows = await reachableRows(db, caller, body.pageName, titleId);
    if (rows.some((row) => row.chartFlag !== "Y")) throw notFound();
    // A value equal to the page's is stored as null, so that it follows later changes of the page.
    const own = <T>(value: T, pages: T) => (value === pages ? null : value);
    const values = rows.map((row, i) => {
      const size = sizeOf(row, titleShowPercent[i] ?? "", titleShowHeight[i] ?? "");
      return {
        accountId: caller.userId,
        rowId: row.id,
        shown: own(titleShow[i], row.shown),
        showPercent: own(size.showPercent, row.showPercent),
        showHeight: own(size.showHeight, row.showHeight),
        graphType: own(
          choiceOf(row, defaultGraphType[i] ?? "", graphTypes, "graph type"),
          row.defaultGraphType,
        ),
      };
    });
    if (values.length > 0)
      await db
        .insert(ownPageRow)
        .values(values)
        .onConflictDoUpdate({
          target: [ownPageRow.accountId, ownPageRow.rowId],
          set: {
            shown: sql`excluded.shown`,
            showPercent: sql`excluded.show_percent`,
            showHeight: sql`excluded.show_height`,
            graphType: sql`excluded.graph_type`,
          },
        });
    return {};
  },
  confirmAndInserUserChartDetails: async ({ db, caller, body }) => {
    const rows = await storedRows(db, (await claimedGroup(db, caller, body)).id, body.pageName);
    const charts = rows.filter((row) => row.chartFlag === "Y");
    if (charts.length === 0) return { confirmDone: false, responseMessage: "This page has no charts." };
    await db
      .insert(ownPageRow)
      .values(charts.map((row) => ({ accountId: caller.userId, rowId: row.id })))
      .onConflictDoNothing();
    return { confirmDone: true };
  },
};
