import { rawTimeZones } from "@vvo/tzdb";
import { eq, type SQL, sql } from "drizzle-orm";
import { layerPath } from "../../contract/map-services";
import { responderProjects } from "../concerns/shared";
import type { Db } from "../core/database";
import type { Caller } from "../requests/caller";
import { client, project } from "../tables/clients";
import { mapFeature } from "../tables/geo";

const countryNames = JSON.stringify(
  Object.fromEntries(rawTimeZones.map(({ countryCode, countryName }) => [countryCode, countryName])),
);

/** What the map pages read of a project's configuration: its country, and its entries in the data-layer tree. */
const attributes = new Map([
  [
    layerPath("projectCountry"),
    sql`jsonb_build_object('COUNTRY', coalesce(${countryNames}::jsonb ->> ${client.country}, ''))`,
  ],
  [
    layerPath("layerConfiguration", 1),
    sql`jsonb_build_object('LAYERNAME', 'socialmedia_voxtrel', 'ISONOFF', 'Y')`,
  ],
]);

/** Rows for the projects that have none of their own: their maps show the located concerns, in their client's country. */
export function unconfiguredProjects(db: Db, caller: Caller, layer: string): SQL | undefined {
  const values = attributes.get(layer);
  return (
    values &&
    sql`union all
      select ${project.id}, ${layer}::text, ${project.id}, null, ${values}, null
      from ${project} join ${client} on ${client.id} = ${project.clientId}
      where ${project.id} in ${responderProjects(db, caller)} and not exists (
        select from ${mapFeature} where ${eq(mapFeature.layer, layer)} and ${mapFeature.projectId} = ${project.id})`
  );
}
