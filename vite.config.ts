import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { compress } from "./build/compress.ts";
import { base, clientRoot, countPagesImporting, importsOf, pages, widgetStyles } from "./build/pages.ts";
import { immediateIds, themeVariables } from "./build/toolkit.ts";

const isPlain = (id: string) =>
  /\.(ts|css|svg)$/.test(id) && !/from "(react|@mantine\/)/.test(readFileSync(id, "utf8"));

const ofEntryPage = importsOf("index.page.ts");
const ofFrame = importsOf("frame/inner-page.tsx");
const innerPages = countPagesImporting("frame/inner-page.tsx");

/** What pages without the widget toolkit share with the others. */
const isOfCore = (id: string) =>
  /client\/(assets\/mark|common\/request\/answer-texts)/.test(id) ||
  (/client\/(common(?!\/screen\/(cut-paste|translated))|frame\/(footer|support))/.test(id) &&
    ofFrame.has(resolve(id)));

const smallParts = [
  /@tabler\/icons-react\//,
  /@mantine\/core\/.*(core\/utils\/|DirectionProvider|RadioIcon|AccordionChevron)/,
  /@mantine\/hooks\/.*utils\//,
  /client\/common\/request\/(load-now|outcome|save)/,
  /client\/parts\/(busy-button|dialog-frame|icon-button|list-page|loaded|not-loaded|on-demand)/,
  /client\/parts\/form\/(options|record-form)/,
];

/**
 * Shared chunks hold only what all inner pages use, so that no reporter pays for a grid. What needs the widget toolkit
 * stands apart from what does not: the entry page works without it.
 */
const chunks = [
  { name: "map-library", test: /node_modules\/ol\// },
  { name: "toolkit", test: /node_modules/, minShareCount: innerPages },
  { name: "core", test: (id: string) => isOfCore(id) && isPlain(id) },
  { name: "sign-in", test: (id: string) => ofEntryPage.has(resolve(id)), minShareCount: 2 },
  // What is mostly used together comes together: every file costs a page time, even from the cache.
  {
    name: "frame",
    test: (id: string) => ofFrame.has(resolve(id)) || smallParts.some((part) => part.test(id)),
    minShareCount: 5,
  },
  { name: "queries", test: /request\/use-service/ },
  { name: "grid", test: /parts\/grid\// },
  { name: "popover", test: /components\/Popover\// },
  { name: "visitor", test: /sign-in\/visitor-frame\/.*\.tsx/ },
];

export default defineConfig({
  root: clientRoot,
  base,
  plugins: [pages(), widgetStyles(), themeVariables(), immediateIds(), react(), compress()],
  build: {
    rolldownOptions: { output: { codeSplitting: { groups: chunks } } },
    outDir: "../dist/client",
    emptyOutDir: true,
    // A picture in a data address is parsed anew by every page, a file only once.
    assetsInlineLimit: 0,
    // The shell and README name the same ones.
    target: ["chrome105", "edge105", "safari16.4", "firefox121"],
    modulePreload: { polyfill: false },
    // The large ones are libraries that load when they are asked for, such as the writer of PDF files.
    chunkSizeWarningLimit: 1500,
  },
});
