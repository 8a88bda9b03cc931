import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { compress } from "./build/compress.ts";
import { base, clientRoot, pages, widgetStyles } from "./build/pages.ts";

export default defineConfig({
  root: clientRoot,
  base,
  plugins: [pages(), widgetStyles(), react(), compress()],
  build: {
    outDir: "../dist/client",
    emptyOutDir: true,
    target: "es2022",
    modulePreload: { polyfill: false },
    // The large ones are libraries that load when they are asked for, such as the writer of PDF files.
    chunkSizeWarningLimit: 1500,
  },
});
