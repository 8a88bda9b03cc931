import { existsSync, readdirSync, readFileSync } from "node:fs";
import { basename, relative, resolve } from "node:path";
import type { Plugin } from "vite";

export const clientRoot = resolve(import.meta.dirname, "../client");
/** The folder of the web deployment. Links that people have saved and shared hold it. */
export const base = "/CVoxtrelApp/";

/** The subject folders under pages/ group the sources; addresses do not show them. */
function addressOf(source: string): string {
  const path = source.replace(/\.page\.tsx?$/, "");
  return source.startsWith("pages/") ? `pages/${basename(path)}` : path;
}

/** Every page of the client: its address below the base, and its source. */
export function findPages(): Map<string, string> {
  const pages = new Map<string, string>();
  for (const found of readdirSync(clientRoot, { recursive: true, encoding: "utf8" })) {
    if (!/\.page\.tsx?$/.test(found)) continue;
    const source = found.replaceAll("\\", "/");
    const address = addressOf(source);
    const other = pages.get(address);
    if (other) throw new Error(`${source} and ${other} both claim the address ${address}`);
    pages.set(address, source);
  }
  return pages;
}

const directImports = new Map<string, string[]>();

/** The scripts that a source loads at once, directly or by way of others, itself included. */
export function importsOf(source: string): Set<string> {
  const found = new Set([resolve(clientRoot, source)]);
  for (const file of found) {
    if (!directImports.has(file)) {
      const targets = [
        ...readFileSync(file, "utf8").matchAll(/^(?:import|export) (?!type)[^;]*?from "(\.[^"]+)"/gm),
      ];
      const files = targets.flatMap(([, target]) =>
        [".ts", ".tsx", "/index.ts"].map((ending) => resolve(file, "..", target + ending)),
      );
      directImports.set(file, files.filter(existsSync));
    }
    for (const imported of directImports.get(file) ?? []) found.add(imported);
  }
  return found;
}

export const countPagesImporting = (source: string) =>
  [...findPages().values()].filter((page) => importsOf(page).has(resolve(clientRoot, source))).length;

export function pageShell(source: string): string {
  return readFileSync(resolve(import.meta.dirname, "shell.html"), "utf8").replace("%SOURCE%", `/${source}`);
}

/** Gives each *.page.ts(x) an HTML page of its own, so that a new page touches no list. */
export function pages(): Plugin {
  const found = findPages();
  const shells = new Map(
    [...found].map(([address, source]) => [resolve(clientRoot, `${address}.html`), source]),
  );
  return {
    name: "pages",
    config: () => ({
      build: {
        rolldownOptions: {
          input: Object.fromEntries([...found.keys()].map((a) => [a, resolve(clientRoot, `${a}.html`)])),
        },
      },
    }),
    resolveId: (id) => (shells.has(id) ? id : undefined),
    load(id) {
      const source = shells.get(id);
      return source ? pageShell(source) : undefined;
    },
  };
}

/**
 * Each widget brings its own part of the toolkit's stylesheet, and only where it is used.
 * The whole sheet would double what the entry page loads.
 */
export function widgetStyles(): Plugin {
  const classMap = /@mantine\/core\/esm\/.*\/(\w+)\.module\.css\.mjs$/;
  const sheets = new Set(readdirSync(resolve(clientRoot, "../node_modules/@mantine/core/styles")));
  return {
    name: "widget-styles",
    apply: "build",
    transform(code, id) {
      const widget = classMap.exec(relative(clientRoot, id).replaceAll("\\", "/"))?.[1];
      if (!widget || !sheets.has(`${widget}.layer.css`)) return;
      return { code: `import "@mantine/core/styles/${widget}.layer.css";\n${code}`, map: null };
    },
  };
}
