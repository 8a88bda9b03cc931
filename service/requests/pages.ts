import { readdirSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import fastifyStatic from "@fastify/static";
import type { FastifyInstance, FastifyReply } from "fastify";
import type { Deployment } from "../../contract/deployment";
import type { Config } from "../core/config";
import { textsVersion } from "../reference/languages";

export const builtClient = resolve(import.meta.dirname, "../../dist/client");
const base = "/CVoxtrelApp/";
/** At any address but its own, this page says "Page Not Found". */
const notFoundPage = "pages/noPageConfigure";

const mapPages = "ZuvErivozApplication/";

/** Only the map pages carry the maps' settings. */
export const deploymentOf = (address: string, { deployment, map }: Config): Deployment => ({
  ...deployment,
  textsVersion: textsVersion(),
  ...(address.startsWith(mapPages) && { map: map.pages }),
});

/** Embeds the deployment settings as JSON data, because the content policy forbids inline scripts. */
export function fillDeployment(html: string, deployment: Deployment): string {
  return html.replace('"%DEPLOYMENT%"', () => JSON.stringify(deployment).replaceAll("<", "\\u003c"));
}

function contentPolicy(deployment: Deployment): string {
  const origins = (...addresses: (string | undefined)[]) =>
    [...new Set(addresses.flatMap((a) => (a ? new URL(a).origin : [])))].join(" ");
  const { supportWidget, analyticsUrl, videoSite, labelServers, zoneDirectory, social } = deployment;
  const tiles = Object.values(deployment.map?.tiles ?? {}).map(({ url }) => url);
  const called = [analyticsUrl, supportWidget.scriptUrl, zoneDirectory, social?.apiUrl, social?.dialogUrl];
  return [
    "default-src 'self'",
    `script-src 'self' 'inline-speculation-rules' ${origins(supportWidget.scriptUrl, social?.scriptUrl)}`,
    `frame-src 'self' ${origins(social?.dialogUrl)}`,
    "style-src 'self' 'unsafe-inline'",
    `img-src 'self' data: blob: ${origins(supportWidget.logoUrl, ...tiles)}`,
    `connect-src 'self' ${origins(...called, ...Object.values(labelServers))}`,
    `media-src 'self' ${origins(videoSite)}`,
    "object-src 'none'",
    "base-uri 'none'",
    "frame-ancestors 'self'",
  ].join("; ");
}

interface Page {
  html: string;
  policy: string;
}

const sendPage = (reply: FastifyReply, { html, policy }: Page, status = 200) =>
  reply
    .code(status)
    .type("text/html; charset=utf-8")
    .header("Cache-Control", "no-cache")
    .header("Content-Security-Policy", policy)
    .header("Referrer-Policy", "same-origin")
    .header("X-Content-Type-Options", "nosniff")
    .send(html);

const lastSegment = (path: string) =>
  path
    .toLowerCase()
    .split("/")
    .filter(Boolean)
    .at(-1)
    ?.replace(/\.html$/, "");

/** Leads people to the page that they meant: phones write small letters, and the folders are easily left out. */
function answerUnknown(app: FastifyInstance, pages: Map<string, Page>) {
  const addresses = new Map([...pages.keys()].map((address) => [lastSegment(address), address]));
  const notFound = pages.get(notFoundPage);
  app.setNotFoundHandler((request, reply) => {
    const [path = "", ...query] = request.url.split("?");
    const isPageView = request.method === "GET" && request.headers.accept?.includes("text/html");
    // From inside the dashboard's frame, the entry page would empty the tab's session.
    if (!isPageView || path.startsWith(base + mapPages))
      return reply.code(404).type("text/plain").send("There is nothing at this address.");
    const meant = addresses.get(lastSegment(path));
    if (meant) return reply.redirect([base + meant, ...query].join("?"));
    if (notFound && path.startsWith(`${base}pages/`)) return sendPage(reply, notFound, 404);
    return reply.redirect(`${base}index`);
  });
}

/** Serves the built client. Pages are read once; their scripts carry a digest in the name and never change. */
export async function servePages(app: FastifyInstance, config: Config) {
  const pages = new Map<string, Page>();
  for (const file of readdirSync(builtClient, { recursive: true, encoding: "utf8" })) {
    if (!file.endsWith(".html")) continue;
    const html = readFileSync(join(builtClient, file), "utf8");
    const address = file.replaceAll("\\", "/").replace(/\.html$/, "");
    const deployment = deploymentOf(address, config);
    pages.set(address, { html: fillDeployment(html, deployment), policy: contentPolicy(deployment) });
  }

  await app.register(fastifyStatic, {
    root: join(builtClient, "assets"),
    prefix: `${base}assets/`,
    immutable: true,
    maxAge: "1y",
    preCompressed: true,
  });
  // The help's pictures and the manual keep their names when they change, so browsers must ask again.
  for (const folder of ["img/", "assets/pdf/"])
    await app.register(fastifyStatic, {
      root: join(builtClient, folder),
      prefix: base + folder,
      decorateReply: false,
    });
  app.get("/", (_request, reply) => reply.redirect(`${base}index`));
  // Asked for by browsers on the few pages that name no icon of their own, and by the phone application's first page.
  app.get("/favicon.ico", (_request, reply) =>
    reply.code(204).header("Access-Control-Allow-Origin", "*").send(),
  );
  app.get("/CVoxtrelApp", (_request, reply) => reply.redirect(`${base}index`));
  app.get<{ Params: { "*": string } }>(`${base}*`, (request, reply) => {
    const address = request.params["*"].replace(/\.html$/, "") || "index";
    const page = pages.get(address);
    return page ? sendPage(reply, page) : reply.callNotFound();
  });
  answerUnknown(app, pages);
}
