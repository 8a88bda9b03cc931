import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { compress } from "./build/compress.ts";
import { base, clientRoot, countPagesImporting, importsOf, pages, widgetStyles } from "./build/pages.ts";

const isPlain = (id: string) =>
  /\.(ts|css|svg)$/.test(id) && !/from "(react|@mantine\/)/.test(readFileSync(id, "utf8"));
const plainFrom = (folders: RegExp) => (id: string) => folders.test(id) && isPlain(id);

const ofEntryPage = importsOf("index.page.ts");
const innerPages = countPagesImporting("frame/inner-page.tsx");

/**
 * Shared chunks hold only what all inner pages use, so that no reporter pays for a grid. What needs the widget toolkit
 * stands apart from what does not: the entry page works without it.
 */
const chunks = [
  { name: "map-library", test: /node_modules\/ol\// },
  { name: "toolkit", test: /node_modules/, minShareCount: innerPages },
  {
    name: "core",
    test: plainFrom(/client\/(common|assets|frame\/(footer|support))/),
    minShareCount: innerPages,
  },
  { name: "sign-in", test: (id: string) => ofEntryPage.has(resolve(id)), minShareCount: 2 },
  { name: "frame", test: /client\/(common|frame|parts)\//, minShareCount: innerPages },
];

export default defineConfig({
  root: clientRoot,
  base,
  plugins: [pages(), widgetStyles(), react(), compress()],
  build: {
    rolldownOptions: { output: { codeSplitting: { groups: chunks } } },
    outDir: "../dist/client",
    emptyOutDir: true,
    target: "es2022",
    modulePreload: { polyfill: false },
    // The large ones are libraries that load when they are asked for, such as the writer of PDF files.
    chunkSizeWarningLimit: 1500,
  },
});
