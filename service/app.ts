import { existsSync } from "node:fs";
import { join } from "node:path";
import compress from "@fastify/compress";
import type { FastifyInstance, FastifyServerOptions } from "fastify";
import { caseInbox } from "../contract/case-inbox";
import { concerns } from "../contract/concerns";
import { labels } from "../contract/labels";
import { shell } from "../contract/shell";
import { signIn } from "../contract/sign-in";
import { survey } from "../contract/survey";
import { translation } from "../contract/translation";
import { waysIn } from "../contract/ways-in";
import { caseInboxHandlers } from "./case-inbox/endpoints";
import { serveAttachments } from "./concerns/attachments";
import { concernHandlers } from "./concerns/endpoints";
import type { Config } from "./core/config";
import type { Db } from "./core/database";
import { addEndpoints, type Service } from "./core/endpoints";
import { Files } from "./core/files";
import { createHttp } from "./core/http";
import { builtClient, keepToPublicAddress, servePages } from "./core/pages";
import { addSystemsAround } from "./demo/around/add";
import { addIdentityServer } from "./identity/server";
import { codeExchange, tokenVerifier } from "./identity/tokens";
import { labelHandlers } from "./labels/endpoints";
import { serveLabels } from "./labels/files";
import { loadLanguages } from "./reference/languages";
import { loadMenus } from "./reference/menus";
import { shellHandlers } from "./shell/endpoints";
import { signInHandlers } from "./sign-in/endpoints";
import { waysInHandlers } from "./sign-in/ways-in";
import { surveyHandlers } from "./survey/endpoints";
import { translationHandlers } from "./translation/endpoints";
import { createTranslator } from "./translation/translator";

interface AppOptions {
  logger?: FastifyServerOptions["logger"];
  serverFactory?: FastifyServerOptions["serverFactory"];
}

/** The whole service, ready to listen. */
export async function buildApp(config: Config, db: Db, options: AppOptions = {}): Promise<FastifyInstance> {
  await loadLanguages(db);
  await loadMenus(db);
  const app = createHttp({ logger: options.logger ?? false, serverFactory: options.serverFactory });
  await app.register(compress, { threshold: 1024, encodings: ["gzip"] });
  keepToPublicAddress(app, config);
  const local = config.identityUrl ? undefined : await addIdentityServer(app, config, db);
  serveLabels(app);
  const service: Service = {
    config,
    db,
    files: new Files(join(config.dataDir, "files")),
    verifyToken: tokenVerifier(config, local),
    translate: createTranslator(config, app.log),
  };

  addEndpoints(app, service, signIn, signInHandlers(codeExchange(app, config, local)));
  addEndpoints(app, service, survey, surveyHandlers);
  addEndpoints(app, service, labels, labelHandlers);
  addEndpoints(app, service, waysIn, waysInHandlers);
  addEndpoints(app, service, translation, translationHandlers);
  addEndpoints(app, service, caseInbox, caseInboxHandlers);
  addEndpoints(app, service, concerns, concernHandlers);
  serveAttachments(app, service);
  addEndpoints(app, service, shell, shellHandlers);

  addSystemsAround(app, config, db);
  if (existsSync(builtClient)) await servePages(app, config);
  return app;
}
