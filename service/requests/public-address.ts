import type { FastifyInstance, FastifyRequest } from "fastify";
import type { Config } from "../core/config";
import { bareAddress } from "../core/sender";

const isThisMachine = (address: string) =>
  /^(127(\.\d+){3}|::1|localhost(:\d+)?)$/i.test(bareAddress(address));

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
  // A GET under another name is redirected to the right one instead.
  if (request.method !== "GET") names.push(host, ...(URL.canParse(origin) ? [new URL(origin).host] : []));
  return !names.every(isThisMachine);
}

/** Keeps people on the one public address, which sign-in returns to and which cookies and stores belong to. */
export function enforcePublicAddress(app: FastifyInstance, { publicUrl, port, isLocalDemo }: Config) {
  const { host, origin, protocol } = new URL(publicUrl);
  /** A proxy that does not pass on the typed name asks for the one under which it finds this service. */
  const isProxysName = (name: string) => name.endsWith(`:${port}`) && !host.endsWith(`:${port}`);
  app.addHook("onRequest", async (request, reply) => {
    // On the raw response, so that the identity server's own answers carry it too.
    if (protocol === "https:") reply.raw.setHeader("Strict-Transport-Security", "max-age=31536000");
    if (isLocalDemo && comesFromElsewhere(request))
      return reply
        .code(403)
        .send("Others reach this service by a proxy. Set PUBLIC_URL to its address, and DEMO_PASSWORD.");
    const isPage =
      request.method === "GET" && (request.url === "/" || request.url.startsWith("/CVoxtrelApp/"));
    const asked = request.headers.host;
    if (isPage && asked && asked !== host && !isProxysName(asked))
      return reply.redirect(`${origin}${request.url}`);
  });
}
