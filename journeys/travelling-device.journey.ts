// A device in another time zone shows and books the clinic's own hours.
import { expect, test } from "./clinic.ts";
import { openRecords } from "./records.ts";

test.use({ timezoneId: "Europe/London" });

test("a booking at two o'clock made in London is at two o'clock in Baghdad", async ({ page, clinic }) => {
  await openRecords(page, "reception");
  await page.getByRole("link", { name: "المواعيد" }).click();
  await page.getByLabel("الاسم").fill("زينة فاضل");
  await page.locator("select[name=day]").selectOption({ label: "غداً" });
  await page.getByLabel("الساعة").selectOption({ label: "2:00 م" });
  await page.getByLabel("الدقيقة").selectOption("0");
  await page.getByRole("button", { name: "حجز", exact: true }).click();
  await expect(page.getByLabel("الاسم")).toHaveValue("");

  const bookings: { name: string; slotStart: string }[] = await clinic.ask(
    "reception",
    "GET",
    "/reservations",
  );
  const booked = bookings.filter(({ name }) => name === "زينة فاضل").map(({ slotStart }) => slotStart);
  expect(booked).toEqual([expect.stringMatching(/T11:00:00\.000Z$/)]);
  await page.locator("input[type=date]").fill(booked[0]?.slice(0, 10) ?? "");
  await expect(page.getByRole("listitem").filter({ hasText: "زينة فاضل" })).toContainText("2:00 م");
});
