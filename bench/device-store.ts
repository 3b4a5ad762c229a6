// What the clinic's data on the device costs beside bare storage and bare requests. The measuring itself happens in the
// page `bench/device/`.
import type { Browser } from "playwright";
import { seats } from "../platform/seed/people.ts";
import type { DevicePage } from "./device/main.ts";
import type { Measured } from "./rows.ts";
import { DEMO_PASSWORD, type Site } from "./site.ts";

type Name = Parameters<DevicePage["measure"]>[0];

/** In ms. Each time on a new device. */
export const onDevice =
  (name: Name) =>
  async (browser: Browser, site: Site): Promise<Measured> => {
    const context = await browser.newContext();
    try {
      const page = await context.newPage();
      await page.goto(site.device);
      return await page.evaluate(
        ([name, email, password]) => (globalThis as unknown as DevicePage).measure(name, email, password),
        [name, seats.reception.email, DEMO_PASSWORD] as const,
      );
    } finally {
      await context.close();
    }
  };
