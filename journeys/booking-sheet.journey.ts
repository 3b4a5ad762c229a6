// Reception books on a phone, with the patient on the line.
import { demoBookings } from "../platform/seed/bookings.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import { seats } from "../platform/seed/people.ts";
import type { Reservation } from "../src/data/records/bookings.ts";
import { expect, openAs, test } from "./clinic.ts";

test.use({ viewport: { width: 390, height: 844 } });

/**
 * Sara is the patient to be booked; Shahad's booking already holds the slot.
 */
const { sara } = demoPatients;
const { shahadTomorrow } = demoBookings;

// The first press on the booking button brings only the warning, and the second books despite it
// but loses its answer. The third repeats a request that the clinic has already carried out.
test("a returning patient is booked over somebody else after a warning, and only once although answers get lost", async ({
  page,
  clinic,
}) => {
  await openAs(page, "reception", "/app/reservations");
  await page.getByRole("button", { name: "حجز جديد" }).click();
  const sheet = page.getByRole("dialog", { name: "حجز جديد" });
  // The Arabic question mark is an ordinary character in the pattern, not an operator.
  await sheet.getByRole("combobox", { name: /^مريض سابق؟/ }).fill("سارة");
  await page.getByRole("option", { name: sara.fullNameAr }).click();
  await sheet.getByLabel("اليوم").selectOption("غداً");
  await sheet.getByLabel("الطبيب").selectOption(seats.dentist.id);

  // The schedule shows the time as taken, so it can only be picked by hand.
  await expect(sheet.getByRole("button", { name: "17:00" })).toBeDisabled();
  await sheet.getByRole("button", { name: "تحديد الوقت يدوياً" }).click();
  await sheet.getByLabel("الساعة").selectOption("5:00 م");
  const book = sheet.getByRole("button", { name: "حجز", exact: true });
  await book.click();
  const warning = sheet.getByRole("alert").filter({ hasText: "هذا الوقت محجوز بالفعل" });
  await expect(warning).toContainText(`5:00 م · ${shahadTomorrow.who.fullNameAr}`);

  // With "after" the clinic saves the booking and only its answer is lost. "as const" keeps the
  // literal types when the object is spread below.
  const lost = { method: "POST", path: "/api/staff/reservations", drop: "after" } as const;
  await clinic.rule(lost);
  await book.click();
  await expect(sheet.getByText(/^لم يتأكّد الحفظ/)).toBeVisible();
  await clinic.rule({ ...lost, times: 0 });
  await book.click();
  await expect(page.getByText("تم الحجز", { exact: true })).toBeVisible();
  await expect(sheet).toBeHidden();
  await expect(page.getByRole("article", { name: sara.fullNameAr })).toContainText("5:00");

  // Asked from the clinic, since a screen could hide a duplicate.
  const all: Reservation[] = await clinic.ask("reception", "GET", "/reservations");
  // If Shahad's booking were gone, taken would be undefined, no slot would match and the list
  // would be empty. So the check also shows that her booking survived.
  const taken = all.find(({ id }) => id === shahadTomorrow.id);
  const ofSara = all.filter(
    ({ patientId, slotStart }) => patientId === sara.id && slotStart === taken?.slotStart,
  );
  // The lengths must agree too, so a second booking for Sara would fail here.
  expect(ofSara).toMatchObject([
    { assignedClinicianId: seats.dentist.id, visitIntent: "follow_up", status: "booked" },
  ]);
});
