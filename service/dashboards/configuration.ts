/*
 * Loads and saves the settings of panels: the rows that a project group shares, and the values
 * that one person has laid over them. Loading goes through claimedGroup, saving by row ids through
 * reachableRows, and both refuse what lies outside the caller's projects. Both saves take their
 * locks first, then collect the conflicts of all rows, and throw them together at the end. That
 * throw also rolls back what was written on the way, so a save is complete or has no effect.
 */
import { isDeepStrictEqual } from "node:util";
import { and, eq, inArray } from "drizzle-orm";
import type { dashboards, EditedRow } from "../../contract/dashboards";
import type { RequestOf } from "../../contract/endpoint";
import { graphTypes } from "../../contract/panels";
import type { Db } from "../core/database";
import { type Conflict, changedMeanwhile } from "../core/merge";
import { lockRow } from "../core/records";
import { notAllowed, notFound, Refusal } from "../core/refusal";
import { type Caller, isResponder } from "../requests/caller";
import type { Handlers } from "../requests/endpoints";
import { changedBy, type SentForm } from "../requests/forms";
import { clientScope, projectFor, projectScope } from "../requests/scope";
import { projectGroup } from "../tables/clients";
import { ownPageRow, pageRow, pageRowFile } from "../tables/dashboards";
import { account } from "../tables/people";
import { choiceOf, editedValues, refuseRow, sizeOf, uploadOf } from "./edits";
import { groupOf, ownRows, pageRows, storedRows } from "./rows";

/** The group that a body claims, in a project that the caller reaches. */
async function claimedGroup(
  db: Db,
  caller: Caller,
  body: { clientId?: number; projectId: number; projectGroupId: number },
) {
  // Both ids come from the request, so the group is looked up within the project that was just
  // checked. A reachable project paired with a foreign group is refused.
  const project = await projectFor(db, caller, body.projectId);
  return groupOf(db, clientScope(caller, body.clientId), project.id, body.projectGroupId);
}

/** The rows of these ids in the same order: all of them, or the refusal. */
async function reachableRows(db: Db, caller: Caller, pageName: string, ids: number[]) {
  // A row knows its group but not its project, hence the join.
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
  // One id that isn't found refuses them all. So does a repeated id: [7, 7] finds one row, which
  // is fewer than two.
  if (found.length < ids.length) throw notFound();
  // The database promises no order, and updateConfigPageTitlesList pairs these rows with the sent
  // ones by index.
  return found.map(({ row }) => row).sort((a, b) => ids.indexOf(a.id) - ids.indexOf(b.id));
}

type Row = typeof pageRow.$inferSelect;

/**
 * Writes one row and its file. Conflicts are added to the list and do not stop the write, so the
 * caller has to throw after the last row to undo it.
 */
async function saveRow(tx: Db, row: Row, sent: EditedRow & SentForm, conflicts: Conflict[]) {
  const file = uploadOf(row, sent);
  const form = { valuesOf: (edited: EditedRow) => editedValues(row, edited) };
  const changed = changedBy(row, sent, form, conflicts);
  // Without an upload imageFileName is undefined, which Drizzle leaves out of the update, so the
  // stored name stays.
  await tx
    .update(pageRow)
    // The id is among them, since only the place of a file may have changed.
    .set({ id: row.id, ...changed, imageFileName: file?.name })
    .where(eq(pageRow.id, row.id));
  if (!file) return;
  const { name, ...content } = file;
  // A row has one file, so a new upload takes the place of the old one.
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
  // The check runs after the write, so it also sees files saved earlier in the same transaction.
  // This row is among the results, but equals its own content. The throw undoes the write.
  if (others.some(({ base64 }) => base64 !== content.base64))
    throw refuseRow(row, `Another panel has a different file named "${name}". Please rename this one.`);
}

type SentCharts = RequestOf<typeof dashboards.restConfigureTitleWsUrl.insertUpdateUserConfigPageTitles>;

/** What the lists of a request say of one of its rows. */
function ownValuesOf(row: Row, sent: Omit<SentCharts, keyof SentForm>) {
  // The lists belong together by index. With titleId [12, 15], row 15 takes the second entry of
  // each list.
  const i = sent.titleId.indexOf(row.id);
  return {
    shown: sent.titleShow[i] ?? null,
    ...sizeOf(row, sent.titleShowPercent[i] ?? "", sent.titleShowHeight[i] ?? ""),
    graphType: choiceOf(row, sent.defaultGraphType[i] ?? "", graphTypes, "graph type"),
  };
}
type OwnValues = ReturnType<typeof ownValuesOf>;

/** One person's settings of a chart. What is null there follows the page. */
async function saveOwnRow(tx: Db, accountId: number, row: Row, body: SentCharts, conflicts: Conflict[]) {
  const isOwn = and(eq(ownPageRow.accountId, accountId), eq(ownPageRow.rowId, row.id));
  const [own] = await tx.select().from(ownPageRow).where(isOwn);
  // What the person sees now: the own value, or the page's where there is none. `??` matters for
  // `shown`, because an own false must not give way to the page's true.
  const shown: OwnValues = {
    shown: own?.shown ?? row.shown,
    showPercent: own?.showPercent ?? row.showPercent,
    showHeight: own?.showHeight ?? row.showHeight,
    graphType: own?.graphType ?? row.defaultGraphType,
  };
  const changed = changedBy(shown, body, { valuesOf: (sent) => ownValuesOf(row, sent) }, conflicts);
  // The page calls it defaultGraphType and the own row graphType, so it is renamed for the
  // comparison by key below.
  const pages = { ...row, graphType: row.defaultGraphType };
  // A value equal to the page's is stored as null. If the page has width 50 and a person goes from
  // 25 back to 50, null is saved, and a later change of the page reaches that person again.
  const values = Object.fromEntries(
    Object.entries(changed).map(([key, value]) => [
      key,
      value === pages[key as keyof OwnValues] ? null : value,
    ]),
  );
  // Nothing changed, so there is nothing to set and no row is made.
  if (Object.keys(values).length === 0) return;
  await tx
    .insert(ownPageRow)
    .values({ accountId, rowId: row.id, ...values })
    .onConflictDoUpdate({ target: [ownPageRow.accountId, ownPageRow.rowId], set: values });
}

export const configurationHandlers: Handlers<typeof dashboards>["restConfigureTitleWsUrl"] = {
  loadConfigPageTitles: async ({ db, caller, body }) => {
    // Whoever looks after customers reads the headings of their profile, but not what responders see.
    if (body.pageName !== "CustomerProfile" && !isResponder(caller)) throw notAllowed();
    return { configurePage: await pageRows(db, await claimedGroup(db, caller, body), body.pageName) };
  },
  loadUserConfigPageTitles: async ({ db, caller, body }) => ({
    configurePage: await ownRows(db, caller, await claimedGroup(db, caller, body), body.pageName),
  }),
  getDistinctPageNameList: async ({ db, caller, body }) => {
    // Without a page name the rows of all the group's pages come back, and the Set keeps each name
    // once.
    const rows = await storedRows(db, (await claimedGroup(db, caller, body)).id);
    const names = new Set(rows.map((row) => row.pageName));
    return { distinctPageNameList: [...names].map((pageName) => ({ pageName })) };
  },
  updateConfigPageTitlesList: async ({ db, caller, body }) => {
    clientScope(caller, body.clientId);
    // Without loaded rows the map is empty, and then every sent row counts as edited.
    const before = new Map(body.loaded?.pageTitleConfigurationList?.map((row) => [row.id, row]));
    // Rows that come back just as they were loaded are dropped, so they are neither locked nor
    // compared.
    const edited = body.pageTitleConfigurationList
      .filter((row) => !isDeepStrictEqual(row, before.get(row.id)))
      // In one order, so that parallel saves cannot deadlock.
      .sort((a, b) => a.id - b.id);
    const ids = edited.map(({ id }) => id);
    // Refuses unreachable ids before any row is locked. The result isn't kept, because the rows
    // are read again under the locks.
    await reachableRows(db, caller, body.pageName, ids);
    await db.transaction(async (tx) => {
      const conflicts: Conflict[] = [];
      for (const id of ids) await lockRow(tx, pageRow, id);
      // Read after the locks, so the comparison is with what is stored now and no parallel save
      // can slip in between.
      for (const [i, row] of (await reachableRows(tx, caller, body.pageName, ids)).entries()) {
        const sent = { ...(edited[i] as EditedRow), loaded: before.get(row.id), overwrites: body.overwrites };
        await saveRow(tx, row, sent, conflicts);
      }
      // Thrown after the loop, so that one question covers the conflicts of all rows.
      if (conflicts.length > 0) throw changedMeanwhile(conflicts);
    });
    return {};
  },
  insertUpdateUserConfigPageTitles: async ({ db, caller, body }) => {
    const rows = await reachableRows(db, caller, body.pageName, body.titleId);
    if (rows.some((row) => row.chartFlag !== "Y")) throw notFound();
    const lists = [body.titleShow, body.titleShowPercent, body.titleShowHeight, body.defaultGraphType];
    // ownValuesOf reads every list with the same index, so a list of another length would leave a
    // chart without its value.
    if (lists.some(({ length }) => length !== body.titleId.length))
      throw new Refusal(400, "The lists of this request differ in length.");
    await db.transaction(async (tx) => {
      const conflicts: Conflict[] = [];
      // An own row may not exist yet and then can't be locked. The account stands in for it, so
      // two saves of one person run one after the other.
      await lockRow(tx, account, caller.userId);
      for (const row of rows) await saveOwnRow(tx, caller.userId, row, body, conflicts);
      if (conflicts.length > 0) throw changedMeanwhile(conflicts);
    });
    return {};
  },
  confirmAndInserUserChartDetails: async ({ db, caller, body }) => {
    const rows = await storedRows(db, (await claimedGroup(db, caller, body)).id, body.pageName);
    const charts = rows.filter((row) => row.chartFlag === "Y");
    // Also keeps the insert below from getting an empty list, which Drizzle refuses.
    if (charts.length === 0) return { confirmDone: false, responseMessage: "This page has no charts." };
    // The new rows name just the person and the chart, so they set nothing of their own. Rows that
    // exist keep their values.
    await db
      .insert(ownPageRow)
      .values(charts.map((row) => ({ accountId: caller.userId, rowId: row.id })))
      .onConflictDoNothing();
    return { confirmDone: true };
  },
};
