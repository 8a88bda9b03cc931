/*
 * Supplies the test function whose base address leads to a service started on a fresh copy of the
 * demo data. The worker keeps one running record: baseURL replaces the service in it when a test
 * from another file comes, and the worker's end stops the last one.
 */
import { cpSync, mkdtempSync, rmSync } from "node:fs";
import { join } from "node:path";
import { test as base } from "@playwright/test";
import { startService } from "../scripts/running-service";

/**
 * Without the variable this is undefined or empty, and spreading it below adds nothing to the
 * settings.
 */
const jitter = process.env.JOURNEY_JITTER && {
  NODE_OPTIONS: `--import=${new URL("jitter.js", import.meta.url)}`,
};

async function startOnFreshDemo(settings: NodeJS.ProcessEnv) {
  const folder = String(process.env.JOURNEY_FOLDER);
  const data = mkdtempSync(join(folder, "data-"));
  cpSync(join(folder, "demo"), data, { recursive: true });
  // Later entries win, so a test's own settings can replace both the address and the jitter.
  const service = await startService(data, { UNLIMITED_ADDRESSES: "127.0.0.1", ...jitter, ...settings });
  return {
    origin: new URL(service.url).origin,
    async stop() {
      await service.stop();
      // The folder goes only after the service has stopped working in it.
      rmSync(data, { recursive: true, force: true });
    },
  };
}

interface Running {
  file?: string;
  service?: Awaited<ReturnType<typeof startOnFreshDemo>>;
}

/** Each file runs against a service of its own, so that no file sees what another does to the demo's people. */
export const test = base.extend<{ serviceSettings: NodeJS.ProcessEnv }, { running: Running }>({
  serviceSettings: [{}, { option: true }],
  running: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures from this pattern.
    async ({}, use) => {
      const running: Running = {};
      await use(running);
      await running.service?.stop();
    },
    { scope: "worker" },
  ],
  baseURL: async ({ running, serviceSettings }, use, { file }) => {
    // The first test of a file starts the service with its settings; the following ones in that
    // file find the same name here and share the service and its data.
    if (running.file !== file) {
      await running.service?.stop();
      running.service = await startOnFreshDemo(serviceSettings);
      running.file = file;
    }
    await use(running.service?.origin);
  },
});
