/*
 * Serves the built-in map from files held in memory. A tile request looks up its z/x/y in an index
 * of offsets and gets that slice of one large binary; the other route sends a picture of the
 * earth. Nothing is read until a request needs it.
 */
import type { FastifyInstance } from "fastify";
import { basemapPath } from "../../contract/map-services";
import { once, readBaked, readBakedJson } from "./baked";

const tiles = once(() =>
  Promise.all([
    readBaked("tiles.bin"),
    readBakedJson<Record<string, [offset: number, length: number]>>("tiles.json.gz"),
  ]),
);
const earth = once(() => readBaked("earth.webp"));

const forAWeek = "public, max-age=604800";

/** The built-in basemap, which is everybody's. */
export function serveBasemap(app: FastifyInstance) {
  app.get<{ Params: Record<"z" | "x" | "y", string> }>(
    `/${basemapPath}:z/:x/:y`,
    { compress: false },
    async ({ params: { z, x, y } }, reply) => {
      const [all, ranges] = await tiles();
      const range = ranges[`${z}/${x}/${y}`];
      reply.header("Cache-Control", forAWeek).type("application/vnd.mapbox-vector-tile");
      // The open sea has no tiles.
      if (!range) return reply.send(Buffer.alloc(0));
      // Stored tiles are already gzipped, hence the header here and compression turned off for the
      // route. A range of [100, 40] sends bytes 100 to 139.
      return reply.header("Content-Encoding", "gzip").send(all.subarray(range[0], range[0] + range[1]));
    },
  );
  app.get(`/${basemapPath}earth.webp`, async (_request, reply) =>
    reply
      .header("Cache-Control", forAWeek)
      .type("image/webp")
      .send(await earth()),
  );
}
