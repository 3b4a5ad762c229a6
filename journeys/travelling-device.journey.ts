// A device in another time zone shows and books the clinic's own hours.
import { expect, signIn, test } from "./clinic.ts";

// Changes the zone of the browser, not that of the clinic's server.
test.use({ timezoneId: "Europe/London" });

test("a booking at two o'clock made in London is at two o'clock in Baghdad", async ({ page, clinic }) => {
  // Frees the day of the seeded bookings, so none of them can stand in the way of the chosen time.
  clinic.platform.store.run("update reservations set status = 'canceled'");
  await signIn(page, "reception");
  await page.getByRole("button", { name: "حجز جديد" }).click();
  const sheet = page.getByRole("dialog", { name: "حجز جديد" });
  await sheet.getByLabel("الاسم الكامل").fill("زينة فاضل");
  await sheet.getByLabel("رقم الهاتف").fill("07705550199");
  await sheet.getByLabel("اليوم").selectOption({ label: "غداً" });
  await sheet.getByRole("button", { name: "تحديد الوقت يدوياً" }).click();
  await sheet.getByLabel("الساعة").selectOption({ label: "2:00 م" });
  await expect(sheet.locator("[data-role=quick-start]")).toBeVisible(); // once the dentists are known
  await sheet.getByRole("button", { name: "حجز", exact: true }).click();
  await expect(page.getByRole("article", { name: "زينة فاضل" })).toContainText("2:00 م");

  const bookings: { name: string; slotStart: string }[] = await clinic.ask(
    "reception",
    "GET",
    "/reservations",
  );
  const booked = bookings.filter(({ name }) => name === "زينة فاضل").map(({ slotStart }) => slotStart);
  // Baghdad is three hours ahead of UTC all year, so 14:00 there is 11:00Z. Had the device's zone
  // been used, 14:00 in London would be stored as 14:00Z in winter or 13:00Z in summer.
  expect(booked).toEqual([expect.stringMatching(/T11:00:00\.000Z$/)]);
});
