import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { defineConfig, devices } from "@playwright/test";
import { findChromium } from "./scripts/chromium";

const port = Number(process.env.JOURNEY_PORT ?? 8097);
const url = `http://127.0.0.1:${port}`;

/** Whole tasks in a real browser, against the real service with a fresh demo organisation. */
export default defineConfig({
  testDir: "journeys",
  fullyParallel: true,
  workers: 4,
  // The journeys share the demo's people, so one can disturb another; the report lists those as flaky.
  retries: process.env.CI ? 2 : 0,
  timeout: 120_000,
  expect: { timeout: 15_000 },
  reporter: [["list"]],
  use: { baseURL: url, trace: "retain-on-failure", launchOptions: { executablePath: findChromium() } },
  projects: [
    {
      name: "desk",
      use: { viewport: { width: 1280, height: 800 } },
      testIgnore: "**/*.phone.ts",
      testMatch: "**/*.journey.ts",
    },
    {
      name: "phone",
      // An iPhone would count as one for the service's iOS rules: this is a small Android one.
      use: {
        ...devices["Galaxy S9+"],
        defaultBrowserType: "chromium",
        viewport: { width: 360, height: 740 },
      },
      testMatch: "**/*.phone.ts",
    },
  ],
  webServer: {
    command: "npx tsx service/start.ts",
    url: `${url}/CVoxtrelApp/index`,
    env: {
      PORT: String(port),
      UNLIMITED_ADDRESSES: "127.0.0.1",
      DATA_DIR: process.env.JOURNEY_DATA ?? mkdtempSync(join(tmpdir(), "journeys-")),
    },
    stdout: "ignore",
    timeout: 180_000,
  },
});
