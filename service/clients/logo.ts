/*
 * Finds the logo of a client in the data folder and serves it to that client's members. The route
 * never builds a path from a name it has not seen in the folder: logoOf lists the files, and the
 * requested name must equal the one it finds for the caller's client. An SVG can carry scripts, so
 * the answer has a policy that runs none of them.
 */
import { readdir, readFile } from "node:fs/promises";
import { extname, join, parse } from "node:path";
import { eq } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import { picturesPath } from "../../contract/roots";
import { findCaller } from "../requests/access";
import type { Service } from "../requests/endpoints";
import { client } from "../tables/clients";

/**
 * Also the list of what counts as a logo: files with other extensions are passed over. Keys are
 * lower case, so extensions are lowered before the lookup.
 */
const types: Record<string, string> = {
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".gif": "image/gif",
  ".ico": "image/x-icon",
  ".svg": "image/svg+xml",
};
const folderIn = (dataDir: string) => join(dataDir, "clientlogo");

/** The file that is named by the client's code. */
export async function logoOf(dataDir: string, { code }: { code: string }) {
  // A folder that is missing or cannot be read counts as empty, which means no logo.
  const files = await readdir(folderIn(dataDir)).catch(() => []);
  const isOwn = ({ name, ext }: { name: string; ext: string }) =>
    name.toLowerCase() === code.toLowerCase() && ext.toLowerCase() in types;
  return files.find((file) => isOwn(parse(file))) ?? null;
}

/** Serves members the logo of their own organisation. */
export function serveLogo(app: FastifyInstance, service: Service) {
  const { db, config } = service;
  app.get<{ Params: { name: string } }>(`/${picturesPath}clientlogo/:name`, async (request, reply) => {
    const { name } = request.params;
    const caller = await findCaller(service, request);
    // Without a caller there is no owner, and the request ends in the same 404 as a wrong name.
    const [owner] = caller ? await db.select().from(client).where(eq(client.id, caller.clientId)) : [];
    const type = types[extname(name).toLowerCase()];
    if (!owner || !type || name !== (await logoOf(config.dataDir, owner))) return reply.code(404).send();
    // The file may vanish between the listing and this read.
    const bytes = await readFile(join(folderIn(config.dataDir), name)).catch(() => undefined);
    if (!bytes) return reply.code(404).send();
    return reply
      .type(type)
      .header("Cache-Control", "private, max-age=3600")
      .header("X-Content-Type-Options", "nosniff")
      .header("Content-Security-Policy", "default-src 'none'; style-src 'unsafe-inline'; sandbox")
      .send(bytes);
  });
}
