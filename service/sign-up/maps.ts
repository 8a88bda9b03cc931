import { and, eq, sql } from "drizzle-orm";
import { mapPageFile, mapPages } from "../../contract/map-services";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { client, project, projectGroup } from "../tables/clients";

/** These show fixed projects of the demo, or nothing but the world. */
const emptyPages = ["Brelton", "ZuvErivoz", "defaultGeoMap"];
const pages = mapPages.filter((name) => !emptyPages.includes(name));

interface Place {
  /** The client's code. It may be left out while only one client has a project of this code. */
  clientCode?: string;
  projectCode: string;
}

async function findProject(db: Db, { clientCode, projectCode }: Place) {
  const isCoded = (column: typeof client.code | typeof project.code, code: string) =>
    eq(sql`lower(${column})`, code.trim().toLowerCase());
  const found = await db
    .select({ id: project.id, name: project.name, clientName: client.name, clientCode: client.code })
    .from(project)
    .innerJoin(client, eq(client.id, project.clientId))
    .where(and(isCoded(project.code, projectCode), clientCode ? isCoded(client.code, clientCode) : undefined))
    .orderBy(client.id);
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

/** Sets the map page that a project's dashboard shows. */
export async function chooseMap(db: Db, place: Place, wanted: string) {
  const page = pages.find((name) => name.toLowerCase() === wanted.toLowerCase());
  if (!page) throw new Refusal(400, `The map pages for a project are: ${pages.join(", ")}.`);
  const { id, name, clientName } = await findProject(db, place);
  const ofProject = eq(projectGroup.projectId, id);
  const earlier = await db.select({ htmlName: projectGroup.htmlName }).from(projectGroup).where(ofProject);
  await db
    .update(projectGroup)
    .set({ htmlName: mapPageFile(page) })
    .where(ofProject);
  const before = [...new Set(earlier.map(({ htmlName }) => htmlName.replace(/\.html$/, "")))].join(", ");
  return `The project "${name}" of ${clientName} now shows the map ${page}. Before, it showed ${before || "none"}.`;
}
