import { eq, inArray, sql } from "drizzle-orm";
import { mapPageFile, mapPages } from "../../contract/map-services";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { project, projectGroup } from "../tables/clients";

/** Sets the map page that a project's dashboard shows. */
export async function chooseMap(db: Db, projectCode: string, wanted: string) {
  const page = mapPages.find((name) => name.toLowerCase() === wanted.toLowerCase());
  if (!page) throw new Refusal(400, `The map pages are: ${mapPages.join(", ")}.`);
  const named = db
    .select({ id: project.id })
    .from(project)
    .where(eq(sql`lower(${project.code})`, projectCode.trim().toLowerCase()));
  const changed = await db
    .update(projectGroup)
    .set({ htmlName: mapPageFile(page) })
    .where(inArray(projectGroup.projectId, named))
    .returning({ id: projectGroup.id });
  if (changed.length === 0) throw new Refusal(404, `There is no project with the code "${projectCode}".`);
  return `${projectCode} now shows the map ${page}.`;
}
