// Browsers keep a page that was left, and show it again as it was. The test runner normally switches that off.
import { findChromium } from "../scripts/chromium.ts";
import { expect, isIn, nameOf, signIn, signOut, test } from "./clinic.ts";

test.use({
  launchOptions: { executablePath: findChromium(), ignoreDefaultArgs: ["--disable-back-forward-cache"] },
});

// On pages from another origin than the API. From its own, the sign-out's answer makes the browser drop what it kept.
test("after a sign-out the back button shows no page of the clinic", async ({ page, remotePages }) => {
  // Browsers drop a kept page when the sign-out deletes its database, and when another page tells it of a write.
  await page.addInitScript(() => {
    Object.defineProperty(window, "indexedDB", { value: undefined });
    BroadcastChannel.prototype.postMessage = () => {};
  });
  await signIn(page, "dentist", remotePages);
  await isIn(page, "dentist");
  await page.evaluate(() => addEventListener("pageshow", () => sessionStorage.setItem("keptPage", "shown")));

  await page.goto(`${remotePages}/app/reservations`);
  await signOut(page);
  await expect(page).toHaveURL(`${remotePages}/go`);

  // `page.goBack` would wait for a document to load, and a kept page loads none.
  await page.evaluate(() => history.back());
  await expect(page).toHaveURL(`${remotePages}/login`);
  await expect(page.getByText(nameOf("dentist"))).toHaveCount(0);
  expect(await page.evaluate(() => sessionStorage.getItem("keptPage"))).toBe("shown");
});
