// The owner calls somebody who missed a visit, and books them again.
import { seats } from "../platform/seed/people.ts";
import type { Reservation } from "../src/data/records/bookings.ts";
import { expect, openAs, test } from "./clinic.ts";

const NAME = "نور عبد الأمير";
const PHONE = "07705550199";
const COMPLAINT = "حشوة مكسورة";

test("a missed visit is booked again from the figures, also where the tab's storage is blocked", async ({
  page,
  clinic,
}) => {
  // Exactly 24 hours ago, so the time of the visit has passed.
  const start = new Date(Date.now() - 24 * 60 * 60_000).toISOString();
  // The booking belongs to no patient record, so the name, phone and complaint expected further
  // down can come only from the booking itself.
  const { id }: Reservation = await clinic.ask("reception", "POST", "/reservations", {
    ...{ patientId: null, name: NAME, mobilePhone: PHONE, sex: "male", chiefComplaint: COMPLAINT },
    ...{ duration: "60", slotStart: start, slotMinutes: 60, assignedClinicianId: seats.dentist.id },
    ...{ shared: false, visitIntent: "new_patient" },
  });
  clinic.platform.store.update("reservations", id, { status: "no_show" });
  // Merely touching sessionStorage throws, as in a browser that blocks it. The script runs before
  // the page's own code on each load, and therefore has to be added before the app is opened.
  const blocked = await page.addInitScript(() => {
    const refuse = () => {
      throw new DOMException("The operation is insecure.", "SecurityError");
    };
    Object.defineProperty(window, "sessionStorage", { get: refuse });
  });

  const missed = page.getByRole("listitem").filter({ hasText: NAME });
  const sheet = page.getByRole("dialog");
  const threeMonths = page.getByRole("button", { name: "٣ أشهر" });
  // Opens the booking sheet from the missed visit and checks that its details came along.
  const bookAgain = async () => {
    await missed.getByRole("button", { name: "إعادة الحجز" }).click();
    await expect(page).toHaveURL(/\/app\/reservations$/);
    await expect(sheet.getByLabel("الاسم الكامل")).toHaveValue(NAME);
    await expect(sheet.getByLabel("رقم الهاتف")).toHaveValue(PHONE);
    await expect(sheet.locator("[data-role=quick-cc]")).toHaveValue(COMPLAINT);
    await expect(sheet.getByLabel("الطبيب")).toHaveValue(seats.dentist.id);
    await expect(sheet.getByRole("button", { name: "ذكر" })).toHaveAttribute("aria-pressed", "true");
    await expect(sheet.getByLabel("مدة الموعد")).toHaveValue("60");
    // The one thing that changes: the missed visit was booked as a new patient's, and the next one
    // is a follow-up.
    await expect(sheet.locator("[data-role=quick-intent]")).toHaveValue("follow_up");
  };
  // Goes to the booking sheet and back without booking. The chosen period must still be pressed
  // and the sheet must be gone, so that a look costs the owner nothing.
  const lookAndComeBack = async () => {
    await threeMonths.click();
    await bookAgain();
    await page.goBack();
    await expect(page).toHaveURL(/\/app\/analytics$/);
    await expect(sheet).toBeHidden();
    await expect(threeMonths).toHaveAttribute("aria-pressed", "true");
  };

  await openAs(page, "owner", "/app/analytics");
  await lookAndComeBack();

  // Disposing of the script doesn't repair the page that is already loaded. The reload does, and
  // the same round then runs with working storage.
  await blocked.dispose();
  await page.reload();
  await lookAndComeBack();
  // This time the sheet is really used, with the first free quarter of tomorrow.
  await bookAgain();
  await sheet.getByLabel("اليوم").selectOption("غداً");
  await sheet.locator("[data-quarter]:enabled").first().click();
  await sheet.getByRole("button", { name: "تأكيد الحجز الجديد" }).click();
  await expect(page.getByText("تمت إعادة الحجز")).toBeVisible();

  await page.goBack();
  // Back among the figures, the missed visit must be marked, so that nobody calls the same person
  // again.
  await expect(missed).toContainText("أُعيد الحجز");
});
