// A clinic and a browser that are stopped and started again within one journey, as on a real desk. The clinic keeps its
// address and its data, the browser its profile.
import { cpSync, globSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import { type BrowserContext, chromium, type Page } from "@playwright/test";
import type { Platform } from "../platform/core/platform.ts";
import { createPlatform, type RunningPlatform } from "../platform/create-platform.ts";
import { pageServicesOf } from "../platform/settings.ts";
import type { LogEntry, Rule } from "../platform/test-switches.ts";
import { findChromium } from "../scripts/chromium.ts";
import { JOURNEY_BUILD } from "./build-settings.ts";
import { PASSWORD } from "./clinic.ts";

const PAGES = process.env.TAVRIN_JOURNEY_PAGES as string;

export class OwnClinic implements AsyncDisposable {
  readonly folder = mkdtempSync(join(tmpdir(), "tavrin-clinic-"));
  url = "";
  #running?: RunningPlatform;

  static async open(): Promise<OwnClinic> {
    const clinic = new OwnClinic();
    await clinic.start();
    return clinic;
  }

  get platform(): Platform {
    if (!this.#running) throw new Error("The clinic's platform is stopped.");
    return this.#running.platform;
  }

  async start(pagesFolder = PAGES): Promise<void> {
    this.#running = createPlatform({
      pagesFolder,
      dataFolder: join(this.folder, "data"),
      pageServices: pageServicesOf(JOURNEY_BUILD),
      demoPassword: PASSWORD,
      testSwitches: true,
    });
    ({ url: this.url } = await this.#running.listen(Number(new URL(this.url || "http://localhost:0").port)));
  }

  async stop(): Promise<void> {
    await this.#running?.close();
    this.#running = undefined;
  }

  /** To the next build of the app. */
  async update(): Promise<void> {
    await this.stop();
    await this.start(nextBuild(this.folder));
  }

  /** Delays, refuses or drops the next requests to a path. A path may end in `*`. */
  rule = (rule: Rule) => this.#ask("rule", rule);

  /** Which of the pages' own files it was asked for, since it was started. */
  async files(): Promise<string[]> {
    const log: LogEntry[] = await this.#ask("log");
    return log.map(({ path }) => path).filter((path) => path.startsWith("/assets/"));
  }

  async #ask(path: string, body?: unknown) {
    const init = body === undefined ? {} : { method: "POST", body: JSON.stringify(body) };
    return (await this.#running?.fetch(new Request(`${this.url}/__test/${path}`, init)))?.json();
  }

  async [Symbol.asyncDispose]() {
    await this.stop();
    rmSync(this.folder, { recursive: true, force: true });
  }
}

/** The build that the page belongs to. */
export const buildOf = (page: Page) => page.locator("meta[name=tvr-build]").getAttribute("content");

/** The same pages, with other names for all their files. */
function nextBuild(folder: string): string {
  const pages = mkdtempSync(join(folder, "pages-"));
  cpSync(PAGES, pages, { recursive: true });
  const names = new Map(
    globSync("assets/*.{js,css,json}", { cwd: pages }).map((file) => {
      const name = basename(file);
      return [name, name.replace(/-([\w-]{8}\.\w+)$/, "-next-$1")];
    }),
  );
  for (const file of globSync("**/*.{js,css,json,html}", { cwd: pages })) {
    const text = readFileSync(join(pages, file), "utf8");
    const next = text.replace(/[\w.-]+-[\w-]{8}\.(?:json|js|css)/g, (name) => names.get(name) ?? name);
    writeFileSync(join(pages, file), next);
  }
  for (const [name, next] of names) renameSync(join(pages, "assets", name), join(pages, "assets", next));
  return pages;
}

export class OwnBrowser implements AsyncDisposable {
  readonly profile = mkdtempSync(join(tmpdir(), "tavrin-browser-"));
  context!: BrowserContext;

  static async open(): Promise<OwnBrowser> {
    const browser = new OwnBrowser();
    await browser.start();
    return browser;
  }

  /** With the tabs closed, as after the computer was restarted. */
  async restart(): Promise<void> {
    await this.context.close();
    await this.start();
  }

  async start(): Promise<void> {
    this.context = await chromium.launchPersistentContext(this.profile, {
      executablePath: findChromium(),
      locale: "ar-IQ",
      timezoneId: "Asia/Baghdad",
      viewport: { width: 1280, height: 800 },
      reducedMotion: "reduce",
    });
    await this.context.addInitScript(() => {
      Object.assign(localStorage, { tvr_push_prompt_decision: "shown", dc_theme_seen: "1" });
    });
  }

  async [Symbol.asyncDispose]() {
    await this.context.close();
    rmSync(this.profile, { recursive: true, force: true });
  }
}
