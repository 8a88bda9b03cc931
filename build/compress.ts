/*
 * A build-only Vite plugin that walks the output folder once the bundle is closed and puts a .gz
 * and a .br copy beside the larger text files. The folder is known only after Vite has resolved
 * its config, so one hook keeps it for the other.
 */
import { readdirSync, readFileSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, gzip } from "node:zlib";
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
    async closeBundle() {
      const written: Promise<void>[] = [];
      for (const file of readdirSync(folder, { recursive: true, encoding: "utf8" })) {
        if (!/\.(js|css|svg|json)$/.test(file)) continue;
        const content = readFileSync(join(folder, file));
        // Below 1000 bytes no copies appear, so whoever looks for one must fall back to the plain
        // file.
        if (content.length < 1000) continue;
        written.push(
          promisify(gzip)(content).then((packed) => writeFile(join(folder, `${file}.gz`), packed)),
          promisify(brotliCompress)(content).then((packed) => writeFile(join(folder, `${file}.br`), packed)),
        );
      }
      await Promise.all(written);
    },
  };
}
