import react from "@vitejs/plugin-react";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findChromium, findLightChromium } from "./scripts/chromium.ts";

const browser = (executablePath: string | undefined) =>
  playwright({
    // Before the test's own time is over, because then Playwright says what the press was waiting for.
    actionTimeout: 25_000,
    launchOptions: { executablePath },
    contextOptions: { timezoneId: "UTC" },
  });

/** They open tabs, which the light build of Chromium can't. */
const TESTS_WITH_TABS = ["src/shell/files/open-report.browser.test.ts"];

const SHARED_PROCESSES = { isolate: false, setupFiles: ["scripts/own-modules.ts"] };

// `*.test.ts` run in Node.js, `*.browser.test.ts(x)` in a real Chromium: imitations of cookies, layout, focus,
// IndexedDB and crypto would hide faults.
export default defineConfig({
  test: {
    env: { TZ: "UTC" },
    // A page of the browser waits as much as it works, so there are as many as processors.
    maxWorkers: "100%",
    // Long limits, because shared machines have slow minutes.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 10_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: "node",
          environment: "node",
          ...SHARED_PROCESSES,
          include: ["src/**/*.test.ts"],
          exclude: ["**/*.browser.test.*", "node_modules/**"],
        },
      },
      {
        extends: true,
        test: {
          name: "platform",
          environment: "node",
          ...SHARED_PROCESSES,
          include: ["{platform,scripts,bench}/**/*.test.ts"],
          // A thread starts in half the time of a process. Those above need processes, because they change the time zone.
          pool: "threads",
        },
      },
      {
        extends: true,
        plugins: [react()],
        // Found only while a test runs, it would come with a second React.
        optimizeDeps: { include: ["react-dom/client"] },
        test: {
          name: "browser",
          include: ["src/**/*.browser.test.{ts,tsx}"],
          setupFiles: [
            "scripts/begin-in-the-morning.ts",
            "scripts/look-often.ts",
            "scripts/wait-as-long.ts",
            "scripts/stay-on-page.ts",
            "src/data/offline/device/fresh-device-fixture.ts",
            "src/data/requests/forget-requests-fixture.ts",
          ],
          // After the tests in Node.js: beside those everything in a page takes several times as long.
          sequence: { groupOrder: 1 },
          browser: {
            enabled: true,
            headless: true,
            connectTimeout: 180_000,
            // A part of a name is enough to find an element.
            locators: { exact: false },
            screenshotFailures: false,
            provider: browser(findLightChromium()),
            instances: [
              { browser: "chromium", exclude: TESTS_WITH_TABS },
              {
                browser: "chromium",
                name: "browser with tabs",
                include: TESTS_WITH_TABS,
                provider: browser(findChromium()),
              },
            ],
          },
        },
      },
    ],
  },
});
