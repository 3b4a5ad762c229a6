// The owner calls somebody who missed a visit, and books them again.
import { seats } from "../platform/seed/people.ts";
import type { Reservation } from "../src/data/records/bookings.ts";
import { expect, signIn, signOut, test } from "./clinic.ts";

const NAME = "نور عبد الأمير";
const PHONE = "07705550199";
const COMPLAINT = "حشوة مكسورة";

for (const storage of ["works", "is blocked"]) {
  test(`a missed visit is booked again from the figures, where the tab's storage ${storage}`, async ({
    page,
    clinic,
  }) => {
    const start = new Date(Date.now() - 24 * 60 * 60_000).toISOString();
    const { id }: Reservation = await clinic.ask("reception", "POST", "/reservations", {
      ...{ patientId: null, name: NAME, mobilePhone: PHONE, sex: "male", chiefComplaint: COMPLAINT },
      ...{ duration: "30", slotStart: start, slotMinutes: 30, assignedClinicianId: seats.dentist.id },
      ...{ shared: false, visitIntent: "new_patient" },
    });
    clinic.platform.store.update("reservations", id, { status: "no_show" });
    if (storage !== "works") {
      await page.addInitScript(() => {
        const refuse = () => {
          throw new DOMException("The operation is insecure.", "SecurityError");
        };
        Object.defineProperty(window, "sessionStorage", { get: refuse });
      });
    }

    await signIn(page, "owner");
    await page.goto("/app/analytics");
    const missed = page.getByRole("listitem").filter({ hasText: NAME });
    const bookAgain = missed.getByRole("button", { name: "إعادة الحجز" });
    const sheet = page.getByRole("dialog");
    const threeMonths = page.getByRole("button", { name: "٣ أشهر" });
    await threeMonths.click();
    await bookAgain.click();
    await expect(sheet.getByLabel("الاسم الكامل")).toHaveValue(NAME);
    await page.goBack();
    await expect(page).toHaveURL(/\/app\/analytics$/);
    await expect(sheet).toBeHidden();
    await expect(threeMonths).toHaveAttribute("aria-pressed", "true");

    await bookAgain.click();
    await expect(page).toHaveURL(/\/app\/reservations$/);
    await expect(sheet.getByLabel("رقم الهاتف")).toHaveValue(PHONE);
    await expect(sheet.locator("[data-role=quick-cc]")).toHaveValue(COMPLAINT);
    await expect(sheet.getByLabel("الطبيب")).toHaveValue(seats.dentist.id);
    await expect(sheet.locator("[data-role=quick-intent]")).toHaveValue("follow_up");
    await sheet.getByLabel("اليوم").selectOption("غداً");
    await sheet.locator("[data-quarter]:enabled").first().click();
    await sheet.getByRole("button", { name: "تأكيد الحجز الجديد" }).click();
    await expect(page.getByText("تمت إعادة الحجز")).toBeVisible();
    // Only where the tab keeps nothing, the visit is looked for among all bookings.
    const wholeBook = (await clinic.requests("/api/staff/reservations")).filter(
      ({ method, path }) => method === "GET" && path === "/api/staff/reservations",
    );
    expect(wholeBook.length > 0).toBe(storage !== "works");

    await page.goBack();
    await expect(missed).toContainText("أُعيد الحجز");
  });
}

test("a sign-out also forgets a visit that the appointment book has never read", async ({ page, clinic }) => {
  await signIn(page, "owner");
  await page.evaluate((name) => sessionStorage.setItem("dc_rebook_b1", JSON.stringify({ name })), NAME);
  await signOut(page);
  await expect(page).toHaveURL(`${clinic.url}/go`);
  expect(await page.evaluate(() => JSON.stringify(sessionStorage))).not.toContain(NAME);
});
