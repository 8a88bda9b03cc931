import { defineConfig, devices } from "@playwright/test";
import { findChromium } from "./scripts/chromium";

/** Whole tasks in a real browser, against the real service. Files run side by side, the tests of a file in order. */
export default defineConfig({
  testDir: "journeys",
  globalSetup: "./journeys/prepare.ts",
  workers: "50%",
  retries: Number(process.env.JOURNEY_RETRIES ?? 0),
  // Room for a busy machine: a journey that hangs is found all the same.
  timeout: 180_000,
  expect: { timeout: 20_000 },
  reporter: [["list"]],
  use: {
    actionTimeout: 40_000,
    navigationTimeout: 40_000,
    screenshot: "only-on-failure",
    // As people have it: Back shows pages from the browser's cache.
    launchOptions: {
      executablePath: findChromium(),
      ignoreDefaultArgs: ["--disable-back-forward-cache"],
    },
  },
  projects: [
    { name: "desk", use: { viewport: { width: 1280, height: 800 } }, testMatch: "**/*.journey.ts" },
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
    ...(process.env.FIREFOX
      ? [
          {
            name: "firefox",
            use: {
              browserName: "firefox" as const,
              // Debian's own Firefox. Playwright from 1.65 on demands more than its long-term edition can do.
              channel: "moz-firefox",
              launchOptions: { executablePath: process.env.FIREFOX },
              viewport: { width: 1280, height: 800 },
            },
            testMatch: "**/*.firefox.ts",
          },
        ]
      : []),
    ...(process.env.OLD_CHROMIUM
      ? [
          {
            name: "old-chromium",
            // It is unpacked without its graphics libraries, and would now and then stop drawing.
            use: { launchOptions: { executablePath: process.env.OLD_CHROMIUM, args: ["--disable-gpu"] } },
            testMatch: "**/*.old-chromium.ts",
          },
        ]
      : []),
    ...(process.env.WEBKIT ? [{ name: "webkit", testMatch: "**/*.webkit.ts" }] : []),
    ...(process.env.KEYCLOAK_URL ? [{ name: "keycloak", testMatch: "**/*.keycloak.ts" }] : []),
  ],
});
