import { readdirSync, statSync } from "node:fs";
import { join, resolve } from "node:path";

const root = resolve(import.meta.dirname, "..");

function newest(folder: string): number {
  const files = readdirSync(join(root, folder), { recursive: true, encoding: "utf8" });
  return Math.max(0, ...files.map((file) => statSync(join(root, folder, file)).mtimeMs));
}

function isBuilt(): boolean {
  const built = statSync(join(root, "dist/client/index.html"), { throwIfNoEntry: false });
  if (!built) return false;
  const changed = Math.max(
    newest("client"),
    newest("contract"),
    newest("build"),
    newest("docs"),
    ...["package-lock.json", "vite.config.ts"].map((file) => statSync(join(root, file)).mtimeMs),
  );
  return built.mtimeMs >= changed;
}

/** Builds the pages when there are none or when their sources are newer. */
export async function buildClientIfNeeded() {
  if (isBuilt()) return;
  console.log("Building the pages ...");
  const { build } = await import("vite");
  await build({ configFile: join(root, "vite.config.ts"), logLevel: "warn" });
}
