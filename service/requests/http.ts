import { randomUUID } from "node:crypto";
import Fastify, { type FastifyInstance, type FastifyServerOptions, LogController } from "fastify";
import { earlierPaths } from "../../contract/roots";
import { parseBody, storable } from "../core/bodies";
import { Refusal } from "../core/refusal";
import { answerFailures } from "./failures";
import { compileSchemasOnDemand } from "./schemas";
import { closeConnectionsOnStop } from "./stopping";

interface HttpOptions {
  trustedProxies: string[];
  logger: FastifyServerOptions["logger"];
  serverFactory?: FastifyServerOptions["serverFactory"];
}

function rewriteEarlierPath(url = "/"): string {
  const earlier = Object.keys(earlierPaths).find((path) => url.startsWith(`/${path}`));
  return earlier ? `/${earlierPaths[earlier]}${url.slice(earlier.length + 1)}` : url;
}

/** The web server, with this service's body parsers and error handler. */
export function createHttp({ logger, serverFactory, trustedProxies }: HttpOptions): FastifyInstance {
  const app = Fastify({
    logger,
    serverFactory,
    trustProxy: trustedProxies,
    rewriteUrl: (request) => rewriteEarlierPath(request.url),
    // Long enough for a large upload on a slow connection.
    requestTimeout: 15 * 60_000,
    // While the service stops, it still answers what reaches it on open connections.
    return503OnClosing: false,
    logController: new LogController({ disableRequestLogging: true }),
    genReqId: () => randomUUID().slice(-10),
  });
  compileSchemasOnDemand(app);
  closeConnectionsOnStop(app);
  app.decorateRequest("caller", undefined);
  app.decorateRequest("attachment", undefined);
  app.addHook("onRequest", async (request, reply) => {
    if (request.url.includes("%00")) return reply.code(400).send("This address cannot be read.");
    // Pages send "application/json; charset=utf-8;" and "json; charset=utf-8;", which Fastify refuses as malformed.
    const type = request.headers["content-type"];
    if (type && /^\s*(application\/)?json\b/i.test(type))
      request.headers["content-type"] = "application/json";
  });
  app.addContentTypeParser("application/json", { parseAs: "string" }, (request, body: string, done) => {
    if (request.routeOptions.config.bareText) return done(null, storable(body));
    try {
      done(null, parseBody(body));
    } catch {
      done(new Refusal(400, "The request could not be read."));
    }
  });
  app.addContentTypeParser("text/plain", { parseAs: "string" }, (_request, body: string, done) =>
    done(null, storable(body)),
  );
  answerFailures(app);
  const postRoutes = new Set<string>();
  app.decorate("postRoutes", postRoutes);
  app.addHook("onRoute", ({ method, url }) => {
    if (method === "POST") postRoutes.add(url);
  });
  return app;
}

declare module "fastify" {
  interface FastifyInstance {
    /** For the test that calls every route without a session. */
    postRoutes: ReadonlySet<string>;
  }
}
