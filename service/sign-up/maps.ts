/*
 * Sets which map page a project's dashboard shows, for the operator's command. chooseMap checks
 * the page name, has findProject settle on exactly one project, and writes the page to all groups
 * of that project. Its answer names the old and new page, and showsMap decides whether it adds a
 * hint that the map is still hidden.
 */
import { and, eq, sql } from "drizzle-orm";
import { mapPageFile, mapPages } from "../../contract/map-services";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { client, project, projectGroup } from "../tables/clients";
import { pageRow } from "../tables/dashboards";

/** These show fixed projects of the demo. */
const demoPages = ["Brelton", "ZuvErivoz"];
/**
 * The filtered list serves both the lookup and the error message, so a demo page is neither
 * accepted nor offered.
 */
const pages = mapPages.filter((name) => !demoPages.includes(name));

interface Place {
  /** The client's code. It may be left out while only one client has a project of this code. */
  clientCode?: string;
  projectCode: string;
}

async function findProject(db: Db, { clientCode, projectCode }: Place) {
  // Codes match without regard to case, and spaces around the typed one do not count.
  const isCoded = (column: typeof client.code | typeof project.code, code: string) =>
    eq(sql`lower(${column})`, code.trim().toLowerCase());
  const found = await db
    .select({ id: project.id, name: project.name, clientName: client.name, clientCode: client.code })
    .from(project)
    .innerJoin(client, eq(client.id, project.clientId))
    .where(and(isCoded(project.code, projectCode), clientCode ? isCoded(client.code, clientCode) : undefined))
    .orderBy(client.id);
  // The query has no limit, because the refusal below lists every client that matches. Two rows
  // are enough to make the code ambiguous.
  const [only, another] = found;
  const whose = clientCode ? ` at the client "${clientCode}"` : "";
  if (!only) throw new Refusal(404, `There is no project with the code "${projectCode}"${whose}.`);
  if (another)
    throw new Refusal(
      409,
      `Several clients have a project with the code "${projectCode}". Add --client and one of these codes:\n${found
        .map((one) => `  ${one.clientCode}  ${one.clientName}`)
        .join("\n")}`,
    );
  return only;
}

/**
 * A project may have several groups; one of them with a shown map row is enough.
 */
async function showsMap(db: Db, projectId: number) {
  const shownMap = and(eq(pageRow.titleCode, "GEOMAP"), pageRow.shown);
  const shown = await db
    .select({ id: pageRow.id })
    .from(pageRow)
    .innerJoin(projectGroup, eq(projectGroup.id, pageRow.projectGroupId))
    .where(and(eq(projectGroup.projectId, projectId), shownMap))
    .limit(1);
  return shown.length > 0;
}

/** Sets the map page that a project's dashboard shows. */
export async function chooseMap(db: Db, place: Place, wanted: string) {
  const page = pages.find((name) => name.toLowerCase() === wanted.toLowerCase());
  if (!page) throw new Refusal(400, `The map pages for a project are: ${pages.join(", ")}.`);
  const { id, name, clientName } = await findProject(db, place);
  const ofProject = eq(projectGroup.projectId, id);
  // This has to be read before the update, which overwrites the old names that the answer reports.
  const earlier = await db.select({ htmlName: projectGroup.htmlName }).from(projectGroup).where(ofProject);
  await db
    .update(projectGroup)
    .set({ htmlName: mapPageFile(page) })
    .where(ofProject);
  // Groups may have had different pages. Glimmra.html, Glimmra.html and Mortgage.html are reported
  // as "Glimmra, Mortgage", and a project without groups as "none".
  const before = [...new Set(earlier.map(({ htmlName }) => htmlName.replace(/\.html$/, "")))].join(", ");
  const changed = `The map of the project "${name}" of ${clientName} is now ${page}. Before, it was ${before || "none"}.`;
  if (await showsMap(db, id)) return changed;
  return `${changed}\nIts dashboard shows no map yet: an administrator ticks "Show" of "Map" under "Dashboard Pages".`;
}
