// The desk looks for one of 20,000 patients: does typing stay smooth, and how soon does the patient show?
import { setTimeout as pause } from "node:timers/promises";
import type { Browser } from "playwright";
import { type BarePage, openBarePage } from "./bare-page.ts";
import { signIn } from "./page-load.ts";
import type { Measured } from "./rows.ts";
import type { Site } from "./site.ts";

/** In ms. People feel a delay that is longer. */
const FELT = 50;
/** In ms. How long the list waits for another key before it searches. */
const PAUSE = 250;
/** In ms between two keys. The longest is longer than `PAUSE`: the list then searches for what is typed so far. */
const PACE = [120, 180, 300];

const NAME = "مريم الجبوري 12348";
const OTHER_NAME = "علي الموسوي 12321";

/**
 * The slowest key, from the press until the next frame. The keys are pressed while answers of all sizes come in, also
 * the whole list after the field was emptied. The start of the app has a row of its own.
 */
export const typeInSearch = (browser: Browser, site: Site) =>
  inField(browser, site, async (page) => {
    await page.run(untilFirst, "");
    await pause(PAUSE);
    await type(page, NAME);
    await page.run(untilFirst, NAME);
    await page.run(() => document.querySelector<HTMLInputElement>("[data-profiles-search]")?.select(), null);
    await page.press("Backspace");
    await type(page, OTHER_NAME);
    await page.run(untilFirst, OTHER_NAME);
    await pause(PAUSE); // the browser reports a key only after its frame
    return { floor: FELT, measured: await page.run(() => window.slowestKey, null) };
  });

/** From the last key until the patient is in the list. The floor is the pause and one bare request. */
export const findPatient = (browser: Browser, site: Site) =>
  inField(browser, site, async (page) => {
    await page.run(untilFirst, "");
    const request = await page.run(async (name) => {
      const start = performance.now();
      const answer = await fetch(`/api/staff/patients?q=${encodeURIComponent(name)}`);
      await answer.json();
      return performance.now() - start;
    }, NAME);
    for (const letter of NAME) await page.press(letter);
    return { floor: PAUSE + request, measured: await page.run(untilFirst, NAME) };
  });

declare global {
  interface Window {
    /** In ms. */
    slowestKey: number;
  }
}

async function inField(browser: Browser, site: Site, measure: (page: BarePage) => Promise<Measured>) {
  const session = await signIn(browser, site.largeClinic);
  const page = await openBarePage(browser, session, `${site.largeClinic}/app/profiles`, () => {
    // Otherwise the app would ask for a colour theme while the keys are pressed.
    localStorage.setItem("dc_theme_seen", "1");
    window.slowestKey = 16; // the browser reports no shorter time
    new PerformanceObserver((list) => {
      for (const { name, duration } of list.getEntries()) {
        if (/^key|input$/.test(name)) window.slowestKey = Math.max(window.slowestKey, duration);
      }
    }).observe({ type: "event", durationThreshold: 16 } as PerformanceObserverInit);
  });
  try {
    await page.run(async () => {
      const field = () => document.querySelector<HTMLInputElement>("[data-profiles-search]");
      while (!field()) await new Promise(requestAnimationFrame);
      field()?.focus();
    }, null);
    return await measure(page);
  } finally {
    await page.close();
  }
}

async function type(page: BarePage, text: string): Promise<void> {
  for (const [at, letter] of [...text].entries()) {
    await page.press(letter);
    await pause(PACE[at % PACE.length]);
  }
}

/** Runs in the page: how long it takes until the first patient of the list has this name. */
async function untilFirst(name: string): Promise<number> {
  const start = performance.now();
  const first = () => document.querySelector("[data-role=profiles-list] button")?.textContent;
  while (!first()?.includes(name)) await new Promise(requestAnimationFrame);
  return performance.now() - start;
}
