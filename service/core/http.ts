import { randomBytes } from "node:crypto";
import Fastify, {
  type FastifyError,
  type FastifyInstance,
  type FastifyServerOptions,
  LogController,
} from "fastify";
import { earlierPaths } from "../../contract/roots";
import { forLog } from "./for-log";
import { logLimit, RateLimited } from "./rate-limit";
import { Refusal } from "./refusal";

interface HttpOptions {
  trustedProxies: string[];
  logger: FastifyServerOptions["logger"];
  serverFactory?: FastifyServerOptions["serverFactory"];
}

/** PostgreSQL keeps every sign but this one. */
const withoutNul = (_key: string, value: unknown) =>
  typeof value === "string" ? value.replaceAll("\0", "") : value;

function atItsPresentPath(url = "/"): string {
  const earlier = Object.keys(earlierPaths).find((path) => url.startsWith(`/${path}`));
  return earlier ? `/${earlierPaths[earlier]}${url.slice(earlier.length + 1)}` : url;
}

/** The web server with this service's manners: how bodies are read and how failures are answered. */
export function createHttp({ logger, serverFactory, trustedProxies }: HttpOptions): FastifyInstance {
  const app = Fastify({
    logger,
    serverFactory,
    trustProxy: trustedProxies,
    rewriteUrl: (request) => atItsPresentPath(request.url),
    // A large picture on a poor line takes minutes; a request that never ends must not keep its place for ever.
    requestTimeout: 15 * 60_000,
    logController: new LogController({ disableRequestLogging: true }),
    genReqId: () => randomBytes(5).toString("hex"),
    ajv: { customOptions: { coerceTypes: true, removeAdditional: false, allErrors: false } },
  });
  app.decorateRequest("caller", undefined);
  // Pages send "application/json; charset=utf-8;" and "json; charset=utf-8;": both are refused as malformed
  // before a parser sees them.
  app.addHook("onRequest", async (request) => {
    const type = request.headers["content-type"];
    if (type && /^\s*(application\/)?json\b/i.test(type))
      request.headers["content-type"] = "application/json";
  });
  app.addContentTypeParser("application/json", { parseAs: "string" }, (request, body: string, done) => {
    if (request.routeOptions.config.bareText) return done(null, body);
    if (!body.trim()) return done(null, {});
    try {
      done(null, JSON.parse(body, body.includes("\\u0000") ? withoutNul : undefined));
    } catch {
      done(new Refusal(400, "The request could not be read."));
    }
  });
  answerFailures(app);
  const postRoutes = new Set<string>();
  app.decorate("postRoutes", postRoutes);
  app.addHook("onRoute", ({ method, url }) => {
    if (method === "POST") postRoutes.add(url);
  });
  return app;
}

/** What a wrong request is told, or nothing when the fault is ours. */
function asRefusal(error: FastifyError | Refusal): Refusal | undefined {
  if (error instanceof Refusal) return error;
  if (error.code === "FST_ERR_CTP_BODY_TOO_LARGE")
    return new Refusal(413, "The request is too large.", { messageKey: "refusal_tooLarge" });
  if (error.validation) {
    const [first] = error.validation;
    const field = first?.instancePath.slice(1) || String(first?.params?.missingProperty ?? "");
    return new Refusal(
      400,
      `The request does not fit: ${[field, first?.message].filter(Boolean).join(" ")}.`,
    );
  }
  if (error.statusCode && error.statusCode < 500) return new Refusal(400, "The request could not be read.");
}

function answerFailures(app: FastifyInstance) {
  app.setErrorHandler((error: FastifyError | Refusal, request, reply) => {
    const refusal = asRefusal(error);
    if (error instanceof RateLimited) logLimit(request, error);
    if (refusal) {
      // Pages take any other status for a broken network.
      const answer = { responseCode: refusal.code, responseMessage: refusal.message, ...refusal.more };
      if (error instanceof Refusal) return reply.code(200).send(answer);
      request.log.warn({ url: request.routeOptions.url, reason: error.message }, "A request did not fit");
      return reply.code(200).send({ ...answer, reference: request.id });
    }
    request.log.error({ url: request.routeOptions.url, err: forLog(error) }, "A request broke down");
    const responseMessage = `Something went wrong on our side. Reference: ${request.id}`;
    return reply.code(500).send({ responseCode: 500, responseMessage, reference: request.id });
  });
}

declare module "fastify" {
  interface FastifyInstance {
    /** For the test that walks over all of them as a stranger. */
    postRoutes: ReadonlySet<string>;
  }
}
