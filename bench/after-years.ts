// The screens on which a day begins, in a clinic that has grown for years: each is opened for the first time on a slow device
// with a slow line, until people can use what they look at first. The floor is a new clinic on the same device.
import type { Browser } from "playwright";
import { openBarePage } from "./bare-page.ts";
import { asSlowPhone, signIn, whenReady } from "./page-load.ts";
import type { Measured } from "./rows.ts";
import type { Site } from "./site.ts";

/** So much longer it may take after years. */
const LONGER_MS = 2000;
const LATENCY_MS = 300;

type Screen = {
  path: string;
  /** The selector of what people look at first. */
  first: string;
};

export const home: Screen = { path: "/app", first: "[data-role=home-status-grid] [data-role=home-attn-row]" };
export const book: Screen = { path: "/app/reservations", first: "[data-role=res-day-item]" };
export const patientList: Screen = { path: "/app/profiles", first: "[data-role=profiles-list] button" };

export const openAfterYears =
  ({ path, first }: Screen) =>
  async (browser: Browser, site: Site): Promise<Measured> => {
    const timeAt = async (origin: string) => {
      const page = await openBarePage(browser, await signIn(browser, origin), "about:blank", () => {
        // Otherwise the app would ask for a colour theme.
        localStorage.setItem("dc_theme_seen", "1");
      });
      try {
        await asSlowPhone(page, LATENCY_MS);
        await page.send("Page.navigate", { url: origin + path });
        return await page.run(whenReady, first);
      } finally {
        await page.close();
      }
    };
    return { floor: (await timeAt(site.pages)) + LONGER_MS, measured: await timeAt(await site.afterYears()) };
  };
