import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";

/**
 * What follows by itself is waited for, as long as a machine may take on which every core is busy with other tests. No test
 * has less time than another: only one that hangs is ended.
 */
const patient = { expect: { poll: { timeout: 60_000 } }, testTimeout: 600_000, hookTimeout: 600_000 };

/** Unit tests stand beside their unit; those that draw components end in `.test.tsx` and get a document. */
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: "unit",
          include: ["src/**/*.test.ts", "desktop/**/*.test.ts"],
          environment: "node",
          globalSetup: ["tests/setup-database.ts"],
          setupFiles: ["tests/setup-zone.ts", "tests/setup-clock.ts"],
          ...patient,
        },
      },
      {
        plugins: [react()],
        test: {
          name: "widgets",
          include: ["src/**/*.test.tsx"],
          environment: "jsdom",
          setupFiles: ["tests/setup-zone.ts", "tests/setup-clock.ts", "tests/setup-widgets.ts"],
          ...patient,
        },
      },
      {
        // Each suite runs once, in a page of its own, and every case of it counts as a test.
        test: {
          name: "suites",
          include: ["src/engines/suites/*.suite.ts"],
          environment: "jsdom",
          setupFiles: ["tests/setup-zone.ts", "tests/setup-clock.ts"],
          ...patient,
        },
      },
      {
        test: {
          name: "journeys",
          include: ["tests/**/*.journey.ts"],
          environment: "node",
          globalSetup: ["tests/journey-server.ts"],
          setupFiles: ["tests/setup-clock.ts"],
          fileParallelism: true,
          ...patient,
        },
      },
    ],
  },
});
