/*
 * Registers a POST route for each endpoint of a subject and carries a request through it to the
 * answer. The steps hang on Fastify's hooks, in this order: rights, taking an attachment out of
 * the stream, filling in a missing body, validation, and then the handler inside its limits. The
 * first hook sets `request.caller`, and the later steps choose by it whose limits count and
 * whether a repeated request is caught. The types tie each handler to the access, request and
 * answer of its endpoint.
 */
import type { FastifyBaseLogger, FastifyInstance, FastifyReply, FastifyRequest } from "fastify";
import type {
  Access,
  AnswerOf,
  Endpoint,
  Envelope,
  RequestOf,
  Rights,
  Subject,
} from "../../contract/endpoint";
import { endpointPath, type ServiceRoot } from "../../contract/roots";
import { hasInfinity } from "../core/bodies";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { fewRequestsAtATime } from "../core/limiter";
import { Refusal } from "../core/refusal";
import { limitSender } from "../core/sender";
import { extractAttachment } from "../files/attachment-stream";
import type { Files } from "../files/attachments";
import type { Templates } from "../files/templates";
import { finishUpload, startUpload } from "../files/uploads";
import type { ExternalSessions } from "../identity/external-sessions";
import type { AskIdentity, VerifyToken } from "../identity/tokens";
import { authorize } from "./access";
import type { Caller } from "./caller";
import { once } from "./idempotency";
import { withLimits } from "./schemas";

interface Translation {
  /** False when the language was not detected. */
  recognised: boolean;
  /** The language code of the text. */
  source?: string;
  /** Missing where the translation failed. */
  translated?: string;
}
/** Throws only beyond the person's share of the day: otherwise a text that cannot be translated is shown as it is. */
export type Translate = (userId: number, text: string, target: string) => Promise<Translation>;

/** The dependencies that every subject gets. */
export interface Service {
  config: Config;
  db: Db;
  files: Files;
  verifyToken: VerifyToken;
  askIdentity: AskIdentity;
  externalSessions: ExternalSessions;
  translate: Translate;
  templates: Templates;
}

export interface PublicCall<Body> {
  body: Body;
  service: Service;
  db: Db;
  log: FastifyBaseLogger;
  request: FastifyRequest;
  reply: FastifyReply;
}

export interface Call<Body> extends PublicCall<Body> {
  caller: Caller;
}

/** A stranger has no `caller`. */
export interface MixedCall<Body> extends PublicCall<Body> {
  caller?: Caller;
}

/**
 * The access decides what a handler may rely on: no `caller` for "public", a possible one for
 * "signedInOrStranger", and a certain one for everything else.
 */
type CallOf<E> = E extends { access: "public" }
  ? PublicCall<RequestOf<E>>
  : E extends { access: "signedInOrStranger" }
    ? MixedCall<RequestOf<E>>
    : Call<RequestOf<E>>;
type Handler<E> = (call: CallOf<E>) => Promise<AnswerOf<E> & Partial<Envelope>>;
/** One handler for each endpoint, so a missing one does not compile. */
export type HandlersOf<Endpoints> = { [N in keyof Endpoints]: Handler<Endpoints[N]> };
/** Those of a subject, by service root. */
export type Handlers<S> = { [R in keyof S]: HandlersOf<S[R]> };

const envelope = {
  responseCode: { type: "integer" },
  responseMessage: { type: "string" },
  messageKey: { type: "string" },
  messageValues: { type: "object", additionalProperties: true },
};

/**
 * Fastify leaves out properties that the schema does not name. Without the envelope and
 * `reference` here, a refusal sent with status 200 would lose its code and message.
 */
function answerSchema({ answer, options }: Endpoint) {
  if (options.bareAnswer) return answer;
  // Refusals leave the promised fields out, so none of them is required on the way out.
  return { type: "object", properties: { ...envelope, reference: { type: "string" }, ...answer.properties } };
}

/** Public requests carry only names, passwords and tokens. */
const publicBodyLimit = 16 * 1024;

/** Nothing where the request is served as a stranger's. */
function rightsNeeded(access: Access, request: FastifyRequest): Rights | undefined {
  // A cookie alone does not count here: without an `Authorization` header the request is served as
  // a stranger's, even if its browser has a session.
  if (access === "signedInOrStranger") return request.headers.authorization ? "signedIn" : undefined;
  return access === "public" ? undefined : access;
}

function addEndpoint(
  app: FastifyInstance,
  service: Service,
  url: string,
  endpoint: Endpoint,
  handler: Handler<Endpoint>,
) {
  const { access, options } = endpoint;
  const { attachmentField, bodyLimit, bareAnswer, bareText, rateLimit = "calls" } = options;
  const isPublic = access === "public" || access === "signedInOrStranger";
  // Without a caller, the request counts against its sender, and the limiter can see by the last
  // argument whether the reply was set to 400 or more. `finishUpload` runs under the same two
  // conditions as `startUpload` in `onRequest`: a `bodyLimit` and a caller.
  const withinLimits = <T>(request: FastifyRequest, reply: FastifyReply, work: () => Promise<T>) => {
    if (!request.caller) return limitSender(service, request, rateLimit, work, () => reply.statusCode >= 400);
    return bodyLimit && request.caller ? finishUpload(service, request.caller, request, work) : work();
  };
  // Without a `bodyLimit` of its own, a route open to strangers stops at 16,384 bytes, and any
  // other keeps the limit of the app.
  app.route({
    method: "POST",
    url,
    bodyLimit: bodyLimit ?? (isPublic ? publicBodyLimit : undefined),
    config: { isEndpoint: true, bareText, bareAnswer, isPublic },
    schema: { body: withLimits(endpoint.request), response: { 200: answerSchema(endpoint) } },
    // Rights are checked before the body is read.
    onRequest: async (request, reply) => {
      const rights = rightsNeeded(access, request);
      if (!rights) return;
      request.caller = await authorize(service, request, rights, options);
      if (bodyLimit) startUpload(request.caller, request, reply);
    },
    // Runs before the body is parsed, so the parser and the schema see what `extractAttachment`
    // passes on in place of the original stream.
    preParsing: async (request, _reply, payload) =>
      attachmentField && bodyLimit
        ? extractAttachment(request, payload, attachmentField, bodyLimit)
        : payload,
    // A request without a body would otherwise fail the schema as a whole. As an empty object it
    // passes where no field is required, and elsewhere the refusal can name the missing field.
    preValidation: async (request) => {
      request.body ??= {};
    },
    handler: async (request, reply) => {
      const { body, caller, log } = request;
      // JSON cannot write infinity, but a number such as 1e999 is parsed to it.
      if (hasInfinity(body)) throw new Refusal(400, "The request does not fit: a number is not finite.");
      const call = { body, caller, service, db: service.db, log, request, reply };
      const work = () => withinLimits(request, reply, () => handler(call as Call<never>));
      // From the outside in, a caller's request passes `fewRequestsAtATime`, `once`,
      // `withinLimits` and then the handler. A stranger's skips the first, and takes the second
      // only where the endpoint asks for it by `options.once`.
      const answerOnce = () => (caller || options.once ? once(service.db, request, reply, work) : work());
      const answer = await (caller ? fewRequestsAtATime(caller.userId, answerOnce) : answerOnce());
      // The handler's answer is spread last, so a `responseCode` or message of its own replaces
      // the one for success.
      return bareAnswer ? answer : { responseCode: 100, responseMessage: "Success", ...answer };
    },
  });
}

export function addEndpoints(app: FastifyInstance, service: Service, subject: Subject, handlers: object) {
  for (const [root, endpoints] of Object.entries(subject))
    for (const [name, endpoint] of Object.entries(endpoints)) {
      const url = endpointPath(root as ServiceRoot, name);
      addEndpoint(
        app,
        service,
        url,
        endpoint,
        (handlers as Handlers<Subject>)[root]?.[name] as Handler<Endpoint>,
      );
    }
}

/**
 * The error handler reads these too. The flags are optional because routes registered elsewhere
 * need not set them; without `isEndpoint`, a refusal is told by the status.
 */
declare module "fastify" {
  interface FastifyInstance {
    service: Service;
  }
  interface FastifyRequest {
    caller: Caller | undefined;
  }
  interface FastifyContextConfig {
    isEndpoint?: boolean;
    bareText?: boolean;
    bareAnswer?: boolean;
    isPublic?: boolean;
  }
}
