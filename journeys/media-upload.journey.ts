// Staff add files to a patient's album while they go on with their work, also when the connection fails.
import type { Page } from "@playwright/test";
import { demoPatients } from "../platform/seed/patients.ts";
import type { MediaItem } from "../src/data/records/media.ts";
import { type Clinic, emailOf, enterPassword, expect, openAs, signOut, test } from "./clinic.ts";
import { cutNetwork, joinNetwork } from "./network.ts";

const { mustafa, ahmed } = demoPatients;
/**
 * The opening bytes are enough for a file to be known as a PDF by its content, whatever its name
 * says.
 */
const PDF = Buffer.from("%PDF-1.7\n");

/** As large as a phone takes it. */
async function photo(page: Page, name: string) {
  // The picture is drawn in the browser and handed back as text, since evaluate returns only
  // values that can be serialised. The 40 stripes of 100 pixels fill the width of 4000, with hues
  // from 0 to 351 in steps of 9.
  const address = await page.evaluate(() => {
    const canvas = document.createElement("canvas");
    Object.assign(canvas, { width: 4000, height: 3000 });
    const context = canvas.getContext("2d");
    for (let stripe = 0; context && stripe < 40; stripe++) {
      context.fillStyle = `hsl(${stripe * 9} 60% 60%)`;
      context.fillRect(stripe * 100, 0, 100, 3000);
    }
    return canvas.toDataURL("image/jpeg");
  });
  // A data URL has its base64 after the first comma, and that part alone becomes the file's bytes.
  return { name, mimeType: "image/jpeg", buffer: Buffer.from(address.split(",")[1] ?? "", "base64") };
}

const openAlbum = (page: Page) => page.getByRole("button", { name: "ألبوم الوسائط" }).click();
/** In the same document. */
async function openFile(page: Page, { id, fullNameAr }: typeof ahmed): Promise<void> {
  // pushState changes the address without loading a new document, so picked files and uploads in
  // memory live on. A page.goto here would discard what these tests look for.
  await page.evaluate((id) => history.pushState(null, "", `/app/profiles?id=${id}`), id);
  await expect(page.getByRole("heading", { name: fullNameAr })).toBeVisible();
}
const pick = (page: Page, files: { name: string; mimeType: string; buffer: Buffer }[]) =>
  page.locator("input[type=file]").setInputFiles(files);
/**
 * A name given as a string matches any part of the accessible name, regardless of case. That is
 * why the group ".jpg" further down stands for every photo's card at once.
 */
const card = (page: Page, name: string) => page.getByRole("group", { name });
const stored = (clinic: Clinic, { id }: { id: string }): Promise<MediaItem[]> =>
  clinic.ask("dentist", "GET", `/patients/${id}/media`);

test.beforeEach(async ({ page }) => {
  await openAs(page, "dentist", `/app/profiles?id=${mustafa.id}`);
  await openAlbum(page);
});

test("wrong files are refused with their reason, and a photo arrives while another patient is open", async ({
  page,
  clinic,
}) => {
  // The patient already has files, so the tests compare with this count and not with a fixed
  // number.
  const before = await stored(clinic, mustafa);
  // The second file has a photo's name and type but a PDF's content; the third is a true PDF of 11
  // MiB and a few bytes, above the limit of 10.
  await pick(page, [
    await photo(page, "smile.jpg"),
    { name: "report.jpg", mimeType: "image/jpeg", buffer: PDF },
    {
      name: "long.pdf",
      mimeType: "application/pdf",
      buffer: Buffer.concat([PDF, Buffer.alloc(11 * 1024 ** 2)]),
    },
  ]);
  // The dots around JPEG and PDF accept any one character there, so the pattern does not depend on
  // the kind of quotation mark.
  await expect(card(page, "report.jpg")).toContainText(/اسم الملف .JPEG. لكن محتواه .PDF. — مرفوض/);
  await expect(card(page, "long.pdf")).toContainText("التقرير أكبر من 10 ميغابايت");

  // The answer to the PUT is held for four seconds, which leaves time to close the album, change
  // the tab and open it again while the photo is under way. Until the answer comes the bar stands
  // at 99.
  await clinic.rule({ method: "PUT", path: "/uploads/*", times: 1, delayMs: 4000 });
  await card(page, "smile.jpg").getByRole("button", { name: "رفع" }).click();
  await expect(page.getByRole("progressbar", { name: "smile.jpg" })).toHaveAttribute("aria-valuenow", "99");
  await page.keyboard.press("Escape");
  await page.getByRole("tab", { name: "الفحص والتشخيص" }).click();
  await openAlbum(page);
  await expect(page.getByRole("progressbar", { name: "smile.jpg" })).toBeVisible();
  await page.keyboard.press("Escape");
  await openFile(page, ahmed);

  // The count is asked for the first patient while another one's file is open, so a photo filed
  // under the patient on the screen would never satisfy it.
  await expect.poll(async () => (await stored(clinic, mustafa)).length).toBe(before.length + 1);
  // Loading a new document is harmless from here on, because the upload has ended.
  await page.goto(`/app/profiles?id=${mustafa.id}`);
  await openAlbum(page);
  // The newest item comes last in the list. The photo was sent as JPEG and is stored as WebP.
  const { id, type, contentType } = (await stored(clinic, mustafa)).at(-1) as MediaItem;
  expect([type, contentType]).toEqual(["image", "image/webp"]);
  await expect(page.locator(`[data-media-card="${id}"] img`)).toBeVisible();
});

test("a photo that was picked and not uploaded is still there after another patient, and a sign-out asks first", async ({
  page,
}) => {
  await pick(page, [await photo(page, "smile.jpg")]);
  await expect(card(page, "smile.jpg")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.getByText(`ملف واحد يخصّ «${mustafa.fullNameAr}» لم يُرفع بعد.`)).toBeVisible();
  await openFile(page, ahmed);
  await openAlbum(page);
  // The input shows that the other patient's album is open. Without this wait, the count of 0
  // below could pass before the album is drawn.
  await expect(page.locator("input[type=file]")).toBeAttached();
  await expect(card(page, "smile.jpg")).toHaveCount(0);
  await page.keyboard.press("Escape");

  await signOut(page);
  const question = page.getByRole("dialog", { name: "اخترت صوراً أو ملفات ولم تُرفع بعد" });
  await expect(question).toContainText(mustafa.fullNameAr);
  // Staying must cancel the sign-out and keep the picked file, which the rest of the test looks
  // for in the first patient's album.
  await question.getByRole("button", { name: "البقاء في الحساب" }).click();
  await openFile(page, mustafa);
  await openAlbum(page);
  await expect(card(page, "smile.jpg")).toBeVisible();
});

test("photos whose upload finds the session lost go up after the next sign-in", async ({ page, clinic }) => {
  const before = await stored(clinic, mustafa);
  // One drawing serves all four files; only their names differ.
  const { mimeType, buffer } = await photo(page, "one.jpg");
  await pick(
    page,
    ["one.jpg", "two.jpg", "three.jpg", "four.jpg"].map((name) => ({ name, mimeType, buffer })),
  );
  // The record of each file is delayed by a second, so a bar can reach 100 while the clinic does
  // not have the record yet. The session is ended in that gap.
  await clinic.rule({ method: "POST", path: "/api/staff/media", delayMs: 1000 });
  await page.getByRole("button", { name: "رفع 4 ملفات" }).click();
  await expect(page.getByRole("progressbar").first()).toHaveAttribute("aria-valuenow", "100");
  await clinic.endSession("dentist", "revoke");
  await expect(page).toHaveURL(/\/login/);
  await enterPassword(page, emailOf("dentist"));
  // Signing in is enough: the album is not opened and no button is pressed, yet all four arrive,
  // and exactly four.
  await expect.poll(async () => (await stored(clinic, mustafa)).length).toBe(before.length + 4);
  await expect(page.getByRole("group", { name: ".jpg" })).toHaveCount(0);
});

test("a sign-out in another tab asks first while a photo is on its way", async ({
  page,
  context,
  clinic,
}) => {
  const before = await stored(clinic, mustafa);
  await pick(page, [await photo(page, "smile.jpg")]);
  // No number of times is given, so each attempt fails until the rule with times 0 further down.
  await clinic.rule({ method: "PUT", path: "/uploads/*", status: 503 });
  await card(page, "smile.jpg").getByRole("button", { name: "رفع" }).click();
  await expect(card(page, "smile.jpg")).toContainText("سيُستكمل الرفع تلقائياً");
  // The second tab shares the browser's storage and session but never picked the photo. Its
  // question must still count the change that waits in the first tab.
  const otherTab = await context.newPage();
  await otherTab.goto("/app");
  await signOut(otherTab);
  const question = otherTab.getByRole("dialog", { name: "تغيير واحد لم يُرسل بعد" });
  // The sign-out is called off before the uploads are let through, so the photo finishes under the
  // same session.
  await question.getByRole("button", { name: "البقاء في الحساب" }).click();
  await clinic.rule({ method: "PUT", path: "/uploads/*", times: 0 });
  await page.bringToFront();
  await expect.poll(async () => (await stored(clinic, mustafa)).length).toBe(before.length + 1);
});

test.describe("on a phone", () => {
  // Playwright's tap() works only in a context with hasTouch.
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });

  test("photos that are sent without a network go up once, as soon as it is back", async ({
    page,
    context,
    clinic,
  }) => {
    const before = await stored(clinic, mustafa);
    await expect(page.getByRole("button", { name: "التقاط صورة" })).toBeVisible();
    await pick(page, [await photo(page, "one.jpg"), await photo(page, "two.jpg")]);
    await cutNetwork(context);
    await page.getByRole("button", { name: "رفع ملفين" }).tap();
    for (const name of ["one.jpg", "two.jpg"])
      await expect(card(page, name)).toContainText("سيُستكمل الرفع تلقائياً");
    // The clinic gets the record of the first, but its answer is lost.
    await clinic.rule({ method: "POST", path: "/api/staff/media", times: 1, drop: "after" });
    await joinNetwork(context);
    // No card is left once both uploads have ended, so a single look at the server is enough
    // below. Two more than before means that the record whose answer was lost was not made again.
    await expect(page.getByRole("group", { name: ".jpg" })).toHaveCount(0);
    expect(await stored(clinic, mustafa)).toHaveLength(before.length + 2);
  });
});
