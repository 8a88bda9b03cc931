import { readFile } from "node:fs/promises";
import { basename, extname, join } from "node:path";
import type { FastifyInstance } from "fastify";
import { picturesPath } from "../../contract/roots";
import { findCaller } from "../requests/access";
import type { Service } from "../requests/endpoints";
import { logoOf } from "./queries";

const contentTypes: Record<string, string> = {
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".gif": "image/gif",
  ".ico": "image/x-icon",
  ".svg": "image/svg+xml",
};

/** Serves members the logo of their own organisation, from the folder "clientlogo" of the data folder. */
export function serveClientLogo(app: FastifyInstance, service: Service) {
  const { db, config } = service;
  app.get<{ Params: { name: string } }>(`/${picturesPath}clientlogo/:name`, async (request, reply) => {
    const { name } = request.params;
    const caller = await findCaller(service, request);
    const type = contentTypes[extname(name).toLowerCase()];
    if (!caller || !type || name !== (await logoOf(db, caller.clientId))) return reply.code(404).send();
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
