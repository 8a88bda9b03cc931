import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    // Room for a busy machine: a test that hangs is found all the same.
    testTimeout: 120_000,
    hookTimeout: 180_000,
    expect: { poll: { timeout: 30_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: "client",
          include: ["client/**/*.test.{ts,tsx}"],
          environment: "./scripts/browser-environment.ts",
        },
      },
      { extends: true, test: { name: "phone", include: ["phone/*.test.ts"] } },
      {
        extends: true,
        test: {
          name: "service",
          include: ["service/**/*.test.ts"],
          globalSetup: "service/testing/prepare.ts",
          setupFiles: "service/testing/hashing.ts",
        },
      },
    ],
  },
});
