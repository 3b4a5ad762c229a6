// What every journey needs: a platform for each worker, which starts each journey with the same data, and the ways to
// influence it from outside.
import { test as base, expect, type Page } from "@playwright/test";
import type { Platform } from "../platform/core/platform.ts";
import { createPlatform } from "../platform/create-platform.ts";
import { startSession } from "../platform/hosted-auth/sessions.ts";
import { seats } from "../platform/seed/people.ts";
import { pageServicesOf } from "../platform/settings.ts";
import type { LogEntry, Rule } from "../platform/test-switches.ts";
import { stayOnProcessor } from "../scripts/stay-on-processor.ts";
import type { Cookie, CookieStore } from "../src/data/requests/cookie-store.ts";
import { holdSession } from "../src/data/requests/held-session.ts";
import { JOURNEY_BUILD } from "./build-settings.ts";
import { pagesForApi } from "./remote-pages.ts";

export { expect };

export const PASSWORD = "Garden 12";

export type Person = keyof typeof seats;
export const emailOf = (person: Person) => seats[person].email;
export const nameOf = (person: Person) => seats[person].fullNameAr;

export type Clinic = {
  /** Where the pages and the API are. */
  url: string;
  /** What the authenticator app of this person shows now. */
  oneTimeCode(person: Person): Promise<string>;
  /** Delays, refuses or drops the next requests to a path. A path may end in `*`. */
  rule(rule: Rule): Promise<void>;
  /** What was asked of the API and the sign-in service so far, the oldest first. */
  requests(path?: string): Promise<LogEntry[]>;
  /** Ends only the access tokens, or the whole session. */
  endSession(person: Person, how: "expire" | "revoke"): Promise<void>;
  /** What the API below /api/staff answers to this person. The browser's session is not used. */
  // biome-ignore lint/suspicious/noExplicitAny: each journey knows what it asks for
  ask(person: Person, method: string, path: string, body?: unknown): Promise<any>;
  /** For records that must exist before the journey begins. */
  platform: Platform;
};

type RunningClinic = Clinic & { reset(): Promise<void>; allowPagesFrom(origin: string): void };

async function openClinic(): Promise<RunningClinic & AsyncDisposable> {
  const running = createPlatform({
    pagesFolder: process.env.TAVRIN_JOURNEY_PAGES ?? null,
    pageServices: pageServicesOf(JOURNEY_BUILD),
    demoPassword: PASSWORD,
    testSwitches: true,
    rateLimits: true,
    googleStandIn: true,
  });
  const { url } = await running.listen();
  const settings = { ...running.platform.settings };

  // biome-ignore lint/suspicious/noExplicitAny: each caller knows what its switch answers
  async function ask(path: string, body?: unknown): Promise<any> {
    const init = body === undefined ? {} : { method: "POST", body: JSON.stringify(body) };
    const answer = await running.fetch(new Request(`${url}/__test/${path}`, init));
    if (!answer.ok) throw new Error(`/__test/${path} answered ${answer.status}`);
    return answer.json();
  }

  return {
    url,
    oneTimeCode: async (person) => (await ask(`totp?email=${emailOf(person)}`)).code,
    rule: (rule) => ask("rule", rule),
    requests: async (path = "") => {
      const log: LogEntry[] = await ask("log");
      return log.filter((entry) => /^\/(api|hosted-auth)\//.test(entry.path) && entry.path.startsWith(path));
    },
    endSession: (person, how) => ask("sessions", { email: emailOf(person), [how]: true }),
    async ask(person, method, path, body) {
      const { access_token } = startSession(running.platform, seats[person].userId, "aal1");
      const headers = { authorization: `Bearer ${access_token}` };
      const request = new Request(`${url}/api/staff${path}`, { method, headers, body: JSON.stringify(body) });
      const answer = await running.fetch(request);
      if (!answer.ok) throw new Error(`${method} ${path} answered ${answer.status}`);
      return answer.json();
    },
    platform: running.platform,
    async reset() {
      Object.assign(running.platform.settings, settings);
      await ask("reset", {});
    },
    allowPagesFrom: (origin) => void running.platform.settings.pageOrigins.push(origin),
    [Symbol.asyncDispose]: () => running.close(),
  };
}

type Fixtures = {
  clinic: Clinic;
  /** The address of pages that were built for the clinic's API but stand on another origin. */
  remotePages: string;
  /** Whether this device has asked about alerts already. Only journeys about that question switch it off. */
  wasAskedForAlerts: boolean;
  /** The same for the question about the app's colours. */
  wasAskedForTheme: boolean;
};

let clinicOfWorker: RunningClinic;

export const test = base.extend<Fixtures, { runningClinic: RunningClinic; runningRemotePages: string }>({
  runningClinic: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner insists on a destructured parameter
    async ({}, use, { parallelIndex }) => {
      // The browser starts after this.
      await stayOnProcessor(process.pid, parallelIndex);
      await using clinic = await openClinic();
      clinicOfWorker = clinic;
      await use(clinic);
    },
    { scope: "worker" },
  ],
  runningRemotePages: [
    async ({ runningClinic }, use) => {
      await using pages = await pagesForApi(runningClinic.url);
      runningClinic.allowPagesFrom(pages.url);
      await use(pages.url);
    },
    { scope: "worker" },
  ],
  clinic: [
    async ({ runningClinic }, use) => {
      await runningClinic.reset();
      await use(runningClinic);
    },
    { auto: true },
  ],
  remotePages: ({ runningRemotePages }, use) => use(runningRemotePages),
  baseURL: ({ runningClinic }, use) => use(runningClinic.url),

  wasAskedForAlerts: [true, { option: true }],
  wasAskedForTheme: [true, { option: true }],
  context: async ({ context, wasAskedForAlerts, wasAskedForTheme }, use) => {
    const answers = {
      ...(wasAskedForAlerts && { tvr_push_prompt_decision: "shown" }),
      ...(wasAskedForTheme && { dc_theme_seen: "1" }),
    };
    await context.addInitScript((stored) => {
      if (location.protocol.startsWith("http")) Object.assign(localStorage, stored);
    }, answers);
    await use(context);
  },

  /** Fails the journey when something on its pages throws, or does what the pages' policy forbids. */
  page: async ({ page }, use) => {
    const thrown: Error[] = [];
    const forbidden: string[] = [];
    page.on("pageerror", (error) => thrown.push(error));
    page.context().on("console", (message) => {
      if (message.text().includes("Content Security Policy")) forbidden.push(message.text());
    });
    await use(page);
    expect(thrown).toEqual([]);
    expect(forbidden).toEqual([]);
  },
});

/** Fills in the sign-in form that the page shows and sends it. */
export async function enterPassword(page: Page, email: string, password = PASSWORD): Promise<void> {
  await page.locator("input[name=email]").fill(email);
  await page.locator("input[name=password]").fill(password);
  await page.locator("form button[type=submit]").click();
}

/** As if this person had signed in on this device before: the next page that opens is theirs. */
export async function keepSignedIn(page: Page, person: Person): Promise<void> {
  const { url, platform } = clinicOfWorker;
  const cookies: Cookie[] = [];
  const store: CookieStore = { getAll: () => [], setAll: (given) => cookies.push(...given) };
  holdSession(store, startSession(platform, seats[person].userId, "aal1"));
  await page.context().addCookies(cookies.map(({ name, value }) => ({ name, value, url })));
}

/** Opens a page of the app on a device where this person has signed in before. */
export async function openAs(page: Page, person: Person, path: string): Promise<void> {
  await keepSignedIn(page, person);
  await page.goto(path);
}

/** Signs in on a fresh document and waits for the person's own first page. */
export async function signIn(page: Page, person: Person, origin = ""): Promise<void> {
  await page.goto(`${origin}/login`);
  await enterPassword(page, emailOf(person));
  await expect(page).toHaveURL(person === "reception" ? /\/app\/reservations$/ : /\/app$/);
}

/** Waits until the workspace's header shows this person's name, which it does on wide screens. */
export async function isIn(page: Page, person: Person): Promise<void> {
  await expect(page.locator("[data-role=app-header]").getByText(nameOf(person))).toBeVisible();
}

/** Works on every screen of the workspace. */
export async function signOut(page: Page): Promise<void> {
  await page.getByRole("button", { name: "حسابي" }).click();
  await page.getByRole("button", { name: "تسجيل الخروج", exact: true }).click();
}
