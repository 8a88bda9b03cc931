import { realpathSync } from "node:fs";
import { createServer } from "node:http";
import { join, resolve } from "node:path";
import { createServer as createVite, type ViteDevServer } from "vite";
import { base, findPages, pageShell } from "../build/pages";
import { readConfig } from "./core/config";
import { deploymentOf, fillDeployment } from "./requests/pages";
import { run } from "./run";

/** The service with pages that reload as their sources are typed. */
const config = readConfig();
let vite: ViteDevServer;

const root = resolve(import.meta.dirname, "..");
/** A build takes the widgets' styles piece by piece; here the whole sheet is quicker. */
const styles = `<link rel="stylesheet" href="/@fs${root}/node_modules/@mantine/core/styles.layer.css">`;

/** A page's address below the base, or nothing for scripts and pictures. */
function pageSource(url = "") {
  if (!url.startsWith(base)) return undefined;
  const address = new URL(url, "http://here").pathname.slice(base.length).replace(/\.html$/, "") || "index";
  const pages = findPages();
  return (
    pages.get(address) ?? (address.startsWith("pages/") ? pages.get("pages/noPageConfigure") : undefined)
  );
}

await run(config, {
  serverFactory: (handler) => {
    const server = createServer(async (request, response) => {
      const source = request.headers.accept?.includes("text/html") && pageSource(request.url);
      if (source) {
        const html = await vite.transformIndexHtml(
          request.url ?? "",
          pageShell(source).replace("</head>", `${styles}</head>`),
        );
        response.setHeader("Content-Type", "text/html; charset=utf-8");
        return response.end(fillDeployment(html, deploymentOf(source, config)));
      }
      if (request.url?.startsWith(base))
        return vite.middlewares(request, response, () => handler(request, response));
      handler(request, response);
    });
    return server;
  },
  beforeListening: async (server) => {
    vite = await createVite({
      configFile: join(root, "vite.config.ts"),
      server: {
        middlewareMode: true,
        hmr: { server },
        fs: { allow: [root, realpathSync(join(root, "node_modules"))] },
      },
      appType: "custom",
    });
  },
});
