import { spawnSync } from "node:child_process";
import { checkWeights } from "../build/weights";
import { findChromium } from "./chromium";

/** Runs every test: units and service first, then the built pages' weights, then whole tasks in a browser. */
function run(command: string, args: string[], env: NodeJS.ProcessEnv = {}) {
  const { status } = spawnSync(command, args, { stdio: "inherit", env: { ...process.env, ...env } });
  if (status !== 0) process.exit(status ?? 1);
}

try {
  const CHROMIUM = findChromium();
  run("npx", ["vitest", "run"]);
  run("npx", ["vite", "build", "--logLevel", "warn"]);
  checkWeights();
  run("npx", ["playwright", "test"], { CHROMIUM });
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}
