// Opens a page for the first time: how much script it needs until it can be used, and how long that takes on a slow
// phone.
import type { Browser, BrowserContext, Page } from "playwright";
import { seats } from "../platform/seed/people.ts";
import { demoPortalUsers } from "../platform/seed/portal.ts";
import type { HostedSession } from "../src/data/records/hosted-account.ts";
import type { CookieStore } from "../src/data/requests/cookie-store.ts";
import { holdSession } from "../src/data/requests/held-session.ts";
import { HOSTED_AUTH_KEY } from "../src/data/settings.ts";
import type { Measured } from "./rows.ts";
import { DEMO_PASSWORD, type Site } from "./site.ts";

type Opened = {
  path: string;
  ready: string;
  /** Who opens it. */
  as?: (browser: Browser, origin: string) => Promise<Session>;
  /** Runs in the page before its own scripts do. */
  prepare?: () => void;
};

export const signInForm: Opened = { path: "/login", ready: 'form[data-hydrated="1"]' };

export const patientsSignIn: Opened = { path: "/portal/login", ready: "[data-portal-sign-in]" };

/** Shows who comes to the clinic today. */
export const staffHome: Opened = { path: "/app", ready: "[data-role=home-today-board]", as: signIn };

export const patientsHome: Opened = {
  path: "/portal",
  ready: "[data-portal-page=visits]",
  as: signInPatient,
};

const floorButton: Opened = { path: "/", ready: "button" };

/** That page, which then also asks for all that the patient's home needs. */
export const floorWithVisits: Opened = {
  path: "/",
  ready: "[data-visits-read]",
  as: signInPatient,
  prepare: readVisits,
};

/** And the same for the staff home, one question after another. */
export const floorWithDay: Opened = {
  path: "/",
  ready: "[data-day-read]",
  as: signInBare,
  prepare: readDay,
};

/** Compressed, in kB. The same on every machine and at every run. */
export const scriptSize = (opened: Opened) => (browser: Browser, site: Site) =>
  compare(browser, site, opened, loadedScript);

/** In ms. */
export const loadTime = (opened: Opened, floor?: Opened) => (browser: Browser, site: Site) =>
  compare(browser, site, opened, timeOnPhone, floor);

/** Gets a new page, the address to open and the selector of what shows that the page can be used. */
type Measure = (page: Page, address: string, ready: string) => Promise<number>;

async function compare(
  browser: Browser,
  site: Site,
  opened: Opened,
  measure: Measure,
  floor = floorButton,
): Promise<Measured> {
  const measureAt = async (origin: string, { path, ready, as, prepare }: Opened) => {
    // A new context has an empty cache and no connections.
    const context = await browser.newContext({ storageState: await as?.(browser, origin) });
    try {
      if (prepare) await context.addInitScript(prepare);
      return await measure(await context.newPage(), origin + path, ready);
    } finally {
      await context.close();
    }
  };
  return {
    floor: await measureAt(site.floor, floor),
    measured: await measureAt(site.pages, opened),
  };
}

async function open(page: Page, address: string): Promise<void> {
  const answer = await page.goto(address, { waitUntil: "commit" });
  if (!answer?.ok()) throw new Error(`${address} answers ${answer?.status()}`);
}

const loadedScript: Measure = async (page, address, ready) => {
  // The app fetches in idle moments what may be needed later. Without such moments only what this page needs comes.
  await page.addInitScript(() => {
    window.requestIdleCallback = () => 0;
  });
  await open(page, address);
  await page.locator(ready).waitFor();
  await page.waitForLoadState("networkidle");
  return page.evaluate(() => {
    const files = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
    const scripts = files.filter(({ name }) => name.endsWith(".js"));
    // Each file once: the import of a file that was fetched before takes it from the cache.
    const sizes = new Map(scripts.map(({ name, encodedBodySize }) => [name, encodedBodySize]));
    return [...sizes.values()].reduce((sum, size) => sum + size, 0) / 1000;
  });
};

export const timeOnPhone: Measure = async (page, address, ready) => {
  await asSlowPhone(await page.context().newCDPSession(page));
  await open(page, address);
  return page.evaluate(whenReady, ready);
};

type Devtools = {
  send(method: string, settings?: object): Promise<unknown>;
  on(event: "Target.attachedToTarget", listener: (event: { sessionId: string }) => void): unknown;
};

/**
 * The phone has a quarter of this machine's speed and a slow mobile network. `latency`: in ms, until a request's answer
 * begins.
 */
export async function asSlowPhone(devtools: Devtools, latency = 562.5): Promise<void> {
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  // "Slow 4G" as the browser's own developer tools have it
  const line = { offline: false, latency, downloadThroughput: 180_000, uploadThroughput: 84_375 };
  await devtools.send("Network.enable");
  await devtools.send("Network.emulateNetworkConditions", line);

  // What a service worker fetches goes past the page's line, so the worker gets one of its own before it begins. Browsers
  // can't slow down its processor.
  devtools.on("Target.attachedToTarget", ({ sessionId }) => {
    const tell = (method: string, params = {}) => {
      const message = JSON.stringify({ id: 1, method, params });
      // It may have ended with its page.
      devtools.send("Target.sendMessageToTarget", { sessionId, message }).catch(() => {});
    };
    tell("Network.enable");
    tell("Network.emulateNetworkConditions", line);
    tell("Runtime.runIfWaitingForDebugger");
  });
  await devtools.send("Target.setAutoAttach", {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: false,
  });
}

/** Runs in the page: when the awaited element is painted and the browser is free for the next event. */
export function whenReady(selector: string): Promise<number> {
  return new Promise((resolve, reject) => {
    setTimeout(reject, 60_000, new Error(`${selector} did not appear within a minute`));
    const look = () => {
      if (!document.querySelector(selector)) return;
      watch.disconnect();
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now())));
    };
    const watch = new MutationObserver(look);
    watch.observe(document, { subtree: true, childList: true, attributes: true });
    look();
  });
}

export type Session = Awaited<ReturnType<BrowserContext["storageState"]>>;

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

/** The same where there is no sign-in page. */
async function signInBare(browser: Browser, origin: string): Promise<Session> {
  const context = await browser.newContext();
  try {
    const data = { email: seats.owner.email, password: DEMO_PASSWORD };
    const headers = { "x-client-key": HOSTED_AUTH_KEY };
    const answer = await context.request.post(`${origin}/hosted-auth/sign-in`, { data, headers });
    const session: HostedSession = await answer.json();
    const setAll: CookieStore["setAll"] = (all) => {
      cookies.push(...all.map(({ name, value }) => ({ name, value, url: origin })));
    };
    const cookies: { name: string; value: string; url: string }[] = [];
    holdSession({ getAll: () => [], setAll }, session);
    await context.addCookies(cookies);
    return await context.storageState();
  } finally {
    await context.close();
  }
}

/** As one of the demonstration's patients. */
export async function signInPatient(browser: Browser, origin: string): Promise<Session> {
  const { username, patient } = demoPortalUsers.sara;
  const context = await browser.newContext();
  try {
    const data = { username, phone: patient.mobilePhone };
    const answer = await context.request.post(`${origin}/api/portal/login`, { data, headers: { origin } });
    const { user } = await answer.json();
    const { cookies } = await context.storageState();
    return { cookies, origins: [{ origin, localStorage: [{ name: "pp.session", value: user.id }] }] };
  } finally {
    await context.close();
  }
}

/** Runs in the page: as soon as its button is there, it reads what the patient's home does, in the same order. */
function readVisits(): void {
  const read = async (path: string) => (await fetch(`/api/${path}`)).json();
  const readAll = async () => {
    await read("site/brand");
    await read("portal/me");
    const parts = ["albums", "patient", "upcoming", "plan", "queries", "advice", "regimens", "notifications"];
    const [albums] = await Promise.all(parts.map((part) => read(`portal/${part}`)));
    await Promise.all(albums.map(({ id }: { id: string }) => read(`portal/albums/${id}/images`)));
    document.body.dataset.visitsRead = "";
  };
  const look = () => {
    if (!document.querySelector("button")) return;
    watch.disconnect();
    void readAll();
  };
  const watch = new MutationObserver(look);
  watch.observe(document, { subtree: true, childList: true });
}

/** Runs in the page: reads what the staff home needs before it can show today's bookings. */
function readDay(): void {
  const readAll = async () => {
    const held = /hosted-auth-token=([^;]*)/.exec(document.cookie)?.[1] ?? "";
    const session = JSON.parse(atob(held.replaceAll("-", "+").replaceAll("_", "/")));
    const headers = { authorization: `Bearer ${session.access_token}`, "x-client-key": "tavrin-local" };
    const hour = 3_600_000;
    const at = (hours: number) => new Date(Date.now() + hours * hour).toISOString();
    for (const path of [
      "/hosted-auth/user",
      `/hosted-auth/staff-profiles?user_id=${session.user.id}&archived=false`,
      "/api/staff/session",
      "/api/staff/staff",
      `/api/staff/reservations?from=${at(-720)}&to=${at(720)}`,
    ]) {
      const answer = await fetch(path, { headers });
      if (!answer.ok) throw new Error(`${path} answers ${answer.status}`);
      await answer.json();
    }
    document.body.dataset.dayRead = "";
  };
  const look = () => {
    if (!document.querySelector("button")) return;
    watch.disconnect();
    void readAll();
  };
  const watch = new MutationObserver(look);
  watch.observe(document, { subtree: true, childList: true });
}
