// Somebody who has used the app before opens it again on a slow phone. By then the device has kept the pages, so the service
// worker takes part in every opening, and their files come from there. The floor is the same browser without a worker: it has
// these files in its own cache.
import type { Browser } from "playwright";
import { LIST } from "../src/shell/kept-pages/kept-pages.ts";
import { SCREENS_ARE_HERE } from "../src/staff/workspace/screens/use-offline-screens.ts";
import { signIn, staffHome, timeOnPhone } from "./page-load.ts";
import type { Measured } from "./rows.ts";
import type { Site } from "./site.ts";

/** Browsers keep what they have compiled of a script after its second visit. */
const VISITS_BEFORE = 2;

export const openAgain = async (browser: Browser, { pages }: Site): Promise<Measured> => ({
  floor: await timeNextVisit(browser, pages, "block"),
  measured: await timeNextVisit(browser, pages, "allow"),
});

async function timeNextVisit(browser: Browser, origin: string, serviceWorkers: "allow" | "block") {
  const storageState = await signIn(browser, origin);
  const context = await browser.newContext({ storageState, serviceWorkers });
  try {
    const address = origin + staffHome.path;
    for (let visit = 1; visit <= VISITS_BEFORE; visit++) {
      const page = await context.newPage();
      await page.goto(address);
      await page.waitForFunction((mark) => performance.getEntriesByName(mark).length > 0, SCREENS_ARE_HERE);
      if (serviceWorkers === "allow" && visit === VISITS_BEFORE) await page.evaluate(untilKept, LIST);
      await page.waitForLoadState("networkidle");
      await page.close();
    }
    const page = await context.newPage();
    const devtools = await context.newCDPSession(page);
    // After a night it has to start.
    await devtools.send("ServiceWorker.enable");
    await devtools.send("ServiceWorker.stopAllWorkers");
    return await timeOnPhone(page, address, staffHome.ready);
  } finally {
    await context.close();
  }
}

/** Runs in the page. */
async function untilKept(list: string): Promise<void> {
  while (!(await caches.match(list))) await new Promise((resolve) => setTimeout(resolve, 100));
}
