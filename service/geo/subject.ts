/*
 * Ties the maps into the service: the operations under their endpoint, the routes for layers,
 * geocoders and basemap, the work at the start and the demo data. At the start, the built-in
 * countries are written as rows of a layer, so that they are read by the same query as other
 * layers.
 */
import { eq } from "drizzle-orm";
import { type geo, inMapFolder } from "../../contract/geo";
import { layerPath } from "../../contract/map-services";
import type { Db } from "../core/database";
import type { ServiceSubject } from "../requests/subject";
import { mapFeature } from "../tables/geo";
import { readCountries } from "./baked";
import { serveBasemap } from "./basemap";
import { addMapDemo } from "./demo";
import { operations } from "./endpoints";
import { serveGeocoders } from "./geocoders";
import { serveMapLayers } from "./map-server";
import { insertRows } from "./queries";

async function addCountries(db: Db) {
  const layer = layerPath("countries");
  const known = await db
    .select({ id: mapFeature.id })
    .from(mapFeature)
    .where(eq(mapFeature.layer, layer))
    .limit(1);
  // The start runs again with a filled database. One row is enough to tell, and without this
  // return every start would add all countries once more.
  if (known.length > 0) return;
  const countries = await readCountries();
  await insertRows(
    db,
    countries.map(({ name, at: [LON, LAT], geometry }) => ({
      layer,
      attributes: { NAME: name, LON, LAT },
      geometry,
    })),
  );
}

export const subject: ServiceSubject<typeof geo> = {
  handlers: { restWsUrl: inMapFolder(operations) },
  // In a scope of their own, so that no other route starts to read forms.
  routes: async (app, service) => {
    await app.register(async (scope) => {
      serveMapLayers(scope, service);
      serveGeocoders(scope, service);
      serveBasemap(scope);
    });
  },
  onStart: addCountries,
  demo: addMapDemo,
};
