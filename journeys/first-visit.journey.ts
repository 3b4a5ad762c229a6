// A patient is added together with a first visit. The file stands, whatever becomes of the booking.
import type { Page } from "@playwright/test";
import { type Clinic, expect, signIn, test } from "./clinic.ts";

// The desk's own clock shows another hour than the clinic's.
test.use({ timezoneId: "Europe/London" });

const NAME = "زينة فاضل";

async function addWithVisitAtTen(page: Page): Promise<void> {
  await signIn(page, "reception");
  await page.goto("/app/add");
  await page.locator("input[name=fullName]").fill(NAME);
  await page.locator("[data-add-sex=female]").click();
  await page.getByRole("checkbox", { name: "حجز أول زيارة للمريض" }).check();
  await page.getByLabel("اليوم", { exact: true }).selectOption({ label: "غداً" });
  await page.locator('[data-add-visit-quarter="10:00"]').click();
  await page.getByRole("button", { name: "حفظ المريض" }).click();
}

async function bookingsOf(clinic: Clinic) {
  const bookings = await clinic.ask("reception", "GET", "/reservations");
  return bookings.filter(({ name }: { name: string }) => name === NAME);
}

test("the visit is booked once at ten in the clinic's time zone, even when the answer is lost", async ({
  page,
  clinic,
}) => {
  await clinic.rule({ method: "POST", path: "/api/staff/reservations", times: 1, drop: "after" });
  await addWithVisitAtTen(page);
  await expect(page.getByText("تم حفظ المريض — الموعد محجوز في")).toContainText("10:00");
  await expect(page).toHaveURL(/\/app\/profiles\?id=/);
  const patientId = new URL(page.url()).searchParams.get("id");
  const slotStart = expect.stringMatching(/T07:00:00\.000Z$/);
  expect(await bookingsOf(clinic)).toEqual([expect.objectContaining({ patientId, slotStart })]);
});

test("when the time was taken meanwhile, the patient is saved and a message says so", async ({
  page,
  clinic,
}) => {
  await clinic.rule({ method: "POST", path: "/api/staff/reservations", status: 409 });
  await addWithVisitAtTen(page);
  await expect(page.getByText("تم حفظ المريض، لكن الحجز لم ينجح — افتح ملفه لحجز الموعد.")).toBeVisible();
  await expect(page).toHaveURL(/\/app\/profiles\?id=/);
  const id = new URL(page.url()).searchParams.get("id");
  expect(await clinic.ask("reception", "GET", `/patients/${id}`)).toMatchObject({ fullName: NAME });
  expect(await bookingsOf(clinic)).toEqual([]);
});
