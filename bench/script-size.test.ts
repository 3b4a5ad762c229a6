// Sizes are the same at every run, so tests hold them to the aims of `npm run bench`.
import { type Browser, chromium } from "playwright";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { findLightChromium } from "../scripts/chromium.ts";
import { ROWS } from "./rows.ts";
import { type Site, startSite } from "./site.ts";

// Builds and browsers are slow on a busy machine.
vi.setConfig({ testTimeout: 120_000, hookTimeout: 120_000 });

let site: Site;
let browser: Browser;

beforeAll(async () => {
  vi.stubEnv("NODE_ENV", "production"); // otherwise the pages made for measuring hold React's development code
  site = await startSite();
  browser = await chromium.launch({ executablePath: findLightChromium() });
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await browser?.close();
  await site?.close();
});

for (const { what, unit, aim, measure } of ROWS) {
  if (unit !== "kB") continue;
  test(`${what}: at most ${aim} times that of React and one button`, async () => {
    const { floor, measured } = await measure(browser, site);
    const ratio = measured / floor;
    console.log(`${measured.toFixed()} kB, ${ratio.toFixed(2)} times ${floor.toFixed()} kB`);
    expect(ratio).toBeLessThanOrEqual(aim);
  });
}
