import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { brotliCompressSync, constants, gzipSync } from "node:zlib";
import type { Plugin } from "vite";

/** Writes each text asset compressed beside itself: the service sends it as it is. */
export function compress(): Plugin {
  let folder = "";
  return {
    name: "compress",
    apply: "build",
    configResolved: (config) => {
      folder = join(config.root, config.build.outDir);
    },
    closeBundle() {
      for (const file of readdirSync(folder, { recursive: true, encoding: "utf8" })) {
        if (!/\.(js|css|svg|json)$/.test(file)) continue;
        const content = readFileSync(join(folder, file));
        if (content.length < 1000) continue;
        writeFileSync(join(folder, `${file}.gz`), gzipSync(content));
        const quality = { [constants.BROTLI_PARAM_QUALITY]: 9 };
        writeFileSync(join(folder, `${file}.br`), brotliCompressSync(content, { params: quality }));
      }
    },
  };
}
