import { and, asc, eq, inArray, like, or } from "drizzle-orm";
import type { ConfigurePage } from "../../contract/dashboards";
import type { Db } from "../core/database";
import { notFound } from "../core/refusal";
import { flag } from "../core/text";
import type { Caller } from "../requests/caller";
import { ALL } from "../requests/scope";
import { project, projectGroup } from "../tables/clients";
import { ownPageRow, pageRow } from "../tables/dashboards";
import { defaultRows, type NewRow } from "./default-rows";

interface Group {
  id: number;
  projectId: number;
}
type Row = typeof pageRow.$inferSelect;

/** A group of this organisation, and of the project where one is named. `ALL` is the first. */
export async function groupOf(db: Db, clientId: number, projectId: number, groupId = ALL): Promise<Group> {
  const [found] = await db
    .select({ id: projectGroup.id, projectId: projectGroup.projectId })
    .from(projectGroup)
    .innerJoin(project, eq(project.id, projectGroup.projectId))
    .where(
      and(
        eq(project.clientId, clientId),
        projectId === ALL ? undefined : eq(project.id, projectId),
        groupId === ALL ? undefined : eq(projectGroup.id, groupId),
      ),
    )
    .orderBy(asc(projectGroup.id))
    .limit(1);
  if (!found) throw notFound();
  return found;
}

export const addRows = (db: Db, projectGroupId: number, pages: Record<string, NewRow[]>) =>
  db
    .insert(pageRow)
    .values(
      Object.entries(pages).flatMap(([pageName, rows]) =>
        rows.map((row, i) => ({
          projectGroupId,
          pageName,
          titleName: row.titleDisplay,
          divSequence: i + 1,
          ...row,
        })),
      ),
    )
    .onConflictDoNothing();

/** All rows of a group, page by page. Its first read writes the default ones. */
export async function storedRows(db: Db, groupId: number, pageName?: string): Promise<Row[]> {
  const read = () =>
    db
      .select()
      .from(pageRow)
      .where(eq(pageRow.projectGroupId, groupId))
      .orderBy(asc(pageRow.pageName), asc(pageRow.divSequence), asc(pageRow.id));
  let rows = await read();
  if (rows.length === 0) {
    await addRows(db, groupId, defaultRows);
    rows = await read();
  }
  return rows.filter((row) => pageName === undefined || row.pageName === pageName);
}

const toConfigurePage = ({ shown, ...row }: Row, { projectId }: Group): ConfigurePage => ({
  ...row,
  projectId,
  showGraph: flag(shown),
  showPercent: row.showPercent?.toString() ?? null,
  showMultiColor: flag(row.showMultiColor),
  showGroupValue: flag(row.showGroupValue),
  animation: flag(row.animation),
  fromUserConfig: flag(row.chartFlag === "Y"),
});

export const pageRows = async (db: Db, group: Group, pageName: string) =>
  (await storedRows(db, group.id, pageName)).map((row) => toConfigurePage(row, group));

/** The word cloud is a kind of picture: who picks it for a chart, or a chart for it, changes the kind as well. */
function chartTypeWith(row: Row, graphType: string | null) {
  if (graphType === "WORDCLOUD" && row.chartType === "DYNAMIC") return "IMAGE";
  const wasCloud = row.chartType === "IMAGE" && row.defaultGraphType === "WORDCLOUD";
  return wasCloud && graphType && graphType !== "WORDCLOUD" ? "DYNAMIC" : row.chartType;
}

/** The rows as one person sees them. */
export async function ownRows(db: Db, caller: Caller, group: Group, pageName: string) {
  const rows = await storedRows(db, group.id, pageName);
  const ids = rows.map((row) => row.id);
  const values = await db
    .select()
    .from(ownPageRow)
    .where(and(eq(ownPageRow.accountId, caller.userId), inArray(ownPageRow.rowId, ids)));
  return rows.map((row) => {
    const own = values.find(({ rowId }) => rowId === row.id);
    const merged = {
      ...row,
      shown: own?.shown ?? row.shown,
      showPercent: own?.showPercent ?? row.showPercent,
      showHeight: own?.showHeight ?? row.showHeight,
      defaultGraphType: own?.graphType ?? row.defaultGraphType,
      chartType: chartTypeWith(row, own?.graphType ?? null),
    };
    return toConfigurePage(merged, group);
  });
}

/** For demos: changes a group's rows of one title code. */
export async function changeRow(db: Db, groupId: number, titleCode: string, values: Partial<NewRow>) {
  await storedRows(db, groupId);
  await db
    .update(pageRow)
    .set(values)
    .where(and(eq(pageRow.projectGroupId, groupId), eq(pageRow.titleCode, titleCode)));
}

/** Shows the group's map on its dashboard. `alone` hides the inputs and panels, for a project without concerns. */
export async function showMapBox(db: Db, groupId: number, titleDisplay: string, { alone = false } = {}) {
  await changeRow(db, groupId, "GEOMAP", { shown: true, titleDisplay });
  if (!alone) return;
  const isAboutConcerns = or(like(pageRow.titleCode, "PINPUT%"), like(pageRow.titleCode, "PCHRT%"));
  await db
    .update(pageRow)
    .set({ shown: false })
    .where(and(eq(pageRow.projectGroupId, groupId), isAboutConcerns));
}
