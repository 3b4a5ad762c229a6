// The owner gives the clinic another name and a logo, and chooses the pictures of the site's gallery.
import { readFile } from "node:fs/promises";
import type { Page } from "@playwright/test";
import { readPdf } from "../platform/core/documents/documents-fixture.ts";
import { type Clinic, expect, openAs, test } from "./clinic.ts";
import { openInvoice, patientWhoOwes } from "./records.ts";

/**
 * Changes the clinic's identity in the editor and then looks for it where others meet it: the
 * staff app, the public site, an invoice's PDF and the patient portal's manifest. The gallery test
 * works on the draft and the published brand separately, reading both through the API. Its changes
 * stay in the draft until they are published, and a second client writes to the same draft in
 * between.
 */
const EDIT_MODE = "/app/siteadmin?edit=1";
const NAME = "عيادة الدجلة";

const nameField = (page: Page) => page.getByLabel("اسم العيادة · العربية");

async function openBrand(page: Page): Promise<void> {
  await openAs(page, "owner", EDIT_MODE);
  await expect(nameField(page)).toBeVisible();
}

/**
 * The wait for the chooser starts before the click that opens it. A screenshot of the page serves
 * as the picture, so the upload is a real PNG.
 */
async function choosePicture(page: Page, button: string): Promise<void> {
  const chooser = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: button }).click();
  await (await chooser).setFiles({ name: "a.png", mimeType: "image/png", buffer: await page.screenshot() });
}

type InstallableApp = { name: string; icons: { src: string; sizes: string }[] };

const portalApp = async (page: Page): Promise<InstallableApp> =>
  (await page.request.get("/portal/manifest.webmanifest")).json();

test("a new name and a new logo show wherever the clinic does", async ({ page, clinic }) => {
  const { id } = await patientWhoOwes(clinic, "سارة علي");
  await openBrand(page);
  await nameField(page).fill("عيادة");
  const question = page.waitForEvent("dialog");
  // The reload stays pending while the browser asks about the unsaved name, so it is awaited only
  // after the question is accepted. The typed name is gone then and is filled in again.
  const reload = page.reload();
  await (await question).accept();
  await reload;
  await nameField(page).fill(NAME);

  await choosePicture(page, "ارفع شعاراً");
  const corner = page.locator("[data-clinic-logo-img]:visible").first();
  await expect(corner).toBeVisible();
  // The name isn't saved yet, and the arrival of the logo must not reset it.
  await expect(nameField(page)).toHaveValue(NAME);
  await page.getByRole("button", { name: "احفظ الهوية" }).click();
  await expect(page.locator("[data-role=app-header]")).toContainText(NAME);
  // The browser draws the app's icons from the logo and sends them after it.
  await expect.poll(async () => (await portalApp(page)).icons[0]?.src).toContain("/api/site/media/");

  await page.goto("/site");
  await expect(page.locator("header")).toContainText(NAME);
  const logo = page.locator("header img");
  // An image that failed to load has a natural width of 0, although its element is there.
  await expect.poll(() => logo.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);

  const sheet = await openInvoice(page, id);
  const download = page.waitForEvent("download");
  await sheet.getByRole("button", { name: "PDF" }).click();
  const pdf = await readFile(await (await download).path());
  expect((await readPdf(pdf)).flat().join("\n")).toContain(NAME);
  // Reading the PDF's text can't show a logo, so the raw bytes are searched for an image object.
  expect(pdf.includes("/Subtype /Image")).toBe(true);

  await page.goto("/portal/login");
  await expect(page.getByText(NAME).first()).toBeVisible();
  const { name, icons } = await portalApp(page);
  expect(name).toBe(NAME);
  // The manifest's sizes must be true of the files: width and height are read from bytes 16 and 20
  // of the PNG, so 192 and 192 would have to match "192x192".
  for (const { src, sizes } of icons) {
    const icon = await (await page.request.get(src)).body();
    // Where a PNG says how wide it is.
    expect(`${icon.readUInt32BE(16)}x${icon.readUInt32BE(20)}`).toBe(sizes);
  }
});

test("the gallery's new order goes public with all that was staged beside it", async ({ page, clinic }) => {
  await openBrand(page);
  const shown = await galleryOf(clinic);
  for (const count of [1, 2]) {
    await choosePicture(page, "أضِف صورة");
    await expect(page.locator("[data-brand-gallery] li")).toHaveCount(shown.length + count);
    // The button is free again when the upload is through, so the second picture doesn't overlap
    // the first.
    await expect(page.getByRole("button", { name: "أضِف صورة" })).toBeEnabled();
  }
  const { draft } = await clinic.ask("owner", "GET", "/site-content/brand-draft");
  // New pictures are added at the end, so the last two are the ones just uploaded, in that order.
  const [first, second] = draft.app_gallery.slice(-2);
  // Another client stages something else meanwhile, and the answer to the next change gets lost.
  const more = { draft: { ...draft, tagline_ar: "نبتسم معاً" } };
  await clinic.ask("reception", "PUT", "/site-content/brand-draft", more);
  // The clinic saves the next change, but the page never hears of it.
  await clinic.rule({ method: "PUT", path: "/api/staff/site-content/brand-draft", drop: "after", times: 1 });
  await page.locator("[data-brand-gallery] li").last().getByRole("button", { name: "أعلى" }).click();
  // Moving the last picture up turns first, second into second, first. The other client's tagline
  // has to be there too: a page that wrote its older draft back would wipe it out.
  await expect
    .poll(async () => (await clinic.ask("owner", "GET", "/site-content/brand-draft")).draft)
    .toEqual({ ...more.draft, app_gallery: [...shown, second, first] });
  // The public gallery is still the old one, because staged changes wait for publishing.
  expect(await galleryOf(clinic)).toEqual(shown);

  await page.getByRole("button", { name: "نشر التغييرات" }).click();
  await expect(page.getByText("تم نشر التغييرات")).toBeVisible();
  await expect(page.getByLabel("العبارة التعريفية · العربية")).toHaveValue("نبتسم معاً");
  expect(await galleryOf(clinic)).toEqual([...shown, second, first]);
  await page.goto("/site");
  const pictures = page.locator(`img[src$="${second}"], img[src$="${first}"]`);
  // The locator matches in page order, so its first picture must be the one that was moved up.
  await expect(pictures.first()).toHaveAttribute("src", new RegExp(`${second}$`));
  await expect(pictures).toHaveCount(2);
});

/**
 * The tests above can use this because their bodies run after the whole module has loaded.
 */
const galleryOf = async (clinic: Clinic): Promise<string[]> =>
  (await clinic.ask("owner", "GET", "/site-content/brand")).appGallery;
