// A dentist's iPad of 2017 gets no newer browser any more, and the clinic still works with it.
import { demoBookings } from "../platform/seed/bookings.ts";
import { expect, openAs, test } from "./clinic.ts";
import { useOlderBrowser } from "./older-browser.ts";

// Without touch, the calls of tap below would throw.
test.use({ viewport: { width: 820, height: 1180 }, hasTouch: true });

test("on an iPad of 2017 an arrival reaches the clinic, and the notifications open", async ({
  page,
  clinic,
}) => {
  const { id, who } = demoBookings.newcomerNext;
  // Must come before the app is opened, or its code would start with everything a new browser has.
  await useOlderBrowser(page);
  await openAs(page, "reception", "/app/reservations");
  const row = page.getByRole("article", { name: who.fullName });
  await row.getByRole("button", { name: "وصل" }).tap();
  await expect(page.getByText("سُجّل الوصول")).toBeVisible();
  // The message on the screen could appear without the clinic having the arrival, so its own list
  // is asked as well.
  const bookings = await clinic.ask("reception", "GET", "/reservations");
  expect(bookings.find((booking: { id: string }) => booking.id === id).status).toBe("arrived");

  await page.getByRole("button", { name: "الإشعارات" }).tap();
  const drawer = page.getByRole("dialog", { name: "الإشعارات" });
  // One drawn row is enough to show that the drawer works without the missing functions.
  await expect(drawer.locator("[data-notif-row]").first()).toBeVisible();
});
