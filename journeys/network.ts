// Cuts the network between the pages and the clinic, and looks at what waits for it.
import type { BrowserContext, Page, Route } from "@playwright/test";
import { SCREENS_ARE_HERE } from "../src/staff/workspace/screens/use-offline-screens.ts";
import { type Clinic, expect, signOut } from "./clinic.ts";

export const SERVICES = /\/(api|hosted-auth)\//;

/** Only the pages themselves can still be loaded, as in an installed app. */
export async function cutNetwork(context: BrowserContext): Promise<void> {
  await context.route(SERVICES, (route) => route.abort("internetdisconnected"));
}

export async function joinNetwork(context: BrowserContext): Promise<void> {
  await context.unroute(SERVICES);
  await context.setOffline(false);
  for (const page of context.pages()) await page.evaluate(() => window.dispatchEvent(new Event("online")));
}

/** The app asks first if it knows by then that the clinic is away. */
export async function signOutOffline(page: Page): Promise<void> {
  await signOut(page);
  const question = page.getByRole("dialog", { name: "لا يوجد اتصال بالعيادة الآن" });
  const start = page.getByRole("heading", { name: "أهلاً بك في تافرين" });
  await expect(question.or(start)).toBeVisible();
  if (await question.isVisible()) await question.getByRole("button", { name: "تسجيل الخروج" }).click();
  await expect(start).toBeVisible();
}

/**
 * The clinic gets the next requests to this address, but their answers wait for `release`. That ends when the page has
 * drawn them.
 */
export async function holdAnswers(page: Page, address: RegExp, times: number) {
  const mayCome = Promise.withResolvers<void>();
  const seen = { asked: 0, told: 0 };
  const holdBack = async (route: Route) => {
    const response = await route.fetch();
    seen.asked += 1;
    await mayCome.promise;
    await route.fulfill({ response });
    seen.told += 1;
  };
  await page.route(address, holdBack, { times });
  return {
    areAsked: () => expect.poll(() => seen.asked).toBe(times),
    async release(): Promise<void> {
      mayCome.resolve();
      await expect.poll(() => seen.told).toBe(times);
      await page.evaluate(() => new Promise(requestAnimationFrame));
    },
  };
}

/**
 * Nothing at all can be loaded any longer, except from the browser's cache. Waits until the staff pages have the code of
 * their screens, and for what else is being loaded, because Chromium fails even reads from its cache at this moment.
 */
export async function goOffline(context: BrowserContext): Promise<void> {
  await Promise.all(context.pages().map(hasScreens));
  await Promise.all(context.pages().map(isQuiet));
  await context.setOffline(true);
}

async function hasScreens(page: Page): Promise<void> {
  if (!new URL(page.url()).pathname.startsWith("/app")) return;
  await page.waitForFunction((mark) => performance.getEntriesByName(mark).length > 0, SCREENS_ARE_HERE);
}

const QUIET_MS = 500;

/** Resolves when nothing has arrived for a while. */
const isQuiet = (page: Page) =>
  page.evaluate(
    (pause) =>
      new Promise<void>((resolve) => {
        let timer = setTimeout(resolve, pause);
        new PerformanceObserver(() => {
          clearTimeout(timer);
          timer = setTimeout(resolve, pause);
        }).observe({ type: "resource" });
      }),
    QUIET_MS,
  );

/** Waits until the device has a copy of the session, without which nobody can work here offline. */
export const sessionIsKept = (page: Page) => isKept(page, "getSession");

/** Waits until the device has a copy of what this method of the clinic's data has answered. */
export async function isKept(page: Page, method: string): Promise<void> {
  const countCopies = () =>
    page.evaluate((method) => {
      const { c, u, v } = JSON.parse(localStorage.getItem("tvr.offline.scope") ?? "{}");
      return new Promise<number>((resolve) => {
        const opening = indexedDB.open(["tvr", c, u, v].filter(Boolean).join("-"));
        // Only the page may create the database.
        opening.onupgradeneeded = () => opening.transaction?.abort();
        opening.onerror = () => resolve(0);
        opening.onsuccess = () => {
          const copies = opening.result.transaction("cache").objectStore("cache").index("g").count(method);
          opening.result.close();
          copies.onsuccess = () => resolve(copies.result);
        };
      });
    }, method);
  await expect.poll(countCopies).toBeGreaterThan(0);
}

/** On a staff screen: shows while there is no network, while writes wait, and when somebody must look at one. */
export const syncChip = (page: Page) => page.locator("[data-sync-chip]");

/** After writes that were not answered, a page may wait for more than a minute before it sends them again. */
export const SENT_BY = { timeout: 90_000 };

/** On a staff screen: nothing waits any more. The clinic may have refused something. */
export const everythingIsSent = (page: Page) =>
  expect(
    page.locator("[data-sync-status][data-sync-online='1'][data-sync-queued='0'][data-sync-syncing='0']"),
  ).toBeAttached(SENT_BY);

/** Writes that reached the server from a page, in their order: method and path below /api/staff, and the answer. */
export async function writesOf(clinic: Clinic, from = 0): Promise<string[]> {
  const requests = (await clinic.requests("/api/staff/")).slice(from);
  return requests
    .filter(({ method }) => !["GET", "OPTIONS"].includes(method))
    .map(({ method, path, status }) => `${method} ${path.replace("/api/staff", "")} ${status}`);
}
