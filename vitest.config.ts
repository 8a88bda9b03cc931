import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    projects: [
      { test: { name: "client", include: ["client/**/*.test.{ts,tsx}"], environment: "happy-dom" } },
      {
        test: {
          name: "service",
          include: ["service/**/*.test.ts"],
          globalSetup: "service/testing/prepare.ts",
          testTimeout: 20_000,
          hookTimeout: 30_000,
        },
      },
    ],
  },
});
