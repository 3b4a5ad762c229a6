// A patient's photos: does the album let go of what was scrolled past, and does a large photo follow the hand on a slow
// device?
import { execFileSync } from "node:child_process";
import { setTimeout as pause } from "node:timers/promises";
import type { Browser, CDPSession, Page } from "playwright";
import { FELT, longestTask, TIMES_SLOWER, workOf } from "./main-thread.ts";
import type { Measured } from "./rows.ts";
import type { Site } from "./site.ts";
import { inWorkspace } from "./workspace-page.ts";

const CARD = "[data-media-card]";
const MANY = 200;

/** In MB, after scrolling through 200 photos twice. The floor is the same after once. */
export const albumInMemory = (browser: Browser, site: Site) =>
  inAlbum(browser, site, { count: MANY, width: 1600, height: 1200 }, async (page, devtools) => {
    const scrollThrough = async () => {
      for (let place = 0; place < MANY; place += 9) await showPhoto(page, place);
      await showPhoto(page, MANY - 1);
      await devtools.send("HeapProfiler.collectGarbage");
      // The browser keeps hundreds of MB of decoded photos until the device needs the memory, and then lets go of them
      // within a moment.
      await devtools.send("Memory.simulatePressureNotification", { level: "critical" });
      const sizes: number[] = [];
      for (let reading = 0; reading < 20; reading++) {
        sizes.push(await memoryOfPage(browser));
        await pause(100);
      }
      return Math.min(...sizes);
    };
    return { floor: await scrollThrough(), measured: await scrollThrough() };
  });

/** The album draws more cards whenever somebody has scrolled near the last one. */
async function showPhoto(page: Page, place: number): Promise<void> {
  const cards = page.locator(CARD);
  for (let count = await cards.count(); count <= place; count = await cards.count()) {
    await cards.last().scrollIntoViewIfNeeded();
    await cards.nth(count).waitFor();
  }
  const photo = cards.nth(place).locator("img");
  await photo.scrollIntoViewIfNeeded();
  await photo.evaluate((image: HTMLImageElement) => image.decode());
}

/** Of the whole process, because scripts hold no pictures. The page's process is the largest. */
export async function memoryOfPage(browser: Browser): Promise<number> {
  const devtools = await browser.newBrowserCDPSession();
  const { processInfo } = await devtools.send("SystemInfo.getProcessInfo");
  await devtools.detach();
  const pages = processInfo.filter(({ type }) => type === "renderer").map(({ id }) => `${id}`);
  const sizes = execFileSync("ps", ["-o", "rss=", "-p", pages.join(",")], { encoding: "utf8" });
  return Math.max(...sizes.trim().split("\n").map(Number)) / 1000;
}

/**
 * The longest that the page's own thread works without a break while somebody zooms into a photo of 20 megapixels,
 * drags it and zooms out again: no frame comes before such a piece of work is done. It is counted in processor time,
 * because the clock also counts what else the machine does. The browser decodes the photo on other threads, for the
 * barest page too.
 */
export const moveLargePhoto = (browser: Browser, site: Site) =>
  inAlbum(browser, site, { count: 1, width: 5472, height: 3648 }, async (page) => {
    await page.locator(`${CARD} button`).first().click();
    await page.locator("[data-lb-wrapper] img").evaluate((image: HTMLImageElement) => image.decode());
    const { width, height } = page.viewportSize() ?? { width: 0, height: 0 };
    const [x, y] = [width / 2, height / 2];
    const work = await workOf(browser, page, async () => {
      await page.mouse.move(x, y);
      for (let notch = 0; notch < 10; notch++) await page.mouse.wheel(0, -100);
      await page.mouse.down();
      await page.mouse.move(x - 300, y - 200, { steps: 60 });
      await page.mouse.move(x + 300, y + 100, { steps: 60 });
      await page.mouse.up();
      for (let notch = 0; notch < 10; notch++) await page.mouse.wheel(0, 100);
    });
    return { floor: FELT, measured: longestTask(work) * TIMES_SLOWER };
  });

type Photos = { count: number; width: number; height: number };

/** Opens the album of a new patient who has these photos. */
const inAlbum = (
  browser: Browser,
  site: Site,
  photos: Photos,
  measure: (page: Page, devtools: CDPSession) => Promise<Measured>,
): Promise<Measured> =>
  inWorkspace(browser, site.pages, "/app/profiles", async (page, devtools) => {
    const id = await page.evaluate(addPhotos, photos);
    await page.goto(`${site.pages}/app/profiles?id=${id}`);
    await page.locator("[data-trigger-tab=media]").click();
    return measure(page, devtools);
  });

/** Runs in the page. Answers the patient's id. */
async function addPhotos({ count, width, height }: Photos): Promise<string> {
  const post = async (path: string, fields: object) => {
    const headers = { "content-type": "application/json" };
    return (
      await fetch(`/api/staff/${path}`, { method: "POST", headers, body: JSON.stringify(fields) })
    ).json();
  };
  const { id: patientId } = await post("patients", { fullName: "زينب", sex: "female" });
  const canvas = new OffscreenCanvas(width, height);
  const pen = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
  // With grain a photo has as many bytes as one from a camera.
  const grain = new ImageData(256, 256);
  for (let at = 0; at < grain.data.length; at++) grain.data[at] = at % 4 === 3 ? 40 : Math.random() * 255;
  const grains = pen.createPattern(await createImageBitmap(grain), "repeat") as CanvasPattern;
  for (let number = 0; number < count; number++) {
    for (const fill of [`hsl(${number * 37} 50% 60%)`, grains]) {
      pen.fillStyle = fill;
      pen.fillRect(0, 0, width, height);
    }
    const file = await canvas.convertToBlob({ type: "image/jpeg", quality: 0.8 });
    const about = { patientId, lane: "general", contentType: "image/jpeg", ext: "jpg", bytes: file.size };
    const { url, key, contentType } = await post("media/sign-upload", about);
    await fetch(url, { method: "PUT", headers: { "content-type": contentType }, body: file });
    await post("media", { patientId, key, lane: "general", videoMode: null });
  }
  return patientId;
}
