import type { FastifyError, FastifyInstance, FastifyReply, FastifyRequest } from "fastify";
import { forLog } from "../core/for-log";
import { logLimit, RateLimited } from "../core/rate-limit";
import { Refusal } from "../core/refusal";
import { breakdownPage } from "../identity/form";

/**
 * PostgreSQL's codes for a value that passed its schema and still cannot be stored: too long, out of range, no date or
 * number, an unknown reference, too large for an index. Either a check is missing or we made the value ourselves, so
 * the sender gets a refusal and the log an error.
 */
const badValueCodes = /^(2200[13789]|22021|2201[WX]|22P0[25]|23503|54000)$/;

const badValue = () => new Refusal(400, "The request does not fit: one of its values is not valid.");

/** What a person has written or chosen beyond a limit of the contract, by the schema's keyword. */
const longText = ["text_tooLong", "This text is too long: up to {count} characters fit."] as const;
const tooMuch: Record<string, readonly [key: string, english: string]> = {
  maxLength: longText,
  maxDecodedLength: longText,
  maxItems: ["refusal_tooMany", "That is too many at once: the limit is {count}."],
};

/** The refusal for a wrong request; undefined when the fault is ours. */
function asRefusal(error: FastifyError): Refusal | undefined {
  if (error.code === "FST_ERR_CTP_BODY_TOO_LARGE")
    return new Refusal(413, "The request is too large.", { messageKey: "refusal_tooLarge" });
  if (error.validation) {
    const [first] = error.validation;
    const [messageKey, message] = tooMuch[first?.keyword ?? ""] ?? [];
    if (message)
      return new Refusal(400, message, { messageKey, messageValues: { count: Number(first?.params.limit) } });
    const field = first?.instancePath.slice(1) || String(first?.params?.missingProperty ?? "");
    return new Refusal(
      400,
      `The request does not fit: ${[field, first?.message].filter(Boolean).join(" ")}.`,
    );
  }
  if (error.statusCode && error.statusCode < 500) return new Refusal(400, "The request could not be read.");
}

function refuse(request: FastifyRequest, reply: FastifyReply, refusal: Refusal, reference?: string) {
  const answer = { responseCode: refusal.code, responseMessage: refusal.message, ...refusal.more, reference };
  const { isEndpoint, isPublic, bareAnswer } = request.routeOptions.config;
  // Whoever asks for a file or another kind of answer reads only the status.
  if (!isEndpoint)
    return reply.code(refusal.code >= 400 && refusal.code < 500 ? refusal.code : 400).send(answer);
  // Pages take any other status for a broken network.
  if (!bareAnswer) return reply.code(200).send(answer);
  // As text, or the answer's schema would turn it into `true`. Before sign-in, pages read only the status of these.
  const status = isPublic ? (refusal.code === 429 ? 429 : 400) : 200;
  return reply.code(status).type("application/json").send(JSON.stringify(answer));
}

export function answerFailures(app: FastifyInstance) {
  app.setErrorHandler((error: FastifyError | Refusal, request, reply) => {
    if (error instanceof RateLimited) logLimit(request, error, request.caller ? undefined : request.ip);
    const { url } = request.routeOptions;
    if (error instanceof Refusal) {
      if (error.cause) request.log.error({ url, reason: error.cause }, error.message);
      return refuse(request, reply, error);
    }
    const err = forLog(error);
    // Before the whole body had come, or the answer had gone: a phone lost its network, or somebody closed the page.
    const isUnread = err.code === "ERR_STREAM_PREMATURE_CLOSE" && reply.raw.destroyed;
    if (request.raw.readableAborted || isUnread) {
      request.log.info({ url }, "A client went away");
      return reply.code(400).send();
    }
    const refusal = asRefusal(error);
    if (refusal) {
      request.log.warn({ url, reason: err.message }, "A request did not fit");
      return refuse(request, reply, refusal, request.id);
    }
    if (badValueCodes.test(err.code ?? "")) {
      // The database's own message quotes the value.
      request.log.error({ url, err: { ...err, message: err.code } }, "The database refused a value");
      return refuse(request, reply, badValue(), request.id);
    }
    request.log.error({ url, err }, "A request broke down");
    const responseMessage = `Something went wrong on our side. Reference: ${request.id}`;
    // A person sees this answer itself, as after the form of the sign-in.
    if (request.headers.accept?.includes("text/html")) {
      const { headers, body } = breakdownPage(request.raw, request.id);
      return reply.code(500).headers(headers).send(body);
    }
    return reply.code(500).send({ responseCode: 500, responseMessage, reference: request.id });
  });
}
