// A page has the right language, direction and colours before any of its code has run, so nobody sees them change.
import type { Page } from "@playwright/test";
import { expect, test } from "./clinic.ts";

test.use({ colorScheme: "light" });

test("in Arabic, right to left and light when nobody has chosen", async ({ page }) => {
  await page.route("**/assets/*.js", (route) => route.abort());
  for (const path of ["/go", "/login", "/app"]) {
    await page.goto(path);
    const root = page.locator("html");
    await expect(root).toHaveAttribute("lang", "ar");
    await expect(root).toHaveAttribute("dir", "rtl");
    await expect(root).toHaveAttribute("data-theme", "light");
    expect(await groundIsDark(page)).toBe(false);
  }
});

test("in the language and the colours that were chosen", async ({ page }) => {
  await page.goto("/go");
  await page.getByRole("button", { name: "English" }).click();
  // The themes are chosen in the staff app's settings.
  await page.evaluate(() => {
    localStorage.setItem("tvr_theme", "dark");
    localStorage.setItem("dc_palette", "navy");
  });

  await page.route("**/assets/*.js", (route) => route.abort());
  for (const path of ["/go", "/login", "/app"]) {
    await page.goto(path);
    const root = page.locator("html");
    await expect(root).toHaveAttribute("lang", "en");
    await expect(root).toHaveAttribute("dir", "ltr");
    await expect(root).toHaveAttribute("data-theme", "dark");
    expect(await groundIsDark(page)).toBe(true);
  }
});

/** Looks at a pixel in the corner, not at the style sheets. */
async function groundIsDark(page: Page): Promise<boolean> {
  const picture = await page.screenshot({ clip: { x: 2, y: 2, width: 1, height: 1 } });
  return page.evaluate(
    async (bytes) => {
      const image = await createImageBitmap(new Blob([new Uint8Array(bytes)], { type: "image/png" }));
      const canvas = new OffscreenCanvas(1, 1).getContext("2d");
      canvas?.drawImage(image, 0, 0);
      const [red = 0, green = 0, blue = 0] = canvas?.getImageData(0, 0, 1, 1).data ?? [];
      return red + green + blue < 255;
    },
    [...picture],
  );
}
