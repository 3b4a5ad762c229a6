// Browsers keep a page that was left, and show it again as it was. The test runner normally switches that off.
import { putBooking } from "../platform/records-fixture.ts";
import { findChromium } from "../scripts/chromium.ts";
import { expect, isIn, nameOf, openAs, signIn, signOut, test } from "./clinic.ts";
import { openByLink } from "./records.ts";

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

test("on an iPad the appointment book fills after somebody came back to the app", async ({
  page,
  clinic,
}) => {
  const nameAr = "زينة فاضل";
  putBooking(clinic.platform, { nameAr });
  const booking = page.getByRole("article", { name: nameAr });
  await openAs(page, "dentist", "/app/reservations");
  await expect(booking).toBeVisible();

  // Safari may lose the messages that a page sent to itself just before it was left.
  const leaving = await page.evaluateHandle(() => {
    const { postMessage } = MessagePort.prototype;
    const lost: unknown[] = [];
    MessagePort.prototype.postMessage = (message: unknown) => void lost.push(message);
    return { lost, postMessage };
  });
  await openByLink(page, "/app/chats");
  await page.waitForFunction(({ lost }) => lost.length > 0, leaving);
  await page.evaluate(({ postMessage }) => {
    dispatchEvent(new PageTransitionEvent("pagehide", { persisted: true }));
    Object.assign(MessagePort.prototype, { postMessage });
    dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
  }, leaving);
  await openByLink(page, "/app/reservations");
  await expect(booking).toBeVisible();
});
