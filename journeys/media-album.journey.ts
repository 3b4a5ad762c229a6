// What staff write on the pictures in a patient's album, and which of them the patient sees.
import type { Page } from "@playwright/test";
import { demoFiles } from "../platform/seed/patient-files.ts";
import { emailOf, enterPassword, expect, openAs, type Person, test } from "./clinic.ts";
import { cutNetwork, isKept, joinNetwork, SENT_BY, sessionIsKept } from "./network.ts";

const panorama = demoFiles.mustafaPanorama;
/**
 * The address is used in a rule, so only changes to this one picture are delayed.
 */
const file = `/api/staff/media/${panorama.id}`;

const card = (page: Page) => page.locator(`[data-media-card="${panorama.id}"]`);
/**
 * The field is found by its placeholder, which remains an attribute of the field when text has
 * been typed, so the same locator works before and after.
 */
const caption = (page: Page) => card(page).getByPlaceholder("أضف وصفاً…");

/**
 * The profile must be open already. Waiting for the card lets callers use it at once, also after a
 * reload.
 */
async function openAlbum(page: Page): Promise<void> {
  await page.getByRole("button", { name: "ألبوم الوسائط" }).click();
  await expect(card(page)).toBeVisible();
}

async function openAlbumAs(page: Page, person: Person): Promise<void> {
  await openAs(page, person, `/app/profiles?id=${panorama.patientId}`);
  await openAlbum(page);
}

test("a caption typed fast is the last one, also after a reload and for the patient", async ({
  page,
  clinic,
}) => {
  await openAlbumAs(page, "dentist");
  // The answer to the first letters comes after everything is typed.
  await clinic.rule({ method: "PATCH", path: file, delayMs: 1500, times: 1 });
  // Clearing the field is a first change, and pressSequentially then makes one more for each
  // letter. The rule holds only one answer for 1.5 seconds, so it can come back after the later
  // ones, and its older text must not replace what was typed since.
  await caption(page).fill("");
  await caption(page).pressSequentially("قبل القلع");
  await page.keyboard.press("Enter");
  await expect(card(page)).toHaveAttribute("data-card-name", "قبل القلع");
  await card(page).getByRole("button", { name: "مشاركة مع المريض" }).click();
  await expect(card(page).getByText("مُشارَك")).toBeVisible();

  await page.reload();
  await openAlbum(page);
  await expect(caption(page)).toHaveValue("قبل القلع");
  const [stored] = await clinic.ask("dentist", "GET", `/patients/${panorama.patientId}/media`);
  // The page is in Arabic, so only captionAr changes; the other caption must still be the seed's.
  expect(stored).toMatchObject({ caption: panorama.caption, captionAr: "قبل القلع" });
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "تطبيق المريض" }).click();
  await expect(page.locator("[data-patient-view]").getByText("قبل القلع")).toBeVisible();
});

test("a caption typed when the session has ended is still there after signing in again, and can be saved", async ({
  page,
  clinic,
}) => {
  await openAlbumAs(page, "dentist");
  // The session ends on the server while the album stays open. The page learns of it only through
  // a request, here the one that the new caption causes.
  await clinic.endSession("dentist", "revoke");
  await caption(page).fill("قبل القلع");
  await expect(page).toHaveURL(/\/login/);
  await enterPassword(page, emailOf("dentist"));
  await openAlbum(page);
  // The text is back in the field but not saved yet: it takes the retry button to send it, and
  // data-card-name shows that it went through.
  await expect(caption(page)).toHaveValue("قبل القلع");
  await card(page).getByRole("button", { name: "أعد المحاولة" }).click();
  await expect(card(page)).toHaveAttribute("data-card-name", "قبل القلع", { timeout: 10_000 });
});

test("only dentists share a picture, and others are told so in their language", async ({ page }) => {
  await openAlbumAs(page, "reception");
  await card(page).getByRole("button", { name: "مشاركة مع المريض" }).click();
  await expect(page.getByText("فقط الطبيب أو مالك العيادة يمكنه إظهار هذا للمريض أو إخفاؤه.")).toBeVisible();
  // The refusal alone would not show that the picture stayed private, so the mark of a shared
  // picture must be missing too.
  await expect(card(page).getByText("مُشارَك")).toHaveCount(0);
});

test("without a network the album is this device's copy; its pictures and a new caption come through once it is back", async ({
  page,
  context,
  clinic,
}) => {
  await openAlbumAs(page, "dentist");
  // Both the session and the media list must be kept on the device before the network goes, or the
  // reload below would have nothing to open the album from.
  await sessionIsKept(page);
  await isKept(page, "getMedia");
  await cutNetwork(context);
  await page.reload();
  await openAlbum(page);
  await expect(page.locator("[data-list-read='media:cached']")).toBeVisible();
  // The copy on the device holds the list but not the pictures, so the card is there with a failed
  // preview.
  await expect(card(page).getByText("تعذّر عرض المعاينة")).toBeVisible();
  await caption(page).fill("بعد القلع");
  await page.keyboard.press("Enter");
  await expect(card(page).getByText("لم يُحفظ بعد.")).toBeVisible();
  await joinNetwork(context);
  // Nobody presses anything after the network is back; the caption and the preview must both
  // recover by themselves.
  await expect(card(page).getByText("لم يُحفظ بعد.")).toBeHidden(SENT_BY);
  await expect(card(page).getByText("تعذّر عرض المعاينة")).toBeHidden(SENT_BY);
  await expect(caption(page)).toHaveValue("بعد القلع");
  // The field could show the device's own copy, so the server is asked what it stored.
  const [stored] = await clinic.ask("dentist", "GET", `/patients/${panorama.patientId}/media`);
  expect(stored.captionAr).toBe("بعد القلع");
});
