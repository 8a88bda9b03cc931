import type { FastifyInstance } from "fastify";
import type { Config } from "../../core/config";
import type { Db } from "../../core/database";
import { addHrPortal } from "./hr-portal";
import { addOutboxPage } from "./outbox";
import { addSocialNetwork } from "./social-network";
import { addZoneDirectory } from "./zones";

/**
 * Stand-ins for the outside systems, as pages of this machine. They let anybody in as anybody, so they answer only
 * in a local demo, and only under its own address: another site's name may be made to lead here.
 */
export function addStandIns(app: FastifyInstance, config: Config, db: Db) {
  if (!config.isLocalDemo) return;
  const { host, origin } = new URL(config.publicUrl);
  app.register(async (standIns) => {
    standIns.addHook("onRequest", async (request, reply) => {
      if (request.headers.host !== host) return reply.redirect(`${origin}${request.url}`);
    });
    addOutboxPage(standIns, db);
    addHrPortal(standIns, config, db);
    addZoneDirectory(standIns, config);
    addSocialNetwork(standIns, config, db);
  });
}
