// What a slow line costs people: how soon another screen opens, and how large the lists are that desks read again and
// again. Whoever sits beside the server must not pay for the others.
import { setTimeout as pause } from "node:timers/promises";
import type { Browser } from "playwright";
import { asSlowPhone, signIn, staffHome } from "./page-load.ts";
import type { Measured } from "./rows.ts";
import type { Site } from "./site.ts";

/** The screen itself may take that long on top of its requests. */
const SCREEN_MS = 1000;

const PATIENTS = "/api/staff/patients";

/** Opens the list of patients so long after the home has shown, on a slow phone that has never opened the app before. */
export const openAnother =
  (afterMs: number) =>
  async (browser: Browser, { pages }: Site): Promise<Measured> => {
    const context = await browser.newContext({ storageState: await signIn(browser, pages) });
    try {
      const page = await context.newPage();
      // Otherwise the app would ask for a colour theme.
      await page.addInitScript(() => localStorage.setItem("dc_theme_seen", "1"));
      await asSlowPhone(await context.newCDPSession(page));
      await page.goto(pages + staffHome.path, { waitUntil: "commit" });
      await page.locator(staffHome.ready).waitFor();
      await pause(afterMs);
      const measured = await page.evaluate(async () => {
        const start = performance.now();
        const buttons = [...document.querySelectorAll<HTMLElement>("[data-nav=profiles]")];
        buttons.find((button) => button.checkVisibility())?.click();
        while (!document.querySelector("[data-role=profiles-list] button")) {
          await new Promise(requestAnimationFrame);
        }
        return performance.now() - start;
      });
      const requests = await page.evaluate(async (path) => {
        const start = performance.now();
        await (await fetch(path)).json();
        return performance.now() - start;
      }, PATIENTS);
      return { floor: requests + SCREEN_MS, measured };
    } finally {
      await context.close();
    }
  };

/** In MB: how much of the list of 20,000 patients travels. The floor is the list as it is written. */
export const listOnLine = async (browser: Browser, { largeClinic }: Site): Promise<Measured> => {
  const context = await browser.newContext({ storageState: await signIn(browser, largeClinic) });
  try {
    const page = await context.newPage();
    await page.goto(`${largeClinic}/privacy`);
    return await page.evaluate(async (path) => {
      await (await fetch(path)).arrayBuffer();
      const [list] = performance.getEntriesByName(location.origin + path) as PerformanceResourceTiming[];
      return { floor: (list?.decodedBodySize ?? 0) / 1e6, measured: (list?.encodedBodySize ?? 0) / 1e6 };
    }, PATIENTS);
  } finally {
    await context.close();
  }
};

/** The same list on the server's own machine, compressed. The floor is the list as it is written. */
export const listBesideServer = async (browser: Browser, { largeClinic }: Site): Promise<Measured> => {
  const { cookies } = await signIn(browser, largeClinic);
  const cookie = cookies.map(({ name, value }) => `${name}=${value}`).join("; ");
  const read = async (encoding: string) => {
    const start = performance.now();
    const headers = { cookie, "accept-encoding": encoding };
    const answer = await fetch(largeClinic + PATIENTS, { headers });
    if (!answer.ok) throw new Error(`the patients are answered with ${answer.status}`);
    await answer.json();
    return performance.now() - start;
  };
  return { floor: await read("identity"), measured: await read("gzip") };
};
