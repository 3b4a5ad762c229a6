// The home screen shows who is at the clinic, also without a network.
import type { Page } from "@playwright/test";
import { putBooking, putPatient } from "../platform/records-fixture.ts";
import { type Clinic, expect, openAs, test } from "./clinic.ts";
import { cutNetwork, holdAnswers, isKept } from "./network.ts";

/**
 * The heading picks the column, so the same name standing in two columns is still found in the
 * right one.
 */
const column = (page: Page, title: string) =>
  page.locator("[data-role=home-status-col]").filter({ has: page.getByRole("heading", { name: title }) });
/**
 * This and the next locator look for the same name in different columns. When the visit moves on,
 * one of them loses its match and the other gains it.
 */
const arrived = (page: Page) => column(page, "وصلوا الآن").getByText("نور عادل");
const finished = (page: Page) => column(page, "انتهت").getByText("نور عادل");
const finishVisit = (page: Page) => page.getByRole("button", { name: "إنهاء زيارة نور عادل" }).click();

/**
 * Puts the patient and an arrived booking straight into the platform, before a page is opened, so
 * the first read of the home screen has them. The booking's id is returned because the address of
 * the change is built from it.
 */
async function nourIsHere({ platform }: Clinic): Promise<string> {
  const patientId = putPatient(platform, { fullNameAr: "نور عادل" });
  return putBooking(platform, { patientId, nameAr: "نور عادل", status: "arrived" });
}

test("a finished visit stays finished, even when an older answer comes later", async ({ page, clinic }) => {
  const id = await nourIsHere(clinic);
  await openAs(page, "dentist", "/app");
  await expect(arrived(page)).toBeVisible();

  const write = { method: "PATCH", path: `/api/staff/reservations/${id}` };
  // The first attempt to finish the visit must fail, so that the message and the unchanged column
  // can be checked.
  await clinic.rule({ ...write, status: 500 });
  await finishVisit(page);
  await expect(page.getByText("تعذّر إنهاء الزيارة.")).toBeVisible();
  await expect(arrived(page)).toBeVisible();

  // The same method and path get a rule with times 0, because the next press has to be answered
  // with 200.
  await clinic.rule({ ...write, times: 0 });

  // These answers were given before the visit was finished, and arrive after it.
  const late = await holdAnswers(page, /\/api\/staff\/reservations\?from/, 2);
  // The screen reads its bookings again on a focus event. The order from here matters: the reads
  // are asked, then the visit is finished, then the held answers are let go.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await late.areAsked();
  await finishVisit(page);
  await expect(finished(page)).toBeVisible();
  // The log already has the refused attempt with status 500, so the newest entry is looked at. The
  // old answers are released after the change has been accepted, which makes them truly out of
  // date.
  await expect.poll(async () => (await clinic.requests(write.path)).at(-1)?.status).toBe(200);
  await late.release();
  await expect(finished(page)).toBeVisible();
  await expect(arrived(page)).toBeHidden();
});

test("without a network the home screen still shows the day", async ({ page, context, clinic }) => {
  await nourIsHere(clinic);
  await openAs(page, "dentist", "/app");
  await expect(arrived(page)).toBeVisible();
  // The screen reads again once the visit was saved.
  const told = page.waitForResponse(/\/api\/staff\/reservations\?from/);
  // The wait above starts before this click, since waitForResponse doesn't see an answer that came
  // before it was called.
  await finishVisit(page);
  await told;
  // This reload still has the network. It shows that the finished visit comes back after a load,
  // before the same is asked of the device alone.
  await page.reload();
  await expect(finished(page)).toBeVisible();

  await cutNetwork(context);
  await page.reload();
  await expect(finished(page)).toBeVisible();
  await expect(arrived(page)).toBeHidden();
});

test("on the first of a month without a network, today's patients are on the home, and can arrive", async ({
  page,
  context,
  clinic,
}) => {
  const { platform } = clinic;
  const patientId = putPatient(platform, { fullNameAr: "نور عادل" });
  const slot = { slotStart: "2027-01-01T15:00:00.000Z", dayKey: "2027-01-01" };
  putBooking(platform, { patientId, nameAr: "نور عادل", ...slot });
  // Both clocks stand at the same moment, the last day of December, before the app is opened. The
  // booking on 1 January therefore lies in the next month and the next year.
  platform.clock.set(Date.parse("2026-12-31T09:00:00.000Z"));
  await page.clock.setSystemTime(platform.clock.now());
  await openAs(page, "owner", "/app");
  // With its number of bookings.
  await expect(page.getByRole("tab", { name: /^جمعة 1 \d+$/ })).toBeVisible();
  // The bookings have to be on the device before the network goes, or the reload below would have
  // nothing to show.
  await isKept(page, "listReservations");
  await page.waitForLoadState("networkidle");

  await cutNetwork(context);
  // Just the browser's clock moves on, as the server can't be reached any more. It is now 06:00
  // UTC on the day of the visit, nine hours before the slot at 15:00, so the booking is still an
  // upcoming one.
  await page.clock.setSystemTime("2027-01-01T06:00:00.000Z");
  await page.reload();
  await expect(column(page, "المواعيد القادمة").getByText("نور عادل")).toBeVisible();
  await page.locator("[data-nav=reservations]:visible").click();
  // Others whose visits are at the same time name her, too.
  const row = page.getByRole("article", { name: "نور عادل", exact: true });
  await row.locator("[data-res-arrive]").click();
  await expect(row.locator("[data-res-arrive]")).toHaveAttribute("aria-pressed", "true");
  await page.locator("[data-nav=home]:visible").click();
  // The arrival was marked on another screen and without a network, and the home screen has to
  // show it all the same.
  await expect(arrived(page)).toBeVisible();
});
