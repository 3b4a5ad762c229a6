// Journeys are what a person does, in a real browser, against the local platform.
import { defineConfig } from "@playwright/test";
import { findLightChromium } from "../scripts/chromium.ts";

export default defineConfig({
  testDir: ".",
  globalSetup: "./before-all.ts",
  outputDir: "../test-results",
  // The random days come first, because one lasts as long as many journeys.
  projects: [
    { name: "days", testMatch: "random-days/*.journey.ts", timeout: 600_000 },
    {
      name: "journeys",
      testMatch: "*.journey.ts",
      testIgnore: "random-days/*",
      // Playwright waits until things stand still before it presses them. Drawing the movements takes an eighth of the time.
      use: { contextOptions: { reducedMotion: "reduce" } },
    },
  ],
  fullyParallel: true,
  // Each keeps about one processor busy.
  workers: "100%",
  forbidOnly: Boolean(process.env.CI),
  retries: 0,
  // Long limits, because shared machines have slow minutes.
  timeout: 180_000,
  expect: { timeout: 30_000 },
  use: {
    launchOptions: { executablePath: findLightChromium() },
    locale: "ar-IQ",
    timezoneId: "Asia/Baghdad",
    screenshot: "only-on-failure",
    // Without film and page copies, which would cost every journey a quarter of its time. To see them, set both to true.
    trace: { mode: "retain-on-failure", screenshots: false, snapshots: false },
  },
});
