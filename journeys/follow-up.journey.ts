// Staff book a patient's next visit on the chart.
import type { Page } from "@playwright/test";
import { readClinicValue, writeClinicValue } from "../platform/core/clinic-values.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import { clinics } from "../platform/seed/people.ts";
import type { BookingHours, Reservation } from "../src/data/records/bookings.ts";
import { clockInTz, dayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { expect, openAs, signOut, test } from "./clinic.ts";

const { id } = demoPatients.yousif;
const ZONE = "Asia/Baghdad";
const COMPLAINT = "فحص الحشوة";
const CLEANING = "تنظيف";
/**
 * The order matters: the place of a day in this list is the number that getUTCDay gives, with 0
 * for Sunday.
 */
const WEEK = ["sun", "mon", "tue", "wed", "thu", "fri", "sat"] as const;

/**
 * Steps of 24 hours are enough, since clocks in Baghdad don't change between summer and winter.
 */
const daysAhead = (days: number) => Date.now() + days * 24 * 60 * 60_000;

/**
 * Finds the day by its date on the clinic's calendar, not by the number that is shown, which may
 * appear twice when two months share a view.
 */
async function pickDay(page: Page, days: number): Promise<void> {
  const day = dayKeyInTz(daysAhead(days), ZONE);
  const cell = page.locator(`[data-day="${day}"]`);
  await page.getByRole("button", { name: "تاريخ الزيارة" }).click();
  await cell.click();
}

test("on a closed day nothing can be booked; on an open one the visit is booked once, although the next reading fails, and a sign-out waits for it", async ({
  page,
  clinic,
}) => {
  const clinicId = clinics.nakhla.id;
  const hours = readClinicValue(clinic.platform, clinicId, "bookingHours", {} as BookingHours);
  // The weekday is read with the UTC method because clockInTz has already moved the time to the
  // clinic's clock. The local method would add the machine's own time zone.
  const closed = WEEK[clockInTz(daysAhead(2), ZONE).getUTCDay()] as (typeof WEEK)[number];
  // Closes just the weekday that is two days ahead and keeps the other hours. It is written before
  // the page opens, so the page reads it from the start.
  writeClinicValue(clinic.platform, clinicId, "bookingHours", {
    ...hours,
    days: { ...hours.days, [closed]: null },
  });

  // Counts what the clinic has stored for one complaint, which is how the two bookings of this
  // test are told apart.
  const bookedFor = async (complaint: string) => {
    const booked: Reservation[] = await clinic.ask("dentist", "GET", `/reservations?patientId=${id}`);
    return booked.filter(({ chiefComplaint }) => chiefComplaint === complaint);
  };

  await openAs(page, "dentist", `/app/profiles?id=${id}&section=visits`);
  await page.getByRole("button", { name: "+ متابعة" }).click();
  await page.getByRole("textbox", { name: "سبب الزيارة" }).fill(COMPLAINT);
  const book = page.getByRole("button", { name: "حجز الزيارة" });
  await pickDay(page, 2);
  await expect(page.getByText("لا تنشر العيادة أوقاتاً متاحة في هذا اليوم.")).toBeVisible();
  await expect(book).toBeDisabled();

  await pickDay(page, 3);
  await page.getByRole("button", { name: "09:30" }).click();
  // Only reading fails. The booking itself is a POST and goes through, so the new visit must
  // appear although the list can't be read again.
  await clinic.rule({ method: "GET", path: "/api/staff/reservations", status: 503 });
  await book.click();
  await expect(page.getByText("تم حجز الزيارة")).toBeVisible();
  await expect(page.getByRole("listitem").filter({ hasText: COMPLAINT })).toContainText("9:30 ص");
  // Ends the failures before bookedFor reads the same path.
  await clinic.rule({ method: "GET", path: "/api/staff/reservations", times: 0 });
  // 09:30 in Baghdad is 06:30 in UTC.
  const slotStart = `${dayKeyInTz(daysAhead(3), ZONE)}T06:30:00.000Z`;
  expect(await bookedFor(COMPLAINT)).toMatchObject([{ slotStart, status: "booked" }]);

  await page.getByRole("button", { name: "+ متابعة" }).click();
  await page.getByRole("textbox", { name: "سبب الزيارة" }).fill(CLEANING);
  await pickDay(page, 3);
  await page.getByRole("button", { name: "10:30" }).click();
  // The slow answer keeps the booking under way when the sign-out is pressed. If the sign-out
  // didn't wait, the visit could be lost.
  await clinic.rule({ path: "/api/staff/slots", delayMs: 1000 });
  await book.click();
  await signOut(page);
  await expect(page).toHaveURL(`${clinic.url}/go`);
  // One booking, neither none nor two, must exist once the sign-out has finished.
  expect(await bookedFor(CLEANING)).toHaveLength(1);
});

test("on a phone, whoever books a visit sees it, although the form was longer than the screen", async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await openAs(page, "dentist", `/app/profiles?id=${demoPatients.sara.id}&section=visits`);
  await page.getByRole("button", { name: "+ متابعة" }).click();
  await page.getByRole("textbox", { name: "سبب الزيارة" }).fill(CLEANING);
  await pickDay(page, 3);
  await page.getByRole("button", { name: "16:30" }).click();
  await page.getByRole("button", { name: "حجز الزيارة" }).click();
  // It isn't enough that the visit is on the page. After the long form closes, it must be within
  // the 844 pixels that the phone shows.
  await expect(page.getByRole("listitem").filter({ hasText: CLEANING })).toBeInViewport();
});
