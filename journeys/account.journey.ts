// What people make their own in the app: its colours and language, their name and photo.
import type { Page } from "@playwright/test";
import { expect, isIn, signIn, test } from "./clinic.ts";

/**
 * Both entries are read in one call, palette first. An entry that was never written comes back as
 * null, so [null, "1"] means that the picker was answered but no palette was kept.
 */
const kept = (page: Page) =>
  page.evaluate(() => [localStorage.getItem("dc_palette"), localStorage.getItem("dc_theme_seen")]);

test.describe("on a fresh device", () => {
  // The device itself prefers light, so a dark page in this test comes from the picked palette.
  test.use({ wasAskedForTheme: false, colorScheme: "light" });

  test("a theme can be tried and dropped, or kept, and then shows from the first paint", async ({ page }) => {
    const picker = page.getByRole("dialog", { name: "اختر لون واجهتك" });
    const root = page.locator("html");
    await signIn(page, "dentist");
    // A click on a palette already recolours the whole page, before anything is confirmed or
    // stored.
    await picker.getByRole("button", { name: "الليل" }).click();
    await expect(root).toHaveAttribute("data-theme", "dark");
    await expect(page.locator("[data-staff-theme=onyx]")).toBeVisible();
    // Escape drops the preview: the page turns light again, and only the mark that the picker was
    // seen is stored.
    await page.keyboard.press("Escape");
    await expect(picker).toBeHidden();
    await expect(root).toHaveAttribute("data-theme", "light");
    expect(await kept(page)).toEqual([null, "1"]);

    // Escape has left the mark at "1". Without it the picker opens again after the reload.
    await page.evaluate(() => localStorage.removeItem("dc_theme_seen"));
    await page.reload();
    await picker.getByRole("button", { name: "الليل" }).click();
    await picker.getByRole("button", { name: "تأكيد" }).click();
    await expect(picker).toBeHidden();
    expect(await kept(page)).toEqual(["onyx", "1"]);

    // With the scripts under assets blocked, the app can't set the theme after this reload. The
    // dark attribute has to come without them, which shows that it doesn't wait for the app.
    await page.route("**/assets/*.js", (route) => route.abort());
    await page.reload();
    await expect(root).toHaveAttribute("data-theme", "dark");
  });

  test("the terms come before the colours, and both can be answered", async ({ page }) => {
    await signIn(page, "secondOwner");
    const terms = page.getByRole("dialog", { name: "الموافقة على الشروط مطلوبة" });
    await expect(terms.getByRole("checkbox")).toBeFocused();
    // Escape must not get past the terms: the next step still needs the checkbox in the same
    // dialog.
    await page.keyboard.press("Escape");
    await terms.getByRole("checkbox").check();
    await terms.getByRole("button", { name: "أوافق وأتابع" }).click();
    const confirm = page.getByRole("button", { name: "تأكيد" });
    // Focus has to move on to the colours by itself, so that Enter alone answers them.
    await expect(confirm).toBeFocused();
    await page.keyboard.press("Enter");
    await expect(confirm).toBeHidden();
    await isIn(page, "secondOwner");
  });
});

// In an installed app the photo comes from another origin, where only the access token opens it.
test("language, name and photo that a person chooses stay after a reload", async ({
  page,
  clinic,
  remotePages,
}) => {
  await signIn(page, "dentist", remotePages);
  await page.goto(`${remotePages}/app/settings`);
  await page.locator("[data-settings-deck-card=appearance]").click();
  await page.getByRole("button", { name: "English" }).click();
  await expect(page.locator("[data-app-root]")).toHaveAttribute("dir", "ltr");
  // The names are English from here on. Locators search anew at each use, so this one also works
  // after the reload.
  const me = page.getByRole("button", { name: "My account" });
  await me.click();
  const drawer = page.getByRole("dialog", { name: "My account" });

  const name = drawer.getByLabel("Display name");
  const save = drawer.getByRole("button", { name: "Save changes" });
  await name.fill("Noor Hadi");
  // Only one request is refused: the first save fails with 403, and the second click goes through
  // with the name that is still in the field.
  await clinic.rule({ method: "PATCH", path: "/api/staff/staff/*", status: 403, times: 1 });
  await save.click();
  await expect(page.getByText("Couldn’t save your profile — please try again.")).toBeVisible();
  await expect(name).toHaveValue("Noor Hadi");
  await save.click();
  await expect(drawer).toBeHidden();
  await expect(me).toContainText("Noor Hadi");

  await me.click();
  // A screenshot serves as a real PNG, so no image file is needed.
  const photo = { name: "me.png", mimeType: "image/png", buffer: await page.screenshot() };
  // The wait starts before the click, or the event could pass unnoticed.
  const chooser = page.waitForEvent("filechooser");
  await drawer.getByRole("button", { name: "Upload photo" }).click();
  await (await chooser).setFiles(photo);
  await expect(page.getByText("Photo updated")).toBeVisible();
  await page.reload();
  const shown = page.locator("[data-header-avatar-img]");
  // An image that failed to load is still an element on the page, but its natural width is 0. Only
  // a width above 0 proves that the photo arrived.
  await expect.poll(() => shown.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);

  await me.click();
  await drawer.getByRole("button", { name: "Remove photo" }).click();
  await expect(shown).toHaveCount(0);
  // Without a photo the button shows the initial "N", whose text runs together with the name.
  await expect(me).toContainText("NNoor Hadi");
});
