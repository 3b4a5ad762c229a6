// The owner moves the clinic's archive of 1 GB between the platform and the desktop app. The moving itself happens in the
// page `bench/archive/`.
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { Worker } from "node:worker_threads";
import type { Browser, Page } from "playwright";
import { seats } from "../platform/seed/people.ts";
import type { ArchivePage } from "./archive/main.ts";
import { memoryOfPage } from "./picture-album.ts";
import type { Measured } from "./rows.ts";
import { DEMO_PASSWORD, type Site } from "./site.ts";

/**
 * Leaves out prepare, because only the other methods take a job id and answer a time.
 */
type Step = Exclude<keyof ArchivePage, "prepare">;
type Run = (step: Step) => Promise<number>;

/** In ms. */
export const downloadArchive = (browser: Browser, site: Site): Promise<Measured> =>
  besideDesktopApp(browser, site, async (run) => ({
    floor: await run("copyDown"),
    measured: await run("download"),
  }));

/** In ms. */
export const uploadArchive = (browser: Browser, site: Site): Promise<Measured> =>
  besideDesktopApp(browser, site, async (run) => {
    // copyUp and upload read the archive from the app's folder, so a download has to put it there
    // first. Its time is dropped.
    await run("download");
    return { floor: await run("copyUp"), measured: await run("upload") };
  });

/** In MB, the most during the whole download. The floor is the most during its first half. */
export const archiveInMemory = (browser: Browser, site: Site): Promise<Measured> =>
  besideDesktopApp(browser, site, async (run) => {
    const sizes: number[] = [];
    let isRunning = true;
    const watch = async () => {
      while (isRunning) {
        sizes.push(await memoryOfPage(browser));
        await pause(50);
      }
    };
    // This also runs when the download fails. Without it the loop in watch would go on asking for
    // the memory.
    const download = run("download").finally(() => {
      isRunning = false;
    });
    await Promise.all([download, watch()]);
    // slice cuts its end down to a whole number: of 9 samples the floor looks at the first 4, the
    // measured value at all 9.
    return { floor: Math.max(...sizes.slice(0, sizes.length / 2)), measured: Math.max(...sizes) };
  });

async function besideDesktopApp(
  browser: Browser,
  site: Site,
  measure: (run: Run) => Promise<Measured>,
): Promise<Measured> {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-desktop-"));
  const app = new Worker(new URL("./archive/desktop-app.ts", import.meta.url), { workerData: folder });
  // Otherwise the page could only speak with the platform.
  const context = await browser.newContext({ bypassCSP: true });
  try {
    // The app posts its address once it listens on a free port. A thread that fails while starting
    // rejects here, so that the wait does not hang.
    const address = await new Promise<string>((resolve, reject) => {
      app.once("message", resolve);
      app.once("error", reject);
    });
    const page = await context.newPage();
    await page.goto(site.archive);
    const jobId = await prepare(page, address);
    // The function runs inside the page and sees nothing of this module, so the step and the job
    // id go along as an argument.
    return await measure((step) =>
      page.evaluate(([step, jobId]) => (globalThis as unknown as ArchivePage)[step](jobId), [
        step,
        jobId,
      ] as const),
    );
  } finally {
    // The page goes first, then the thread that serves it, and the folder last, when nobody writes
    // to it any more.
    await context.close();
    await app.terminate();
    rmSync(folder, { recursive: true, force: true });
  }
}

const prepare = (page: Page, desktop: string): Promise<string> =>
  page.evaluate((given) => (globalThis as unknown as ArchivePage).prepare(...given), [
    desktop,
    seats.owner.email,
    DEMO_PASSWORD,
  ] as const);
