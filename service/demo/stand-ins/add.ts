import type { FastifyInstance } from "fastify";
import type { Config } from "../../core/config";
import type { Db } from "../../core/database";
import { addHrPortal } from "./hr-portal";
import { addOutboxPage } from "./outbox";
import { addSocialNetwork } from "./social-network";
import { addZoneDirectory } from "./zones";

/** Stand-ins for the outside systems. They let anybody in as anybody, so they answer only in a local demo. */
export function addStandIns(app: FastifyInstance, config: Config, db: Db) {
  if (!config.isLocalDemo) return;
  addOutboxPage(app, db);
  addHrPortal(app, config, db);
  addZoneDirectory(app, config);
  addSocialNetwork(app, config, db);
}
