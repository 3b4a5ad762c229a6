// The owner of a clinic with 40,000 visits looks at its figures: how soon do they come, and how soon are they drawn?
import type { Browser } from "playwright";
import { FELT } from "./main-thread.ts";
import type { Measured } from "./rows.ts";
import type { Site } from "./site.ts";
import { inWorkspace } from "./workspace-page.ts";

/** In ms. People notice that they wait if it takes longer. */
const NOTICED = 500;

/** From the request for the figures of twelve months until the page has them. */
export const readFigures = (browser: Browser, { largeClinic }: Site): Promise<Measured> =>
  inWorkspace(browser, largeClinic, "/app/account", async (page) => {
    await page.waitForLoadState("networkidle");
    const measured = await page.evaluate(async () => {
      const start = performance.now();
      const answer = await fetch("/api/staff/analytics/bundle?range=12m&procdrug=all&chief=all");
      if (!answer.ok) throw new Error(`the figures are answered with ${answer.status}`);
      await answer.json();
      return performance.now() - start;
    });
    return { floor: NOTICED, measured };
  });

/** Somebody chooses three months in place of six: from the end of the answer until the page has drawn them. */
export const drawFigures = (browser: Browser, { largeClinic }: Site): Promise<Measured> =>
  inWorkspace(browser, largeClinic, "/app/analytics", async (page) => {
    await page.locator("[data-anx-x]").nth(5).waitFor();
    await page.waitForLoadState("networkidle");
    const measured = await page.evaluate(async () => {
      performance.clearResourceTimings();
      const [threeMonths] = document.querySelectorAll<HTMLElement>("[data-screen-section=filters] button");
      threeMonths?.click();
      while (document.querySelectorAll("[data-anx-x]").length !== 3) {
        await new Promise(requestAnimationFrame);
      }
      await new Promise((painted) => setTimeout(painted));
      const drawn = performance.now();
      const requests = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
      const answer = requests.find(({ name }) => name.includes("/analytics/bundle"));
      return drawn - (answer?.responseEnd ?? Number.NaN);
    });
    return { floor: FELT, measured };
  });
