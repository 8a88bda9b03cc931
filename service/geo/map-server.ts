/*
 * Serves map layers as GeoJSON through one route for GET and POST. The path names the layer, while
 * f, outFields, where and time come from the form or the address and become a list of fields and
 * SQL conditions. An open layer is read without a caller and under the sender's limit; a closed
 * one needs a sign-in. The rows then become features that carry just the fields asked for.
 */
import { and, type SQL, sql } from "drizzle-orm";
import type { FastifyInstance, FastifyRequest } from "fastify";
import { type MapFeature, mapServicesPath, type QueryAnswer } from "../../contract/map-services";
import { badInput, Refusal } from "../core/refusal";
import { limitSender } from "../core/sender";
import { authorize } from "../requests/access";
import type { Service } from "../requests/endpoints";
import { type Layer, servedLayers } from "./layers";
import { type Row, readRows } from "./queries";
import { readWhere } from "./where";

/** A value of the form or of the address. */
export function parameter({ body, query }: FastifyRequest, name: string): string | undefined {
  // The form goes before the address. Only null or undefined falls through, so an empty text in
  // the form still hides the value in the address.
  const value = (body as Record<string, unknown> | null)?.[name] ?? (query as Record<string, unknown>)[name];
  // A name repeated in the address arrives as an array and is refused here.
  if (value !== undefined && typeof value !== "string") throw badInput(`${name} must be one text.`);
  return value;
}

/** "from,to" in milliseconds. The end is left out, so that neighbouring intervals share no row. Rows without a time stay. */
function readTime(time: string | undefined): SQL | undefined {
  if (!time) return undefined;
  const [, from, to] = /^(-?\d{1,13}),\s*(-?\d{1,13})$/.exec(time) ?? [];
  if (!from || !to) throw badInput("time must be two numbers of milliseconds.");
  const moment = (milliseconds: string) => sql`${new Date(Number(milliseconds)).toISOString()}::timestamptz`;
  return sql`("time" is null or "time" >= ${moment(from)} and "time" < ${moment(to)})`;
}

function readFields(outFields: string, layer: Layer): string[] {
  if (outFields === "*") return [...layer.fields.keys()];
  // The set drops repeated names: "A, B,A" gives A and B.
  const fields = [...new Set(outFields.split(",").map((field) => field.trim()))];
  if (!fields.every((field) => layer.fields.has(field))) throw badInput("outFields names an unknown field.");
  return fields;
}

function toFeature(row: Row, layer: Layer, fields: string[]): MapFeature {
  const [LON, LAT] = row.geometry?.type === "Point" ? row.geometry.coordinates : [];
  // Attributes follow the point's coordinates, so a row with a LON and LAT of its own, such as a
  // country with an outline, keeps them. PROJECTID comes after both, so no attribute replaces it.
  const all: MapFeature["properties"] = { LON, LAT, ...row.attributes, PROJECTID: row.projectId };
  if (layer.dateField) all[layer.dateField] = row.time;
  const properties = Object.fromEntries(fields.map((field) => [field, all[field] ?? null]));
  return { type: "Feature", id: row.id, properties, geometry: row.geometry };
}

async function query(service: Service, request: FastifyRequest, path: string): Promise<QueryAnswer> {
  const layer = path.endsWith("/query") ? servedLayers.get(path.slice(0, -"/query".length)) : undefined;
  // Stands before the 404, so an unknown path passes through authorize just as a closed layer
  // does.
  const caller = layer?.isOpen ? undefined : await authorize(service, request, "signedIn");
  if (!layer) throw new Refusal(404, "There is no such layer.");
  if ((parameter(request, "f") ?? "geojson") !== "geojson") throw badInput("f must be geojson.");
  const fields = readFields(parameter(request, "outFields") ?? "*", layer);
  const where = readWhere(parameter(request, "where") ?? "1=1", layer);
  const read = () => readRows(service.db, caller, layer, and(where, readTime(parameter(request, "time"))));
  const rows = await (caller ? read() : limitSender(service, request, "reads", read));
  return { type: "FeatureCollection", features: rows.map((row) => toFeature(row, layer, fields)) };
}

/** The one route of the map server. A refusal is an answer with `error`. */
export function serveMapLayers(app: FastifyInstance, service: Service) {
  app.addContentTypeParser(
    "application/x-www-form-urlencoded",
    { parseAs: "string" },
    (_request, body: string, done) => done(null, Object.fromEntries(new URLSearchParams(body))),
  );
  app.route<{ Params: { "*": string } }>({
    method: ["GET", "POST"],
    url: `/${mapServicesPath}*`,
    bodyLimit: 64 * 1024,
    handler: (request, reply) => {
      reply.header("Cache-Control", "no-store");
      // query is async, so whatever it throws arrives here as a rejection. A Refusal becomes the
      // body of an ordinary answer; other errors go on to Fastify.
      return query(service, request, request.params["*"]).catch((error) => {
        if (error instanceof Refusal) return { error: { code: error.code, message: error.message } };
        throw error;
      });
    },
  });
}
