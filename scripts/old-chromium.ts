import { execFileSync } from "node:child_process";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { brotliDecompressSync } from "node:zlib";

/** Unpacks an old Chromium and prints its path. It is no dependency, since nobody else needs these 50 MB. */
const folder = resolve("node_modules/.cache/old-chromium");
const program = join(folder, "chromium");
const packed = "package/bin/chromium.br";
mkdirSync(folder, { recursive: true });
const archive = execFileSync("npm", ["pack", "--silent", "@sparticuz/chromium@106.0.2"], { cwd: folder });
execFileSync("tar", ["-xzf", String(archive).trim(), packed], { cwd: folder });
writeFileSync(program, brotliDecompressSync(readFileSync(join(folder, packed))), { mode: 0o755 });
console.log(program);
