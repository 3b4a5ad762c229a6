// A device of the clinic: one browser, in which people sign in and out and have several windows open. No test ever
// waits for its clocks: when nothing is on its way, time passes at once.
import { setTimeout as wait } from "node:timers/promises";
import type { Browser, BrowserContext, Page, Request } from "@playwright/test";
import { type Clinic, emailOf, enterPassword, nameOf, type Person } from "../clinic.ts";
import { sitDown } from "../operator.ts";

/** A page that has nothing on its way for so many looks is waiting for its clock. */
const QUIET_LOOKS = 3;
const LOOK_AGAIN_MS = 25;
const REAL_LIMIT_MS = 20_000;
/** After this a request counts as given up. */
const FORGOTTEN_MS = 1500;

export class Device {
  readonly name: string;
  readonly context: BrowserContext;
  readonly #clinic: Clinic;
  /** Requests without an answer, and when they were made. */
  readonly #running = new Map<Request, number>();
  person: Person | null = null;
  /** The platform's operator works here, in the seats of others. */
  isOperators = false;
  isReachable = true;
  /** Everybody who has worked here. */
  readonly people = new Set<Person>();
  /** Whether a page has asked before it was left. */
  hasWarned = false;
  /** What the pages have told as an alert. */
  readonly #alerts: string[] = [];
  /** Errors that no page has caught. */
  readonly thrown: string[] = [];

  static async start(browser: Browser, clinic: Clinic, name: string): Promise<Device> {
    const context = await browser.newContext({
      baseURL: clinic.url,
      locale: "ar-IQ",
      timezoneId: "Asia/Baghdad",
    });
    context.setDefaultTimeout(REAL_LIMIT_MS / 2);
    await context.clock.install({ time: clinic.platform.clock.now() });
    const device = new Device(name, context, clinic);
    await context.exposeFunction("noteAlert", (text: string) => device.#alerts.push(text));
    await context.addInitScript(prepareBrowser);
    return device;
  }

  private constructor(name: string, context: BrowserContext, clinic: Clinic) {
    this.name = name;
    this.context = context;
    this.#clinic = clinic;
    context.on("request", (request) => this.#running.set(request, Date.now()));
    context.on("requestfinished", (request) => this.#running.delete(request));
    context.on("requestfailed", (request) => this.#running.delete(request));
    // The browser doesn't tell the end of an answer that the page doesn't read, as it is with many refusals.
    context.on("response", (response) => {
      if (!response.ok()) this.#running.delete(response.request());
    });
    context.on("weberror", (error) => this.thrown.push(String(error.error())));
    context.on("page", (page) => {
      page.on("dialog", (dialog) => {
        this.hasWarned = true;
        void dialog.accept();
      });
    });
  }

  /** Whether nothing is on its way. The browser doesn't tell what becomes of the requests of a page that was left. */
  get isQuiet(): boolean {
    return [...this.#running.values()].every((since) => Date.now() - since > FORGOTTEN_MS);
  }

  /** Whether this page has sent a change within the last second, and got no answer yet. */
  hasJustSent(page: Page): boolean {
    return [...this.#running].some(
      ([request, since]) =>
        Date.now() - since < 1000 &&
        request.method() !== "GET" &&
        request.url().includes("/api/staff/") &&
        request.frame().page() === page,
    );
  }

  /** Whether a page has said so, perhaps when its person had gone on to something else. */
  hasTold = (text: string): boolean => this.#alerts.some((alert) => alert.includes(text));

  get windows(): Page[] {
    return this.context.pages();
  }

  /** Time passes for the whole clinic. */
  passTime = async (ms: number): Promise<void> => {
    this.#clinic.platform.clock.advance(ms);
    await this.context.clock.fastForward(ms);
  };

  /** Time passes while the pages go on with their work. */
  async live(ms: number): Promise<void> {
    const step = Math.max(250, ms / 12);
    for (let passed = 0; passed < ms; passed += step) {
      await wait(LOOK_AGAIN_MS * 2);
      await this.passTime(step);
    }
    await wait(LOOK_AGAIN_MS * 2);
  }

  /** Nobody touches the device for so long. */
  sleep = (ms: number): Promise<void> => this.context.clock.fastForward(ms);

  /** Waits until something is so. False when that takes longer than so much of the device's time. */
  async until(isSo: () => Promise<boolean>, seconds = 180): Promise<boolean> {
    const end = Date.now() + REAL_LIMIT_MS;
    let quietLooks = 0;
    for (let passed = 0; passed < seconds * 1000 && Date.now() < end; ) {
      if (await isSo()) return true;
      await wait(LOOK_AGAIN_MS);
      quietLooks = this.isQuiet ? quietLooks + 1 : 0;
      if (quietLooks < QUIET_LOOKS) continue;
      quietLooks = 0;
      const step = passed < 2000 ? 500 : 5000;
      await this.passTime(step);
      passed += step;
    }
    return isSo();
  }

  /** Windows that are open already keep the storage that they have opened, so they are loaded again. */
  async markStorage(how: "full" | "shut" | ""): Promise<void> {
    for (const page of this.windows) {
      await page.evaluate((how) => localStorage.setItem("trouble-of-storage", how), how);
    }
  }

  async openWindow(path: string): Promise<Page> {
    const page = await this.context.newPage();
    await page.goto(path, { waitUntil: "commit" });
    return page;
  }

  /** The operator has gone to another seat, and loads the pages again. False when one still shows the old one. */
  async follow(person: Person): Promise<boolean> {
    for (const page of this.windows) {
      // One that has noticed the move is loading itself anew.
      await page.reload({ waitUntil: "commit" }).catch(() => {});
    }
    const isShown = (page: Page) => page.getByText(nameOf(person)).first().isVisible();
    this.take(person);
    return this.until(async () => (await Promise.all(this.windows.map(isShown))).every(Boolean), 60);
  }

  /** As a person does it, who is asked first when something would be lost. */
  async closeWindow(page: Page): Promise<void> {
    await Promise.all([page.waitForEvent("close"), page.close({ runBeforeUnload: true })]);
    // Another one comes to the front. Browsers without a screen take all windows for visible and don't tell it.
    await this.windows[0]?.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  }

  /** Whose session it is. */
  get account(): Person | null {
    return this.isOperators ? "operator" : this.person;
  }

  /** False when there is no way to sign in now. */
  async signIn(person: Person): Promise<boolean> {
    if (this.isOperators) sitDown(this.#clinic, person);
    const [page = await this.context.newPage()] = this.windows;
    // After a sign-out or a lost session they go on in the same document, which must have forgotten the one before.
    if (!(await page.locator("input[name=email]").isVisible())) {
      await page.goto("/login", { waitUntil: "commit" });
    }
    await enterPassword(page, emailOf(this.isOperators ? "operator" : person));
    const isIn = await this.until(async () => /\/app/.test(page.url()), 30);
    if (isIn) this.take(person);
    return isIn;
  }

  take(person: Person | null): void {
    this.person = person;
    if (person) this.people.add(person);
  }
}

/**
 * Runs in every page before its own scripts. The browser's storage can be made full or made not to open, as it happens
 * on real devices, by a mark in the local storage.
 */
function prepareBrowser(): void {
  if (!location.protocol.startsWith("http")) return;
  Object.assign(localStorage, { tvr_push_prompt_decision: "shown", dc_theme_seen: "1" });
  let told = "";
  const noteAlerts = () => {
    const now = [...document.querySelectorAll("[role=alert]")].map((alert) => alert.textContent).join("\n");
    if (now && now !== told) Reflect.get(window, "noteAlert")(now);
    told = now;
  };
  new MutationObserver(noteAlerts).observe(document, { childList: true, subtree: true });
  const trouble = () => localStorage.getItem("trouble-of-storage");
  for (const method of ["put", "add"] as const) {
    const write = IDBObjectStore.prototype[method];
    IDBObjectStore.prototype[method] = function (...args) {
      if (trouble() === "full") throw new DOMException("The device is full", "QuotaExceededError");
      return write.apply(this, args);
    };
  }
  const open = IDBFactory.prototype.open;
  IDBFactory.prototype.open = function (...args) {
    return trouble() === "shut" ? (new EventTarget() as IDBOpenDBRequest) : open.apply(this, args);
  };
}
