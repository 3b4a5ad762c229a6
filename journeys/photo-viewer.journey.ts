// Photos on a phone: opened in the whole window, zoomed and turned by fingers, and loaded again after the network was away.
import { type CDPSession, devices, type Page } from "@playwright/test";
import { demoPatients } from "../platform/seed/patients.ts";
import { expect, keepSignedIn, openAs, test } from "./clinic.ts";
import { goOffline } from "./network.ts";

const { defaultBrowserType: _, ...phone } = devices["Pixel 7"];
test.use(phone);

type Places = [x: number, y: number][];

/** Moves fingers from place to place on the screen, and lifts them. */
async function touch(devtools: CDPSession, ...places: Places[]): Promise<void> {
  for (const [step, fingers] of places.entries()) {
    await devtools.send("Input.dispatchTouchEvent", {
      type: step === 0 ? "touchStart" : "touchMove",
      touchPoints: fingers.map(([x, y], id) => ({ x, y, id })),
    });
  }
  await devtools.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}

async function openAlbum(page: Page) {
  await page.goto(`/app/profiles?id=${demoPatients.sara.id}`);
  await page.getByRole("button", { name: "ألبوم الوسائط" }).tap();
  return page.locator("[data-role=progress-series-panel]");
}

test("two fingers bring a photo closer, one moves it, and swipes turn to the next one as people read", async ({
  page,
}) => {
  await keepSignedIn(page, "dentist");
  const series = await openAlbum(page);
  await series.locator("[data-zoom-trigger]").first().tap();
  const viewer = page.locator("[data-image-zoom]");
  const photo = viewer.locator("[data-izv-wrap] img");
  await expect(photo).toBeVisible();
  const [devtools, before] = [await page.context().newCDPSession(page), await photo.boundingBox()];
  const [x, y] = [200, 400];
  // A finger that rests on the image itself opens the browser's menu for it.
  expect(await page.evaluate(([x, y]) => document.elementFromPoint(x, y)?.tagName, [x, y] as const)).toBe(
    "DIV",
  );
  await touch(
    devtools,
    [
      [x - 40, y],
      [x + 40, y],
    ],
    [
      [x - 80, y],
      [x + 80, y],
    ],
    [
      [x - 120, y],
      [x + 120, y],
    ],
  );
  await expect(viewer.getByRole("status")).toHaveText("300%");
  await touch(devtools, [[x, y]], [[x + 20, y]], [[x + 60, y]]);
  await expect.poll(async () => (await photo.boundingBox())?.width).toBeCloseTo((before?.width ?? 0) * 3, 0);
  await expect(viewer.locator("[data-izv-counter]")).toHaveText("١/٤");

  await viewer.getByRole("button", { name: "ملاءمة" }).tap();
  await touch(devtools, [[100, y]], [[150, y]], [[220, y]]);
  await expect(viewer.locator("[data-izv-counter]")).toHaveText("٢/٤");
  await viewer.getByRole("button", { name: "إغلاق" }).tap();
  await expect(viewer).toBeHidden();
  await expect(series).toBeVisible();
});

test("photos that could not be loaded without a network come when it is back", async ({ page, context }) => {
  await openAs(page, "dentist", "/app");
  // Only their requests are held up: a script that is on its way when this ends might never arrive.
  const photos = "**/api/staff/media/**";
  await context.route(photos, (route) =>
    route.request().resourceType() === "image" ? route.abort("internetdisconnected") : route.fallback(),
  );
  const series = await openAlbum(page);
  await expect(series.locator("[data-authed-img-failed]").first()).toBeVisible();
  await context.unroute(photos);
  await goOffline(context);
  await context.setOffline(false);
  await expect(series.locator("[data-authed-img-failed]")).toHaveCount(0);
  await expect(series.locator("img").first()).toBeVisible();
});
