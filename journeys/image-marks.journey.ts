// What dentists draw on a picture, and where it shows afterwards.
import { devices, type Page } from "@playwright/test";
import { demoFiles } from "../platform/seed/patient-files.ts";
import { expect, keepSignedIn, test } from "./clinic.ts";

const { mustafaPanorama: panorama } = demoFiles;
/**
 * The path as clinic.ask takes it. The rule for the browser's own request needs /api/staff in
 * front of it.
 */
const annotations = `/media/${panorama.id}/annotations`;

/**
 * The three helpers build on each other: the list of patients, then the patient's album, then the
 * picture. A test that is already further inside calls the one that fits, and so doesn't load the
 * page again.
 */
async function openPanorama(page: Page): Promise<void> {
  await page.goto("/app/profiles");
  await openFile(page);
}

async function openFile(page: Page): Promise<void> {
  await page.getByText("مصطفى").first().click();
  await page.getByRole("button", { name: "ألبوم الوسائط" }).click();
  await openImage(page);
}

/**
 * Waits for the drawing layer above the picture, because a drag before it is there would draw
 * nothing.
 */
async function openImage(page: Page): Promise<void> {
  await page.locator(`[data-media-open="${panorama.id}"]`).click();
  await expect(page.locator("[data-lb-wrapper] svg").first()).toBeVisible();
}

/** Where on the screen a place of the picture shows, given in fractions of its width and height. */
async function placeOf(page: Page, x: number, y: number): Promise<[number, number]> {
  // The box is measured at each call, since zooming changes it. With a left edge at -400 and a
  // width of 1200, the fraction 0.5 gives -400 + 600 = 200 on the screen.
  const box = await page.locator("[data-lb-wrapper] img").boundingBox();
  if (!box) throw new Error("The picture isn't shown");
  return [box.x + x * box.width, box.y + y * box.height];
}

async function drag(page: Page, from: [number, number], to: [number, number]): Promise<void> {
  await page.mouse.move(...from);
  await page.mouse.down();
  // The way is split into eight moves, so the page gets a pointer's path and not one jump to the
  // end.
  await page.mouse.move(...to, { steps: 8 });
  await page.mouse.up();
}

test("an arrow drawn at 300 % sits on its tooth later, and what was drawn during the save is still a draft", async ({
  page,
  clinic,
}) => {
  await keepSignedIn(page, "dentist");
  await openPanorama(page);
  // Five presses bring the picture to the 305 % that is checked next. The places of the arrow are
  // measured after that, in the enlarged picture.
  for (let times = 0; times < 5; times++) await page.locator("[data-lb-zoomin]").click();
  await expect(page.getByText("305%")).toBeVisible();
  await page.locator("[data-lb-tool=arrow]").click();
  await drag(page, await placeOf(page, 0.45, 0.45), await placeOf(page, 0.55, 0.55));
  // The save is held for 1.5 seconds, once, which leaves time to draw the second arrow while it is
  // under way.
  await clinic.rule({ method: "POST", path: `/api/staff${annotations}`, delayMs: 1500, times: 1 });
  await page.locator("[data-lb-save]").click();
  await drag(page, await placeOf(page, 0.5, 0.4), await placeOf(page, 0.6, 0.4));
  // Two drafts are counted while the save runs, and one afterwards: the first arrow is stored, and
  // the second is neither saved with it nor lost.
  await expect(page.getByText("مسودّتان")).toBeVisible();
  await expect(page.getByText("مسودّة واحدة")).toBeVisible();
  const marks = await clinic.ask("dentist", "GET", annotations);
  // The picture has three marks from the start, so the new arrow is the fourth, at index 3. Its
  // end must lie within 0.005 of 0.55, which would fail if the zoom had been left out of the
  // reckoning.
  expect(marks).toHaveLength(4);
  expect(marks[3].shape.to).toEqual([expect.closeTo(0.55, 2), expect.closeTo(0.55, 2)]);

  // With a draft left, the first Escape brings a warning and the second one closes the picture.
  // The draft is gone then, so four marks are counted when it is opened again.
  await page.keyboard.press("Escape");
  await expect(page.locator("[data-lb-warning]")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.locator("[data-media-lightbox]")).toBeHidden();

  await page.getByRole("button", { name: "مشاركة مع المريض" }).click();
  await openImage(page);
  await expect(page.locator("[data-lb-mark]")).toHaveCount(4);
  await page.locator("[data-lb-mark-share]").last().click();
  await expect(page.getByRole("button", { name: "مُشارَك" })).toBeVisible();
  await page.keyboard.press("Escape");
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "تطبيق المريض" }).click();
  // Four marks are on the picture, but one was shared, and the patient's view must draw just that
  // one.
  await expect(page.locator("[data-patient-view] [data-annotated-image] svg > *")).toHaveCount(1);
});

test.describe("on a phone", () => {
  // Playwright doesn't accept defaultBrowserType in a describe group, because it would need a new
  // worker. It is taken out, and the rest of the phone's settings are used.
  const { defaultBrowserType: _, ...phone } = devices["Pixel 7"];
  test.use(phone);

  test("a label is typed where the finger tapped, and the browser's back button doesn't lose it", async ({
    page,
    clinic,
  }) => {
    await keepSignedIn(page, "dentist");
    await openPanorama(page);
    await page.locator("[data-lb-more]").tap();
    await page.locator("[data-lb-tool=text]").tap();
    await page.touchscreen.tap(...(await placeOf(page, 0.5, 0.5)));
    await expect(page.locator("[data-lb-textinput]")).toBeFocused();
    await page.keyboard.type("تسوّس");
    await page.keyboard.press("Enter");
    // The label has been entered but not saved, so going back leaves it as a draft.
    await page.goBack();
    await expect(page.locator("[data-media-lightbox]")).toBeHidden();

    // The file is opened by clicks from where the back button led, without a page.goto that would
    // load the app anew.
    await openFile(page);
    await page.locator("[data-lb-save]").tap();
    // Three marks were there before, and the label makes four.
    await expect(page.locator("[data-lb-mark-count]")).toHaveText("4");
    const marks = await clinic.ask("dentist", "GET", annotations);
    expect(marks[3].shape).toMatchObject({
      text: "تسوّس",
      x: expect.closeTo(0.5, 2),
      y: expect.closeTo(0.5, 2),
    });
  });
});
