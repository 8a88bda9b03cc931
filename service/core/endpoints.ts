import type { FastifyBaseLogger, FastifyInstance, FastifyReply, FastifyRequest } from "fastify";
import type { AnswerOf, Endpoint, Envelope, RequestOf, Subject } from "../../contract/endpoint";
import { type ServiceRoot, serviceRoots, servicesPath } from "../../contract/roots";
import type { Files } from "../files/attachments";
import type { Templates } from "../files/templates";
import { finishUpload, startUpload } from "../files/uploads";
import type { ExchangeCode } from "../identity/tokens";
import { authorize } from "./access";
import type { Caller, VerifyToken } from "./caller";
import type { Config } from "./config";
import type { Db } from "./database";
import { limitSender } from "./sender";

interface Translation {
  /** False where the language of the text could not be told. */
  recognised: boolean;
  /** The language code of the text. */
  source?: string;
  /** Missing where the translation failed. */
  translated?: string;
}
/** Never throws: a conversation is shown as it was written where it cannot be translated. */
export type Translate = (text: string, target: string) => Promise<Translation>;

/** What the service is made of: the same for every subject. */
export interface Service {
  config: Config;
  db: Db;
  files: Files;
  verifyToken: VerifyToken;
  exchangeCode: ExchangeCode;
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

type CallOf<E> = E extends { access: "public" } ? PublicCall<RequestOf<E>> : Call<RequestOf<E>>;
type Handler<E> = (call: CallOf<E>) => Promise<AnswerOf<E> & Partial<Envelope>>;
/** One handler an endpoint: a forgotten one does not compile. */
export type Handlers<S> = { [R in keyof S]: { [N in keyof S[R]]: Handler<S[R][N]> } };

const envelope = {
  responseCode: { type: "integer" },
  responseMessage: { type: "string" },
  messageKey: { type: "string" },
};

function answerSchema({ answer, options }: Endpoint) {
  if (options.bareAnswer) return answer;
  // Refusals leave the promised fields out, so none of them is required on the way out.
  return { type: "object", properties: { ...envelope, reference: { type: "string" }, ...answer.properties } };
}

/** Names, passwords, tokens. */
const strangersBodyLimit = 16 * 1024;

export function addEndpoints(app: FastifyInstance, service: Service, subject: Subject, handlers: object) {
  for (const [root, endpoints] of Object.entries(subject)) {
    for (const [name, endpoint] of Object.entries(endpoints)) {
      const { access, options } = endpoint;
      const url = `/${servicesPath}${serviceRoots[root as ServiceRoot]}${name}`;
      const handler = (handlers as Handlers<Subject>)[root]?.[name] as Handler<Endpoint>;
      app.route({
        method: "POST",
        url,
        bodyLimit: options.bodyLimit ?? (access === "public" ? strangersBodyLimit : undefined),
        config: { bareText: options.bareText, bareAnswer: options.bareAnswer, isPublic: access === "public" },
        schema: { body: endpoint.request, response: { 200: answerSchema(endpoint) } },
        // Strangers are refused before their body is looked at.
        onRequest: async (request, reply) => {
          if (access === "public") return;
          request.caller = await authorize(service, request, access, options);
          if (options.bodyLimit) startUpload(request.caller, request, reply);
        },
        preValidation: async (request) => {
          request.body ??= {};
        },
        handler: async (request, reply) => {
          const call = {
            body: request.body,
            caller: request.caller,
            service,
            db: service.db,
            log: request.log,
            request,
            reply,
          };
          const work = () => handler(call as Call<never>);
          const answer = await (access === "public"
            ? limitSender(service, request, options.rateLimit ?? "calls", work, () => reply.statusCode >= 400)
            : finishUpload(request, work));
          return options.bareAnswer ? answer : { responseCode: 100, responseMessage: "Success", ...answer };
        },
      });
    }
  }
}

declare module "fastify" {
  interface FastifyInstance {
    service: Service;
  }
  interface FastifyRequest {
    caller: Caller | undefined;
  }
  interface FastifyContextConfig {
    bareText?: boolean;
    bareAnswer?: boolean;
    isPublic?: boolean;
  }
}
