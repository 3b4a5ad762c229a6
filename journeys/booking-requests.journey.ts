// Reception answers the requests that came in from the web site.
import type { Locator, Page } from "@playwright/test";
import { putBooking, putPatient } from "../platform/records-fixture.ts";
import { seats } from "../platform/seed/people.ts";
import { localInputToISO, todayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { addDays } from "../src/data/tables/day-keys.ts";
import { expect, openAs, test } from "./clinic.ts";
import { openByLink } from "./records.ts";

const ZONE = "Asia/Baghdad";
/** At five in the afternoon, some days from today. */
const slot = (days: number) => {
  // Counts from today in the clinic's zone, not the machine's. With -1 it gives yesterday at 17:00
  // in Baghdad, which is 14:00 UTC.
  const dayKey = addDays(todayKeyInTz(ZONE), days);
  return { dayKey, slotStart: localInputToISO(`${dayKey}T17:00`, ZONE) };
};

/**
 * Looks inside the region of requests alone. The same name can also stand in the day's list once a
 * request is accepted.
 */
const request = (page: Page, name: string) =>
  page.getByRole("region", { name: "طلبات الحجز" }).getByRole("article").filter({ hasText: name });

test("of three requests the free one is accepted, the taken one declined with a reason, and the past one only declined", async ({
  page,
  clinic,
}) => {
  const { platform } = clinic;
  // Clears the seeded bookings out of the way, so that the badge counts just this test's requests
  // and the chosen times are free.
  platform.store.run("update reservations set status = 'canceled'");
  const asked = { status: "requested", channel: "website", assignedClinicianId: seats.dentist.id } as const;
  putBooking(platform, { ...asked, nameAr: "نور عادل", ...slot(2) });
  const taken = putBooking(platform, { ...asked, nameAr: "علي حسن", ...slot(3) });
  putBooking(platform, { ...asked, nameAr: "هدى كريم", ...slot(-1) });

  await page.setViewportSize({ width: 390, height: 844 });
  await openAs(page, "reception", "/app/reservations");
  // Keeps to the badge that can be seen at this screen size.
  const badge = page.locator("[data-nav-badge=reservations]").filter({ visible: true });
  // The request whose time has passed is counted too: two ahead and one from yesterday make 3.
  await expect(badge).toHaveText("3");
  await page.getByRole("button", { name: "طلبات الحجز" }).click();

  await request(page, "نور عادل").getByRole("button", { name: "قبول" }).click();
  await expect(request(page, "نور عادل")).toHaveCount(0);
  await expect(badge).toHaveText("2");

  // Somebody calls meanwhile and gets the time.
  putBooking(platform, { nameAr: "سجى", ...slot(3), assignedClinicianId: seats.dentist.id });
  // The page still offers to accept, as it was drawn before the call. The same dentist now has a
  // booking at the same time, so the clinic must refuse.
  await request(page, "علي حسن").getByRole("button", { name: "قبول" }).click();
  const alert = request(page, "علي حسن").getByRole("alert");
  await expect(alert).toContainText("حُجز هذا الوقت لمريض آخر");
  // The refusal itself offers the way out, so reception needn't look for the request again.
  await alert.getByRole("button", { name: "رفض" }).click();
  await page.getByRole("textbox", { name: "السبب" }).fill("الطبيب محجوز، اختر وقتاً بعد الظهر");
  await page.getByRole("button", { name: "تأكيد الرفض" }).click();
  await expect(request(page, "علي حسن")).toHaveCount(0);
  // One accepted and one declined leave yesterday's request, hence 1.
  await expect(badge).toHaveText("1");
  const all = await clinic.ask("reception", "GET", "/reservations");
  // A declined request ends as a canceled booking with the reason in the same field that a
  // cancellation uses.
  expect(all.find(({ id }: { id: string }) => id === taken)).toMatchObject({
    status: "canceled",
    canceledReason: "الطبيب محجوز، اختر وقتاً بعد الظهر",
  });

  await page.getByRole("button", { name: "فات وقتها" }).click();
  // The row is seen with its decline button first. Only then does the missing accept button mean
  // something.
  await expect(request(page, "هدى كريم").getByRole("button", { name: "رفض" })).toBeVisible();
  await expect(request(page, "هدى كريم").getByRole("button", { name: "قبول" })).toHaveCount(0);

  // The accepted request has become a booking in the list of its own day.
  await page.locator(`[data-day-key="${slot(2).dayKey}"]`).click();
  await expect(page.locator("[data-role=res-day-list]").getByText("نور عادل")).toBeVisible();
});

test("what patients write with their request stands beside the reason of the accepted booking, and not in their visit", async ({
  page,
  clinic,
}) => {
  const { platform } = clinic;
  platform.store.run("update reservations set status = 'canceled'");
  const words = "سنّي الأمامي يؤلمني منذ أمس";
  // Two texts go in: the reason for the visit and the patient's own words. The screens have to
  // show both, and the visit takes over just the first.
  const id = putBooking(platform, {
    ...{ status: "requested", channel: "website", assignedClinicianId: seats.owner.id, ...slot(1) },
    ...{ patientId: putPatient(platform), chiefComplaint: "تنظيف", note: words },
  });
  await clinic.ask("reception", "POST", `/reservations/${id}/approve`, {});

  await page.setViewportSize({ width: 390, height: 844 });
  await openAs(page, "owner", "/app");
  await page.locator(`[data-daykey="${slot(1).dayKey}"]`).click();
  // Both texts must be in the same row. It is used on three screens that each find the row by the
  // booking's id.
  const standsIn = async (row: Locator) => {
    await expect(row.getByText("تنظيف")).toBeVisible();
    await expect(row.getByText(words)).toBeVisible();
  };
  await standsIn(page.locator(`[data-role=home-day-row][data-res-id="${id}"]`));
  await openByLink(page, "/app/reservations");
  await page.locator(`[data-day-key="${slot(1).dayKey}"]`).click();
  await standsIn(page.locator(`[data-role=res-day-item][data-res-id="${id}"]`));
  await openByLink(page, "/app/inventory");
  await page.getByRole("tab", { name: "جدولي" }).click();
  // The schedule opens on today, and the booking is for tomorrow.
  await page.getByRole("button", { name: "اليوم التالي" }).click();
  await standsIn(page.locator(`[data-my-sched-row="r-${id}"]`));

  const { visit } = await clinic.ask("reception", "POST", `/reservations/${id}/arrive`);
  // An exact match, so the patient's words weren't appended to the reason either.
  expect(visit.chiefComplaint).toBe("تنظيف");
});

test("a booking that its patient has moved meanwhile isn't reviewed before reception has seen the new time", async ({
  page,
  clinic,
}) => {
  const { store } = clinic.platform;
  store.run("update reservations set status = 'canceled'");
  const id = putBooking(clinic.platform, { channel: "website", nameAr: "نور عادل", ...slot(2) });
  // Reads the store anew at each call, so it can be polled and doesn't rely on what the page
  // claims.
  const isReviewed = () =>
    store.get<{ confirmedAt: string | null }>("select confirmedAt from reservations where id = ?", id)
      ?.confirmedAt !== null;
  await page.setViewportSize({ width: 390, height: 844 });
  await openAs(page, "reception", "/app/reservations");
  await page.getByRole("button", { name: "حجوزات الموقع" }).click();
  const review = page
    .getByRole("article", { name: "نور عادل" })
    .getByRole("button", { name: "تمت المراجعة" });
  await expect(review).toBeVisible();
  const { slotStart, dayKey } = slot(4);
  // Moves the booking behind the page's back, from two days ahead to four. The page still shows
  // the old time when the button is pressed.
  store.run("update reservations set slotStart = ?, dayKey = ? where id = ?", slotStart, dayKey, id);

  // This press is for a time that no longer holds. It must bring the message and the new time, and
  // leave the booking unconfirmed.
  await review.click();
  await expect(page.getByText("تغيّر موعد «نور عادل» في هذه الأثناء")).toBeVisible();
  const time = page.getByRole("article", { name: "نور عادل" }).getByRole("time");
  await expect(time).toHaveAttribute("datetime", slotStart ?? "");
  expect(isReviewed()).toBe(false);
  // The second press comes after the new time was seen and must count. Its answer is lost once, so
  // the page has to get there in spite of that.
  await clinic.rule({ path: `/api/staff/reservations/${id}/accept`, drop: "after", times: 1 });
  await review.click();
  await expect(review).toHaveCount(0);
  await expect.poll(isReviewed).toBe(true);
});
