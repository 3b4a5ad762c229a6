// A patient is added together with a first visit. The patient is saved even when the booking fails.
import type { Locator, Page } from "@playwright/test";
import { type Clinic, expect, openAs, test } from "./clinic.ts";

// The device is in another time zone than the clinic.
test.use({ timezoneId: "Europe/London" });

const NAME = "زينة فاضل";

/**
 * Returns right after the press on "save", without waiting for an answer. Callers set the clinic's
 * rules before it and wait for the message after it.
 */
async function addWithVisitAtTen(page: Page): Promise<void> {
  await openAs(page, "reception", "/app/add");
  await page.locator("input[name=fullName]").fill(NAME);
  await page.locator("[data-add-sex=female]").click();
  await page.getByRole("checkbox", { name: "حجز أول زيارة للمريض" }).check();
  await page.getByLabel("اليوم", { exact: true }).selectOption({ label: "غداً" });
  await page.locator('[data-add-visit-quarter="10:00"]').click();
  await page.getByRole("button", { name: "حفظ المريض" }).click();
}

/**
 * Presses Tab before it looks, so a target that already has the focus is left first. After 30
 * stops it gives up, and the last check then fails with the name of the element that was not
 * reached.
 */
async function tabTo(page: Page, target: Locator): Promise<void> {
  for (let stops = 0; stops < 30; stops++) {
    await page.keyboard.press("Tab");
    if (await target.evaluate((element) => element === document.activeElement)) return;
  }
  await expect(target).toBeFocused();
}

/**
 * Asks the clinic for its bookings and keeps those under this name, so the result doesn't depend
 * on what the page shows.
 */
async function bookingsOf(clinic: Clinic) {
  const bookings = await clinic.ask("reception", "GET", "/reservations");
  return bookings.filter(({ name }: { name: string }) => name === NAME);
}

test("the visit is booked once at ten in the clinic's time zone, even when the answer is lost", async ({
  page,
  clinic,
}) => {
  // The clinic carries out the first request, but its answer is lost. The app can't know that and
  // has to ask again, which must not make a second booking.
  await clinic.rule({ method: "POST", path: "/api/staff/reservations", times: 1, drop: "after" });
  await addWithVisitAtTen(page);
  await expect(page.getByText("تم حفظ المريض — الموعد محجوز في")).toContainText("10:00");
  await expect(page).toHaveURL(/\/app\/profiles\?id=/);
  const patientId = new URL(page.url()).searchParams.get("id");
  // Ten o'clock in the clinic is 07:00 in UTC. Had the device's London time been used, it would be
  // 10:00, or 09:00 in summer.
  const slotStart = expect.stringMatching(/T07:00:00\.000Z$/);
  expect(await bookingsOf(clinic)).toEqual([expect.objectContaining({ patientId, slotStart })]);
});

test("a receptionist adds a patient with a first visit by keyboard alone", async ({ page, clinic }) => {
  await openAs(page, "reception", "/app/add");
  await expect(page.getByLabel("الاسم الكامل")).toBeFocused();
  await page.keyboard.type(NAME);
  await tabTo(page, page.getByRole("button", { name: "أنثى" }));
  await page.keyboard.press("Space");
  const wantsVisit = page.getByRole("checkbox", { name: "حجز أول زيارة للمريض" });
  await tabTo(page, wantsVisit);
  await page.keyboard.press("Space");
  await tabTo(page, page.getByLabel("اليوم", { exact: true }));
  await page.keyboard.press("ArrowDown");
  // The times of the chosen day must have loaded before the form is sent, since the focus is
  // expected on one of them.
  await expect(page.getByRole("status").getByText("جارٍ تحميل الجدول…")).toBeHidden();

  // no time is chosen yet
  await page.keyboard.press("Shift+Tab");
  // Enter sends the form from the field before the day. It is refused, and the focus goes to the
  // first time, 09:00.
  await page.keyboard.press("Enter");
  await expect(page.getByRole("status").getByText("اختر وقتاً من الجدول لإتمام الحجز.")).toBeVisible();
  await expect(page.getByRole("button", { name: "09:00" })).toBeFocused();
  // One step down leads from 09:00 to 10:00, which the last check sees as 07:00 in UTC.
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await tabTo(page, page.getByRole("button", { name: "حفظ المريض" }));
  await page.keyboard.press("Enter");
  await expect(page.getByRole("heading", { name: NAME })).toBeVisible();
  expect(await bookingsOf(clinic)).toMatchObject([{ slotStart: expect.stringMatching(/T07:00:00\.000Z$/) }]);
});

test("when the time was taken meanwhile, the patient is saved and a message says so", async ({
  page,
  clinic,
}) => {
  // Only the booking is refused, and at each attempt. The patient is saved through another path,
  // which this rule doesn't touch.
  await clinic.rule({ method: "POST", path: "/api/staff/reservations", status: 409 });
  await addWithVisitAtTen(page);
  await expect(page.getByText("تم حفظ المريض، لكن الحجز لم ينجح — افتح ملفه لحجز الموعد.")).toBeVisible();
  await expect(page).toHaveURL(/\/app\/profiles\?id=/);
  const id = new URL(page.url()).searchParams.get("id");
  expect(await clinic.ask("reception", "GET", `/patients/${id}`)).toMatchObject({ fullName: NAME });
  // The patient exists but has no booking, so the message told the truth on both points.
  expect(await bookingsOf(clinic)).toEqual([]);
});
