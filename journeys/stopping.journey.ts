/*
 * Runs the service through npm start in a temporary data folder, sends SIGTERM to the npm process
 * alone, and checks for a clean exit and a folder that can be locked again.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "@playwright/test";
import { freePort } from "../scripts/running-service";
import { tryLockFolder } from "../service/core/data-folder";

// A lock file in the folder marks the early moment, and "Open " in the output the later one.
for (const [moment, isReached] of [
  ["while it starts", (dataDir: string) => readdirSync(dataDir).some((name) => name.startsWith("lock-"))],
  ["once it runs", (_: string, output: string) => output.includes("Open ")],
] as const)
  test(`a signal to npm start alone ends the service ${moment}`, async () => {
    const dataDir = mkdtempSync(join(tmpdir(), "stopping-"));
    const env = { ...process.env, PORT: String(await freePort()), DATA_DIR: dataDir };
    const npm = spawn("npm", ["start"], { env, stdio: ["ignore", "pipe", "inherit"] });
    let output = "";
    npm.stdout.on("data", (text) => (output += text));
    await expect.poll(() => isReached(dataDir, output), { timeout: 120_000, intervals: [50] }).toBe(true);
    npm.kill("SIGTERM");
    // The pair is exit code and signal: [0, null] means that npm ended by itself and was not
    // killed by the signal.
    expect(await once(npm, "exit")).toEqual([0, null]);
    const release = await tryLockFolder(dataDir);
    expect(release, "the data folder is free").toBeDefined();
    await release?.();
    rmSync(dataDir, { recursive: true });
  });
