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

/** How many pages import a file, directly or by way of others. */
export function countPagesImporting(source: string): number {
  const known = new Map([[resolve(clientRoot, source), true]]);
  const imports = (file: string): boolean => {
    if (!known.has(file)) {
      known.set(file, false);
      const targets = [
        ...readFileSync(file, "utf8").matchAll(/^(?:import|export) (?!type)[^;]*?from "(\.[^"]+)"/gm),
      ];
      const files = targets.flatMap(([, target]) =>
        [".ts", ".tsx"].map((ending) => resolve(file, "..", target + ending)),
      );
      known.set(file, files.filter(existsSync).some(imports));
    }
    return known.get(file) ?? false;
  };
  return [...findPages().values()].filter((page) => imports(resolve(clientRoot, page))).length;
}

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
