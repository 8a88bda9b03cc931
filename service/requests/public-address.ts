import type { FastifyInstance, FastifyRequest } from "fastify";
import { isThisMachine } from "../core/addresses";
import type { Config } from "../core/config";

/** Every sender and host name that a proxy has noted on the request. */
function forwardedNames({ headers }: FastifyRequest): string[] {
  const listed = ["x-forwarded-for", "x-real-ip", "x-forwarded-host"].flatMap(
    (name) => headers[name]?.toString().split(",") ?? [],
  );
  const standard = [...(headers.forwarded ?? "").matchAll(/\b(?:for|host)="?([^";,]*)/gi)];
  return [...listed, ...standard.map(([, name = ""]) => name)];
}

function comesFromElsewhere(request: FastifyRequest): boolean {
  const { host = "", origin = "", via } = request.headers;
  // A proxy that adds no header may still speak HTTP/1.0, which no browser does.
  if (via || request.raw.httpVersion === "1.0") return true;
  const names = forwardedNames(request);
  // A page under another name leads to the right one by itself.
  if (request.method !== "GET") names.push(host, ...(URL.canParse(origin) ? [new URL(origin).host] : []));
  return !names.every(isThisMachine);
}

/** Refuses strangers to a local demo, and asks browsers to stay with https where the public address has it. */
export function guardAddress(app: FastifyInstance, { publicUrl, isLocalDemo }: Config) {
  const { protocol } = new URL(publicUrl);
  app.addHook("onRequest", async (request, reply) => {
    // On the raw response, so that the identity server's own answers carry it too.
    if (protocol === "https:") reply.raw.setHeader("Strict-Transport-Security", "max-age=31536000");
    if (isLocalDemo && comesFromElsewhere(request))
      return reply
        .code(403)
        .send("Others reach this service by a proxy. Set PUBLIC_URL to its address, and DEMO_PASSWORD.");
  });
}
