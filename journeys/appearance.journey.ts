// The look of the app, which each person chooses for their device, and the clinic's logo.
import type { Page } from "@playwright/test";
import { expect, keepSignedIn, signIn, signOut, test } from "./clinic.ts";
import { openSettings } from "./settings.ts";

/**
 * Gives null as long as no theme has been stored on this device.
 */
const storedTheme = (page: Page) => page.evaluate(() => localStorage.getItem("dc_palette"));

test("a theme is tried on the whole app, and stays only when it is saved", async ({ page }) => {
  const app = page.locator("[data-app-root]");
  const onyx = page.getByRole("button", { name: "الليل", exact: true });
  const save = page.getByRole("button", { name: "حفظ المظهر" });
  await keepSignedIn(page, "dentist");
  await openSettings(page, "appearance");
  await onyx.click();
  await expect(app).toHaveAttribute("data-staff-theme", "onyx");
  // The unsaved theme has to survive a walk within the settings: back to the list, into another
  // card, back again, and into this one. The save button is still offered afterwards and the dark
  // look is still on.
  await page.getByRole("button", { name: "كل الإعدادات" }).click();
  await page.locator("[data-settings-deck-card=app]").click();
  await page.getByRole("button", { name: "كل الإعدادات" }).click();
  await page.locator("[data-settings-deck-card=appearance]").click();
  await expect(save).toBeVisible();
  await expect(page.locator("html")).toHaveAttribute("data-theme", "dark");

  // On a busy machine a toast may be gone before the click has ended.
  const reverted = page.getByText("لم يُحفظ المظهر — عاد المظهر المحفوظ.").waitFor();
  await page.getByRole("button", { name: "الرئيسية" }).first().click();
  await reverted;
  // With nothing saved before, going back means the sapphire theme in its light form. The empty
  // storage entry shows that trying a theme wrote nothing.
  await expect(app).toHaveAttribute("data-staff-theme", "sapphire");
  await expect(page.locator("html")).toHaveAttribute("data-theme", "light");
  expect(await storedTheme(page)).toBeNull();

  await openSettings(page, "appearance");
  await onyx.click();
  // The wait starts before the click here too, since the message may be short-lived.
  const saved = page.getByText("تم حفظ المظهر").waitFor();
  await save.click();
  await saved;
  // After a reload the theme can't come from the page's memory, so it must have been kept.
  await page.reload();
  await expect(app).toHaveAttribute("data-staff-theme", "onyx");
});

test("the language changes the whole app at once, and stays", async ({ page }) => {
  const app = page.locator("[data-app-root]");
  await keepSignedIn(page, "reception");
  await openSettings(page, "appearance");
  await page.getByRole("button", { name: "English" }).click();
  await expect(app).toHaveAttribute("dir", "ltr");
  await expect(page.getByRole("heading", { name: "Interface theme" })).toBeVisible();
  await page.reload();
  await expect(app).toHaveAttribute("dir", "ltr");
  // The card is found by its attribute, because its visible title depends on the language, which
  // is English at this point.
  await page.locator("[data-settings-deck-card=appearance]").click();
  await page.getByRole("button", { name: "العربية" }).click();
  await expect(app).toHaveAttribute("dir", "rtl");
});

test("the owner's new logo shows in the header, even if its answer is lost, and a dentist can't change it", async ({
  page,
  clinic,
}) => {
  // Matches the logo where it is visible outside the settings card. The card shows the same image,
  // and counting it would let the test pass without a logo in the header.
  const inCorner = page.locator("[data-clinic-logo-img]:visible:not([data-clinic-logo-card] *)");
  await keepSignedIn(page, "owner");
  await openSettings(page, "appearance");
  await expect(inCorner).toHaveCount(0);
  // A screenshot is a ready PNG, so the test needs no image file of its own.
  const logo = { name: "logo.png", mimeType: "image/png", buffer: await page.screenshot() };
  // The upload reaches the clinic but its answer is lost, once. The page must find out that the
  // logo was taken and must not report a failure.
  await clinic.rule({ method: "PUT", path: "/api/staff/clinic-logo", drop: "after", times: 1 });
  // Listening starts before the click that opens the chooser, or the event could be missed.
  const chooser = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "رفع شعار" }).click();
  await (await chooser).setFiles(logo);
  await expect(page.getByRole("button", { name: "تغيير الشعار" })).toBeVisible();
  await expect(inCorner.first()).toBeVisible();
  await expect(page.getByText("تعذّر الرفع — يرجى المحاولة مجدداً.")).toHaveCount(0);

  await signOut(page);
  await signIn(page, "dentist");
  await openSettings(page, "appearance");
  const card = page.locator("[data-clinic-logo-card]");
  await expect(card.locator("img")).toBeVisible();
  await expect(card.getByRole("note")).toContainText("لمالك العيادة أو مسؤول المحتوى");
  // The image and the note were awaited first, so the missing buttons aren't just a card that has
  // yet to be drawn.
  await expect(card.getByRole("button")).toHaveCount(0);
});
