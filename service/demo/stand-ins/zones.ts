import type { FastifyInstance } from "fastify";
import { type ZoneList, type ZoneServer, zoneDirectoryPath } from "../../../contract/zones";
import type { Config } from "../../core/config";

const zones = [
  { id: 1, name: "Asia-Pacific" },
  { id: 2, name: "Americas" },
  { id: 3, name: "Europe, Middle East and Africa" },
];
const found = { responseCode: 100, responseMessage: "Success" };

/** Stands in for the central zone directory: all zones are served by this machine. */
export function addZoneDirectory(app: FastifyInstance, { publicUrl }: Config) {
  app.post(`/${zoneDirectoryPath}loadZones`, async (): Promise<ZoneList> => ({ ...found, zoneList: zones }));
  app.post<{ Body: { zoneId?: string } }>(
    `/${zoneDirectoryPath}saveOrUpdateDevice`,
    async ({ body }): Promise<ZoneServer> =>
      zones.some((zone) => String(zone.id) === body.zoneId)
        ? { ...found, baseUrl: publicUrl }
        : { responseCode: 404, responseMessage: "There is no such zone." },
  );
}
