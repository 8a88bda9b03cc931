import { setImmediate } from "node:timers/promises";
import { and, eq, type SQL, sql } from "drizzle-orm";
import { type Attributes, type Geometry, layerPath } from "../../contract/map-services";
import { markedName, openToResponder, responderProjects } from "../concerns/shared";
import type { Db } from "../core/database";
import type { Caller } from "../requests/caller";
import { project } from "../tables/clients";
import { concern } from "../tables/concerns";
import { mapFeature } from "../tables/geo";
import { account, person } from "../tables/people";
import type { Layer } from "./layers";
import { unconfiguredProjects } from "./unconfigured";
import { column } from "./where";

export interface Row {
  id: number;
  projectId: number | null;
  time: Date | null;
  attributes: Attributes;
  geometry: Geometry | null;
}

const degrees = (text: SQL) =>
  sql`(case when ${text} ~ '^-?[0-9]{1,3}([.][0-9]{1,30})?$' then ${text}::float8 end)`;

/**
 * Anonymous concerns stand on no map: where somebody stood, at home for instance, names them. The time is that of the
 * project, without a zone, so that no device turns it into its own.
 */
function locatedConcerns(db: Db, caller: Caller): SQL {
  const [lon, lat] = [degrees(sql`${concern.longitude}`), degrees(sql`${concern.latitude}`)];
  return sql`
    select ${concern.id} as id, ${concern.projectId} as project_id, ${concern.createdAt} as "time",
      jsonb_build_object(
        'FIRSTNAME', coalesce(${person.firstName}, ${account.userName}),
        'LASTNAME', ${markedName(sql`coalesce(${person.lastName}, '')`, caller.languageId)},
        'COMMENTTEXT', ${concern.text},
        'CREATEDON', ${concern.createdAt} at time zone ${project.timeZone}) as attributes,
      jsonb_build_object('type', 'Point', 'coordinates', jsonb_build_array(${lon}, ${lat})) as geometry
    from ${concern}
    join ${project} on ${project.id} = ${concern.projectId}
    join ${account} on ${account.id} = ${concern.reporterId}
    left join ${person} on ${person.accountId} = ${account.id}
    where not ${concern.anonymous} and ${concern.latitude} is not null and ${openToResponder(db, caller)}
      and abs(${lon}) <= 180 and abs(${lat}) <= 90 and (${lon} <> 0 or ${lat} <> 0)`;
}

/** The rows of a layer that this caller may read, whatever a filter says. */
function features(db: Db, caller: Caller | undefined, layer: Layer): SQL {
  if (caller && layer.name === layerPath("concerns")) return sql`(${locatedConcerns(db, caller)}) features`;
  const isVisible = layer.isOpen
    ? sql`${mapFeature.projectId} is null`
    : caller
      ? sql`${mapFeature.projectId} in ${responderProjects(db, caller)}`
      : sql`false`;
  const others = caller && unconfiguredProjects(db, caller, layer.name);
  return sql`(select id, layer, project_id, "time", attributes, geometry from ${mapFeature}
    where ${eq(mapFeature.layer, layer.name)} and ${isVisible} ${others}) features`;
}

const sliceSize = 4000;

/** In slices, with a pause after each: the embedded database serves nobody else while it reads. */
export async function readRows(
  db: Db,
  caller: Caller | undefined,
  layer: Layer,
  condition?: SQL,
): Promise<Row[]> {
  const rows: Row[] = [];
  for (;;) {
    const slice = await db
      .select({
        id: sql<number>`id`,
        projectId: sql<number | null>`project_id`,
        time: sql`"time"`.mapWith(mapFeature.time),
        attributes: sql<Attributes>`attributes`,
        geometry: sql<Geometry | null>`geometry`,
      })
      .from(features(db, caller, layer))
      .where(and(condition, sql`id > ${rows.at(-1)?.id ?? 0}`))
      .orderBy(sql`id`)
      .limit(sliceSize);
    rows.push(...slice);
    if (slice.length < sliceSize) return rows;
    await setImmediate();
  }
}

/** The different values of some fields, under the names given for them, in the order in which rows were added. */
export async function distinctValues(
  db: Db,
  caller: Caller,
  layer: Layer,
  fields: Record<string, string>,
  condition?: SQL,
) {
  const columns = Object.entries(fields).map(([name, field]) => [name, column(layer, field)] as const);
  return db
    .select(Object.fromEntries(columns))
    .from(features(db, caller, layer))
    .where(and(condition, ...columns.map(([, value]) => sql`${value} is not null`)))
    .groupBy(sql.raw(columns.map((_, i) => i + 1).join(", ")))
    .orderBy(sql`min(id)`)
    .limit(1000);
}

export type NewRow = Pick<
  typeof mapFeature.$inferInsert,
  "layer" | "projectId" | "time" | "attributes" | "geometry"
>;

/** As one value: binding each field by itself takes several times as long. */
export async function insertRows(db: Db, rows: NewRow[]) {
  await db.execute(sql`
    insert into ${mapFeature} (layer, project_id, "time", attributes, geometry)
    select * from jsonb_to_recordset(${JSON.stringify(rows)}::text::jsonb)
      as given(layer text, "projectId" integer, "time" timestamptz, attributes jsonb, geometry jsonb)`);
}
