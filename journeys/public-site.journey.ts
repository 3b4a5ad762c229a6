// What visitors read on the clinic's public pages.
import { expect, test } from "./clinic.ts";

// The width is the one that `fits` compares with, so both numbers have to change together.
test.use({ viewport: { width: 390, height: 844 } });

test("a visitor reads about the clinic on a phone, in both languages, and finds the way to a booking", async ({
  page,
}) => {
  // The scroll width grows past the viewport as soon as something sticks out sideways, so 390
  // passes and 391 fails.
  const fits = async () =>
    expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeLessThanOrEqual(390);
  await page.goto("/site");
  await expect(page.getByRole("heading", { level: 1 })).toContainText("أسنانك");
  await fits();
  // Each name is looked for twice, as a link and then as the main heading of the page it leads to,
  // so the two texts have to agree.
  for (const link of ["الخدمات", "الفريق", "النتائج", "الأخبار", "عن العيادة", "تفاصيل التواصل"]) {
    await page.getByRole("navigation").getByRole("link", { name: link }).click();
    await expect(page.getByRole("heading", { level: 1, name: link })).toBeVisible();
    await expect(page.locator("main section").first()).toBeVisible();
    await fits();
  }

  await page.getByRole("link", { name: "English" }).click();
  await page.getByRole("link", { name: "Results" }).click();
  // Both photos of a case share one name. With fewer than two, `photo` is undefined and the poll
  // below fails.
  const [before, after] = await page.getByRole("img", { name: "Crowded front teeth" }).all();
  for (const photo of [before, after]) {
    await expect
      .poll(() => photo?.evaluate((image: HTMLImageElement) => image.naturalWidth))
      .toBeGreaterThan(0);
  }
  // The other case has no consent.
  await expect(page.locator("[data-site-section=results] li")).toHaveCount(1);
  await fits();

  await page.getByRole("link", { name: "Book a visit" }).click();
  await page.getByRole("link", { name: "Open the patient app" }).click();
  await expect(page).toHaveURL(/\/portal/);
});
