// Reception with a phone in one hand: one patient books and comes, one calls to move, one cancels.

import type { Locator } from "@playwright/test";
import { putBooking } from "../platform/records-fixture.ts";
import { localInputToISO, todayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { addDays } from "../src/data/tables/day-keys.ts";
import { WHOLE } from "../src/kit/in-view-fixture.ts";
import { expect, signIn, test } from "./clinic.ts";

// The viewport makes the long list reach past the screen, and hasTouch is what allows tap().
test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

const ZONE = "Asia/Baghdad";

test("book, arrive, move, cancel with a reason", async ({ page, clinic }) => {
  const { platform } = clinic;
  // The day is the one in Baghdad, which between 21:00 and midnight UTC is already the next.
  const today = todayKeyInTz(ZONE);
  const tomorrow = addDays(today, 1);
  // The day's list is long, but nobody stands in the way of another time.
  platform.store.run("update reservations set status = 'canceled'");
  // The two bookings go straight into the store, before anybody signs in. The clock is read in the
  // clinic's zone: 09:00 there is 06:00 UTC. The ids are kept to find the same bookings at the
  // end.
  const bookedAt = (nameAr: string, clock: string) =>
    putBooking(platform, { nameAr, slotStart: localInputToISO(`${today}T${clock}`, ZONE) });
  const moved = bookedAt("علي حسن", "09:00");
  const canceled = bookedAt("هدى كريم", "10:00");

  // The match is exact because some names contain others: the button that closes the dialog has a
  // name that also begins the one for cancelling the booking.
  const tap = (place: Locator, name: string) => place.getByRole("button", { name, exact: true }).tap();
  const row = (name: string) => page.getByRole("article", { name });
  await signIn(page, "reception");

  await page.getByRole("button", { name: "حجز جديد" }).tap();
  const sheet = page.getByRole("dialog", { name: "حجز جديد" });
  await sheet.getByLabel("الاسم الكامل").fill("نور عادل");
  // The number is typed in Arabic-Indic digits, so the form has to accept them.
  await sheet.getByLabel("رقم الهاتف").fill("٠٧٧٠٥٥٥٠١٩٩");
  await tap(sheet, "تحديد الوقت يدوياً");
  // The booking is for today, and the last hour of the day has not passed at whatever time the
  // test runs.
  await sheet.getByLabel("الساعة").selectOption("23");
  await expect(sheet.locator("[data-role=quick-start]")).toBeVisible(); // once the dentists are known
  await tap(sheet, "حجز");
  // The new row must be wholly on the screen although the day's list is long; being somewhere in
  // the page is not enough.
  await expect(row("نور عادل")).toBeInViewport(WHOLE);
  await tap(row("نور عادل"), "وصل");
  await expect(page.getByText("سُجّل الوصول — اختر ملف المريض")).toBeVisible();

  const edit = page.getByRole("dialog", { name: "تعديل الحجز" });
  await tap(row("علي حسن"), "تعديل");
  await tap(edit, "تغيير الموعد");
  // The options carry day keys as their values, the same form that addDays returns.
  await edit.getByLabel("اليوم").selectOption(tomorrow);
  await tap(edit, "تأكيد");
  await expect(page.getByText("تم تغيير الموعد")).toBeVisible();
  await tap(edit, "إلغاء");
  // A moved booking leaves today's list, while the canceled one below stays in it and shows its
  // new state.
  await expect(row("علي حسن")).toHaveCount(0);

  await tap(row("هدى كريم"), "تعديل");
  await tap(edit, "إلغاء الحجز");
  await edit.getByLabel("السبب").fill("عندها سفر");
  await tap(edit, "تأكيد الإلغاء");
  await expect(page.getByText("تم إلغاء الحجز وتسجيل السبب")).toBeVisible();
  await expect(row("هدى كريم")).toContainText("ملغى");

  const all = await clinic.ask("reception", "GET", "/reservations");
  // arrayContaining lets the list hold other reservations, such as those canceled at the start.
  // The first is found by its name, since its id was made by the server; the other two by id, so a
  // move that made a new booking would fail.
  expect(all).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ name: "نور عادل", dayKey: today, status: "arrived" }),
      expect.objectContaining({ id: moved, dayKey: tomorrow, status: "booked" }),
      expect.objectContaining({ id: canceled, status: "canceled", canceledReason: "عندها سفر" }),
    ]),
  );
});
