/*
 * Registers one GET route that finds the caller, takes the content type from the name's extension
 * and sends the picture only if its name equals what logoOf gives for the caller's own client.
 * Both 404 replies are alike, so they do not tell a foreign logo from a missing one.
 */
import { readFile } from "node:fs/promises";
import { basename, extname, join } from "node:path";
import type { FastifyInstance } from "fastify";
import { picturesPath } from "../../contract/roots";
import { logoOf, logoTypes } from "../clients/shared";
import { findCaller } from "../requests/access";
import type { Service } from "../requests/endpoints";
import { clientOf } from "./queries";

/** Serves members the logo of their own organisation, from the folder "clientlogo" of the data folder. */
export function serveClientLogo(app: FastifyInstance, service: Service) {
  const { db, config } = service;
  app.get<{ Params: { name: string } }>(`/${picturesPath}clientlogo/:name`, async (request, reply) => {
    const { name } = request.params;
    const caller = await findCaller(service, request);
    // Lower case first, so "Logo.PNG" is looked up as ".png".
    const type = logoTypes[extname(name).toLowerCase()];
    const owner = caller && type && (await clientOf(db, caller.clientId));
    if (!owner || name !== (await logoOf(config.dataDir, owner))) return reply.code(404).send();
    // A file that cannot be read becomes undefined and ends as a 404.
    const bytes = await readFile(join(config.dataDir, "clientlogo", basename(name))).catch(() => undefined);
    if (!bytes) return reply.code(404).send();
    return reply
      .type(type)
      .header("Cache-Control", "private, max-age=3600")
      .header("X-Content-Type-Options", "nosniff")
      .header("Content-Security-Policy", "default-src 'none'; style-src 'unsafe-inline'; sandbox")
      .send(bytes);
  });
}
