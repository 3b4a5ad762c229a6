// Browsers keep a page that was left and show it again as it was. Only the test runner switches that off.
import { findChromium } from "../scripts/chromium.ts";
import { expect, isIn, nameOf, signIn, signOut, test } from "./clinic.ts";

test.use({
  launchOptions: { executablePath: findChromium(), ignoreDefaultArgs: ["--disable-back-forward-cache"] },
});

test("after a sign-out the back button shows no page of the clinic", async ({ page, clinic }) => {
  // With a device store the browser gives the kept page up as soon as the sign-out deletes what it uses.
  await page.addInitScript(() => Object.defineProperty(window, "indexedDB", { value: undefined }));
  await signIn(page, "dentist");
  await isIn(page, "dentist");
  await page.evaluate(() => addEventListener("pageshow", () => sessionStorage.setItem("keptPage", "shown")));

  await page.goto("/app/reservations");
  await signOut(page);
  await expect(page).toHaveURL(`${clinic.url}/go`);

  // `page.goBack` waits for a document to load, which is just what need not happen.
  await page.evaluate(() => history.back());
  await expect(page).toHaveURL(`${clinic.url}/login`);
  await expect(page.getByText(nameOf("dentist"))).toHaveCount(0);
  expect(await page.evaluate(() => sessionStorage.getItem("keptPage"))).toBe("shown");
});
