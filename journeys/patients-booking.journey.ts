// A patient books and moves visits. The clinic's days count, wherever their phone is.

import { putBooking } from "../platform/records-fixture.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import { seats } from "../platform/seed/people.ts";
import { siteServices } from "../platform/seed/site.ts";
import { localInputToISO, todayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { addDays, noonOf } from "../src/data/tables/day-keys.ts";
import { latinDigits } from "../src/data/tables/latin-digits.ts";
import { fmtQty } from "../src/data/tables/money.ts";
import { dayChipParts, formatDayLong } from "../src/portal/portal-dates.ts";
import { expect, nameOf, test } from "./clinic.ts";
import { signInPatient, staffPage, takeInHand } from "./patients.ts";

// The phone's zone is ten or eleven hours behind Baghdad, so around the clinic's midnight the two
// are on different dates. A page that took its days from the phone would fail the first test.
test.use({ viewport: { width: 390, height: 780 }, hasTouch: true, timezoneId: "America/Los_Angeles" });

/**
 * Handed to each conversion below, so that the expected days and times don't depend on the zone of
 * the browser or of the machine that runs the tests.
 */
const ZONE = "Asia/Baghdad";
const { sara } = demoPatients;

test("a patient abroad books just after the clinic's midnight; somebody else takes the time first, then an answer is lost: it is one visit on the day that they chose", async ({
  page,
  clinic,
}) => {
  const { platform } = clinic;
  // The next day in Baghdad, so that the clock is moved forward and never back. At 00:05 there, it
  // is 13:05 or 14:05 on the day before in Los Angeles.
  const today = addDays(todayKeyInTz(ZONE), 1);
  platform.clock.set(Date.parse(localInputToISO(`${today}T00:05`, ZONE) ?? ""));
  // The browser gets the same moment as the platform. If just one of them moved, page and clinic
  // would disagree about which day is today. It is set before the sign-in, so the portal's first
  // load already uses it.
  await page.clock.setSystemTime(platform.clock.now());
  await clinic.ask("owner", "PATCH", "/booking-mode", { mode: "instant" });
  await signInPatient(page, "sara");

  await page.locator("[data-portal-book-new]").click();
  const dialog = page.locator("[data-portal-book-dialog]");
  // An exact name keeps a press from matching a longer button name that merely contains it.
  const press = (name: string) => dialog.getByRole("button", { name, exact: true }).click();
  await press(siteServices.cleaning.nameAr);
  await press(nameOf("dentist"));
  // The first day on offer must be the clinic's new day, although the phone's own calendar is
  // still on the one before.
  await expect(dialog.locator("[data-day]").first()).toHaveAttribute("data-day", today);
  // The test presses no day. It reads which one the dialog has chosen by itself, and builds all
  // later expectations on that key.
  const chip = dialog.locator("[data-day][aria-pressed=true]");
  const day = (await chip.getAttribute("data-day")) ?? "";
  await expect(chip).toContainText(dayChipParts(noonOf(day), true).day);

  // A locator searches anew at each use. Once a time is taken, its button is named with the time
  // first and no longer begins with this word, so first() and last() then mean what is still free.
  const free = dialog.getByRole("button", { name: /^اختيار / });
  const taken = (await free.first().textContent()) ?? "";
  await free.first().click();
  await dialog.getByRole("textbox").fill("لثتي تنزف");
  // The button may show Arabic digits, which a date can't be parsed from. A label such as "٠٩:٣٠"
  // has to become "09:30" before it is joined to the day and read as Baghdad time.
  const slotStart = localInputToISO(`${day}T${latinDigits(taken)}`, ZONE) ?? "";
  // This goes straight into the platform, after the page has listed the time as free and before
  // the patient sends. Any earlier, and the dialog could already show it as taken.
  putBooking(platform, { slotStart, dayKey: day, assignedClinicianId: seats.dentist.id });
  await press("أرسل طلب الحجز");
  await expect(dialog.getByRole("alert")).toContainText("هذا الموعد حُجز للتو");
  await expect(dialog.getByRole("button", { name: `${taken} — محجوز` })).toBeDisabled();

  const time = (await free.last().textContent()) ?? "";
  await free.last().click();
  // The booking reaches the clinic, but its answer doesn't come back. The rule holds for one
  // request, so it must be set after the refused attempt, which would otherwise use it up.
  await clinic.rule({ path: "/api/portal/booking", drop: "after", status: 502, times: 1 });
  await press("أرسل طلب الحجز");
  await expect(dialog.getByRole("alert")).toContainText("ربما استلمت طلبك");
  // The same request goes out a second time. The clinic has already stored the first, so it has to
  // recognise this one instead of adding another visit.
  await press("أرسل طلب الحجز");
  await expect(dialog).toContainText(`${formatDayLong(day, true)} · ${time}`);
  await press("تم");
  // The note marks what this patient sent. The competing booking was put in without it, so it
  // doesn't count here.
  const made = platform.store.all(
    "select dayKey, slotStart, slotMinutes from reservations where note = 'لثتي تنزف'",
  );
  // The whole list is compared, so a second row from the repeated request would fail as surely as
  // a wrong day, time or length.
  expect(made).toEqual([
    { dayKey: day, slotStart: localInputToISO(`${day}T${latinDigits(time)}`, ZONE), slotMinutes: 60 },
  ]);
});

test("a patient moves a short visit, but only once a week", async ({ page, clinic }) => {
  await signInPatient(page, "sara");
  const dialog = page.getByRole("dialog", { name: "اختر موعدًا جديدًا" });
  // Goes through one whole move and answers the key of the chosen day. The place counts among the
  // free times of that day, from 0.
  const move = async (place: number) => {
    await page.getByRole("button", { name: "تغيير الموعد" }).click();
    // In the evening, too few times are left today.
    await dialog.locator("[data-day]").nth(1).click();
    await dialog
      .getByRole("button", { name: /^اختيار / })
      .nth(place)
      .click();
    // Read before the confirmation, while the dialog with its pressed day is still open.
    const day = await dialog.locator("[data-day][aria-pressed=true]").getAttribute("data-day");
    await dialog.getByRole("button", { name: "تأكيد الموعد الجديد" }).click();
    return day;
  };
  const day = await move(0);
  await expect(page.getByText("تم نقل حجزك إلى الموعد الجديد.")).toBeVisible();
  // A function, so that each call asks the store afresh. Visits that the patient hasn't moved are
  // left out by the condition on movedByPatientAt.
  const moved = () =>
    clinic.platform.store.all(
      "select dayKey, slotMinutes from reservations where patientId = ? and movedByPatientAt is not null",
      sara.id,
    );
  expect(moved()).toEqual([{ dayKey: day, slotMinutes: 20 }]);
  // The second attempt must still get as far as the confirm button. The weekly limit is told after
  // that, not by hiding the steps before it.
  await move(1);
  await expect(page.getByText("تعديل واحد أسبوعيًا عبر الإنترنت")).toBeVisible();
  expect(moved()).toEqual([{ dayKey: day, slotMinutes: 20 }]);
});

test("the desk accepts a patient's request: the patient finds it confirmed, and an alert that says so", async ({
  page,
  browser,
  clinic,
}) => {
  await signInPatient(page, "sara");
  const confirmed = page.locator("[data-portal-visit-state=booked]");
  const badge = page.locator("[data-portal-nav-badge=alerts]");
  await expect(confirmed).toHaveCount(1);
  // The badge is compared with its own earlier value, not with a fixed number. If it reads "٢"
  // now, it must read "٣" after the desk has accepted.
  const unread = Number(latinDigits((await badge.textContent()) ?? ""));

  const desk = await staffPage(browser, clinic, "reception");
  const request = desk
    .getByRole("region", { name: "طلبات الحجز" })
    .getByRole("article")
    .filter({ hasText: sara.fullNameAr });
  await request.getByRole("button", { name: "قبول" }).click();
  // The request has to leave the desk's list before the context is closed, as closing could cut
  // off an answer that is still on its way.
  await expect(request).toHaveCount(0);
  await desk.context().close();

  // The patient's page isn't loaded again. It gets a focus event, and the second confirmed visit
  // and the new alert must appear in the page as it stands.
  await takeInHand(page);
  await expect(confirmed).toHaveCount(2);
  await expect(badge).toHaveText(fmtQty(unread + 1, true));
  await page.locator("[data-portal-nav-item=alerts]").click();
  await expect(page.locator("[data-portal-page=alerts]")).toContainText("تأكّد موعدك");
});
