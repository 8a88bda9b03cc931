/*
 * Puts the service together in a fixed order: reference rows and storage, the HTTP server,
 * identity, the shared service object, and then the endpoints and routes of each subject. The
 * service object must be complete before the subjects get it. The app is returned without
 * listening, which is left to the caller.
 */
import { existsSync } from "node:fs";
import compress from "@fastify/compress";
import { sql } from "drizzle-orm";
import type { FastifyInstance, FastifyServerOptions } from "fastify";
import { contracts } from "../contract/subjects";
import type { Config } from "./core/config";
import type { Db } from "./core/database";
import { addStandIns } from "./demo/stand-ins/add";
import { Files } from "./files/attachments";
import { serveGeneratedFiles } from "./files/generated";
import { watchImports } from "./files/imports";
import { prepareStorage } from "./files/storage";
import { ExternalSessions } from "./identity/external-sessions";
import { addIdentityServer } from "./identity/server";
import { identityClient, tokenVerifier } from "./identity/tokens";
import { loadMenus } from "./reference/granted-menus";
import { loadLanguages } from "./reference/languages";
import { findCaller } from "./requests/access";
import { addEndpoints, type Service } from "./requests/endpoints";
import { createHttp } from "./requests/http";
import { builtClient, servePages } from "./requests/pages";
import { guardAddress } from "./requests/public-address";
import { createTranslator } from "./shell/translation/translator";
import { subjects } from "./subjects";

interface AppOptions {
  logger?: FastifyServerOptions["logger"];
  serverFactory?: FastifyServerOptions["serverFactory"];
}

/** Brings the rows that every installation has up to date. */
export async function loadReferenceData(db: Db, config: Pick<Config, "publicUrl">) {
  // The lock is held until the transaction ends. If one step fails, none of the rows change.
  await db.transaction(async (tx) => {
    // Processes that start together take turns.
    await tx.execute(sql`select pg_advisory_xact_lock(7131)`);
    await loadLanguages(tx);
    await loadMenus(tx);
    // onStart is optional, and the subjects take their turns within the same transaction.
    for (const subject of Object.values(subjects)) await subject.onStart?.(tx, config);
  });
}

/** The whole service, ready to listen. */
export async function buildApp(config: Config, db: Db, options: AppOptions = {}): Promise<FastifyInstance> {
  await loadReferenceData(db, config);
  await prepareStorage(db, config.dataDir);
  const { logger = false, serverFactory } = options;
  const app = createHttp({ logger, serverFactory, trustedProxies: config.trustedProxies });
  // Must come before the routes, since it hooks into those added later. Replies under 1024 bytes
  // stay uncompressed.
  await app.register(compress, { threshold: 1024, encodings: ["gzip"] });
  guardAddress(app, config);
  // Without an identityUrl the app runs its own identity server. Otherwise local is undefined, and
  // the client and the verifier below have only the config to go by.
  const local = config.identityUrl ? undefined : await addIdentityServer(app, config, db);
  const askIdentity = identityClient(app, config, local);
  // The templates of all subjects end up in one object, so two subjects must not use the same
  // template name: the later would replace the earlier.
  const service: Service = {
    config,
    db,
    files: new Files(config.dataDir),
    verifyToken: tokenVerifier(config, local),
    askIdentity,
    externalSessions: new ExternalSessions({ db, config, ask: askIdentity, log: app.log }),
    translate: createTranslator(config, db, app.log),
    templates: Object.assign({}, ...Object.values(subjects).map(({ templates }) => templates)),
  };

  app.decorate("service", service);
  // The name pairs a subject's handlers with its contract, so both objects need the same keys.
  for (const name of Object.keys(subjects) as (keyof typeof subjects)[]) {
    addEndpoints(app, service, contracts[name], subjects[name].handlers);
    await subjects[name].routes?.(app, service);
  }

  serveGeneratedFiles(app, service, (request) => findCaller(service, request));
  await watchImports(app, service);
  addStandIns(app, config, db);
  // Without a built client the endpoints still work, but no pages are served from here.
  if (existsSync(builtClient)) await servePages(app, config);
  return app;
}
