// Opens a page for the first time, on a phone of a quarter of this machine's speed and a slow mobile network:
// how much script came before it could be used, and how long that took.
import type { Browser, BrowserContext } from "playwright";
import { seats } from "../platform/seed/people.ts";
import type { Measured } from "./rows.ts";
import { DEMO_PASSWORD, type Site } from "./site.ts";

type Opened = { path: string; ready: string; signedIn?: boolean };

export const signInForm: Opened = { path: "/login", ready: 'form[data-hydrated="1"]' };

/** Shows who comes to the clinic today. */
export const staffHome: Opened = { path: "/app", ready: "[data-role=home-today-board]", signedIn: true };

const floorButton: Opened = { path: "/", ready: "button" };

/** Compressed, in kB. */
export const scriptSize = (page: Opened) => (browser: Browser, site: Site) =>
  compare(browser, site, page, ({ scriptBytes }) => scriptBytes / 1000);

/** In ms. */
export const loadTime = (page: Opened) => (browser: Browser, site: Site) =>
  compare(browser, site, page, ({ readyAt }) => readyAt);

type Load = { readyAt: number; scriptBytes: number };

async function compare(
  browser: Browser,
  site: Site,
  page: Opened,
  value: (load: Load) => number,
): Promise<Measured> {
  const session = page.signedIn ? await signIn(browser, site.pages) : undefined;
  return {
    floor: value(await load(browser, site.floor, floorButton)),
    measured: value(await load(browser, site.pages, page, session)),
  };
}

export type Session = Awaited<ReturnType<BrowserContext["storageState"]>>;

/** A new context has an empty cache and no connections. */
async function load(browser: Browser, origin: string, opened: Opened, session?: Session): Promise<Load> {
  const context = await browser.newContext({ storageState: session });
  try {
    const page = await context.newPage();
    const devtools = await context.newCDPSession(page);
    await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
    await devtools.send("Network.enable");
    // "Slow 4G" as the browser's own developer tools have it
    await devtools.send("Network.emulateNetworkConditions", {
      offline: false,
      latency: 562.5,
      downloadThroughput: 180_000,
      uploadThroughput: 84_375,
    });
    const answer = await page.goto(origin + opened.path, { waitUntil: "commit" });
    if (!answer?.ok()) throw new Error(`${opened.path} answers ${answer?.status()}`);
    return await page.evaluate(whenReady, opened.ready);
  } finally {
    await context.close();
  }
}

/** Runs in the page. Ready is when the awaited element is painted and the browser is free for the next event. */
function whenReady(selector: string): Promise<Load> {
  return new Promise((resolve, reject) => {
    setTimeout(reject, 60_000, new Error(`${selector} did not appear within a minute`));
    const report = () => {
      const readyAt = performance.now();
      const files = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
      const scripts = files.filter(({ name }) => name.endsWith(".js"));
      resolve({ readyAt, scriptBytes: scripts.reduce((sum, script) => sum + script.encodedBodySize, 0) });
    };
    const look = () => {
      if (!document.querySelector(selector)) return;
      watch.disconnect();
      requestAnimationFrame(() => setTimeout(report));
    };
    const watch = new MutationObserver(look);
    watch.observe(document, { subtree: true, childList: true, attributes: true });
    look();
  });
}

/** As the owner of the clinic whose pages stand at `origin`. */
export async function signIn(browser: Browser, origin: string): Promise<Session> {
  const context = await browser.newContext();
  try {
    const page = await context.newPage();
    await page.goto(`${origin}/login`);
    await page.fill("[name=email]", seats.owner.email);
    await page.fill("[name=password]", DEMO_PASSWORD);
    await page.click("[type=submit]");
    await page.waitForURL((url) => url.pathname.startsWith("/app"));
    return await context.storageState();
  } finally {
    await context.close();
  }
}
