// The billing desk with 300 patients who arrived today: how soon can its list be used, and how many requests does it send
// at once while somebody looks through the list and searches?
import { setTimeout as pause } from "node:timers/promises";
import type { Browser, CDPSession, Page } from "playwright";
import { asSlowPhone } from "./page-load.ts";
import type { Measured } from "./rows.ts";
import type { Site } from "./site.ts";
import { inWorkspace, untilFetched } from "./workspace-page.ts";

const ROW = "[data-fin-queue-row]";

/** More requests at once make each other wait, because a browser opens no more connections to a server. */
const CONNECTIONS = 6;

/**
 * On a slow phone, from the home screen until the rows are there. The floor is the two bare requests that the list needs,
 * at once.
 */
export const openDesk = (browser: Browser, site: Site) =>
  fromHome(browser, site, async (page, devtools) => {
    await asSlowPhone(devtools);
    return page.evaluate(async (row) => {
      const start = performance.now();
      const day = new Date().setHours(0, 0, 0, 0);
      const [from, to] = [day, day + 86_400_000].map((time) => new Date(time).toISOString());
      const paths = ["patients", `reservations?from=${from}&to=${to}`];
      await Promise.all(paths.map(async (path) => (await fetch(`/api/staff/${path}`)).json()));
      const floor = performance.now() - start;

      const opened = performance.now();
      history.pushState(null, "", "/app/finance");
      while (!document.querySelector(row)) await new Promise(requestAnimationFrame);
      return { floor, measured: performance.now() - opened };
    }, ROW);
  });

declare global {
  interface Window {
    /** Requests that have no answer yet, and the most there ever were. */
    asked: { now: number; most: number };
  }
}

export const requestsAtDesk = (browser: Browser, site: Site) =>
  fromHome(browser, site, async (page) => {
    await page.evaluate(() => {
      const asked = { now: 0, most: 0 };
      const { fetch } = window;
      window.asked = asked;
      window.fetch = async (...request) => {
        if (!String(request[0]).startsWith("/api/")) return fetch(...request);
        asked.most = Math.max(asked.most, ++asked.now);
        return fetch(...request).finally(() => asked.now--);
      };
      history.pushState(null, "", "/app/finance");
    });
    await page.locator(ROW).first().waitFor();
    for (let screen = 0; screen < 20; screen++) {
      await page.mouse.wheel(0, 700);
      await pause(50);
    }
    await page.locator("[data-fin-search]").pressSequentially("مريم الجبوري", { delay: 120 });
    await page.waitForLoadState("networkidle");
    return { floor: CONNECTIONS, measured: await page.evaluate(() => window.asked.most) };
  });

const fromHome = (
  browser: Browser,
  { busyDesk }: Site,
  measure: (page: Page, devtools: CDPSession) => Promise<Measured>,
): Promise<Measured> =>
  inWorkspace(browser, busyDesk, "/app", async (page, devtools) => {
    await untilFetched(page, "finance.page");
    return measure(page, devtools);
  });
