// The network goes in the evening, and comes back the next morning. Whoever came yesterday was treated yesterday.
import { putBooking, putPatient } from "../platform/records-fixture.ts";
import { expect, signIn, test } from "./clinic.ts";
import { cutNetwork, everythingIsSent, isKept, joinNetwork, syncChip } from "./network.ts";

const MINUTE_MS = 60_000;
// Far from today, so that the demonstration has no visits there.
const EVENING = Date.parse("2031-01-31T18:00:00+03:00");
/**
 * The next morning is fifteen hours later and also falls in another month. The two days are
 * 2031-01-31 and 2031-02-01 by the clinic's own offset, and the day keys and invoice queries below
 * use these dates.
 */
const MORNING = Date.parse("2031-02-01T09:00:00+03:00");

test("an arrival that waits overnight is yesterday's visit and bill, and only this morning's alerts the dentist", async ({
  page,
  context,
  clinic,
}) => {
  const { platform } = clinic;
  // The platform's clock and the browser's clock are set separately. At 18:00 on the platform the
  // desk's browser believes it is 17:00, while the bookings were made at 17:40.
  platform.clock.set(EVENING);
  // The desk's clock is slow, so by that the patient came before their appointment was made.
  const setDesksClock = (now: number) => context.clock.setSystemTime(now - 60 * MINUTE_MS);
  await setDesksClock(EVENING);
  const book = (nameAr: string, at: number) =>
    putBooking(platform, {
      nameAr,
      patientId: putPatient(platform, { fullNameAr: nameAr }),
      slotStart: new Date(at).toISOString(),
      createdAt: new Date(EVENING - 20 * MINUTE_MS).toISOString(),
    });
  const yesterdays = book("نور عادل", EVENING);
  const todays = book("علي حسن", MORNING);
  const early = book("زينب قاسم", MORNING);
  // Waiting for the pressed state makes sure that the page has taken the arrival before the next
  // step cuts the network, changes the day or looks at the count.
  const arrive = async (id: string) => {
    const button = page.locator(`[data-res-id="${id}"] [data-res-arrive]`);
    await button.click();
    await expect(button).toHaveAttribute("aria-pressed", "true");
  };
  await signIn(page, "reception");
  // This must come before the network is cut, because the desk then works on what the browser
  // already holds.
  await isKept(page, "listReservations");
  await page.waitForLoadState("networkidle");
  await cutNetwork(context);
  await arrive(yesterdays);
  // Zainab is booked for tomorrow, but has come in the evening.
  await page.locator("[data-day-key='2031-02-01']").click();
  // The helper above doesn't fit here. An arrival on another day's booking is first confirmed, and
  // then the row leaves that day and stands under the evening's day.
  await page.locator(`[data-res-id="${early}"] [data-res-arrive]`).click();
  await page.locator("[data-res-arrive-other-day-yes]").click();
  const rowOfEarly = page.locator(`[data-role=res-day-item][data-res-id="${early}"]`);
  await expect(rowOfEarly).toBeHidden();
  await page.locator("[data-day-key='2031-01-31']").click();
  await expect(rowOfEarly.locator("[data-res-arrive]")).toHaveAttribute("aria-pressed", "true");

  // Both clocks move before the reload, so that the page starts in the new day with the evening's
  // two arrivals still waiting.
  platform.clock.set(MORNING);
  await setDesksClock(MORNING);
  await page.reload();
  await arrive(todays);
  // Two arrivals from the evening and one from this morning are waiting.
  await expect(syncChip(page)).toHaveText("غير متصل · 3 بالانتظار");
  await joinNetwork(context);
  await everythingIsSent(page);

  const alerts: { ref: string }[] = await clinic.ask("dentist", "GET", "/notifications");
  // Other alerts of the dentist are left out. The comparison with a one-element list then also
  // fails if an evening arrival alerts, or if this morning's alerts twice.
  const told = alerts.filter(({ ref }) => [yesterdays, todays, early].includes(ref));
  expect(told).toEqual([expect.objectContaining({ ref: todays, type: "arrived" })]);
  const billed = async (day: string) => {
    // The same day at both ends asks for one day's invoices. Names are sorted because the order in
    // which the bills were made doesn't matter here.
    const { invoices } = await clinic.ask("owner", "GET", `/invoices?from=${day}&to=${day}`);
    return invoices.map(({ patientNameAr }: { patientNameAr: string }) => patientNameAr).sort();
  };
  expect([await billed("2031-01-31"), await billed("2031-02-01")]).toEqual([
    ["زينب قاسم", "نور عادل"],
    ["علي حسن"],
  ]);
  await page.reload();
  await expect(page.locator(`[data-role=res-day-item][data-res-id="${todays}"]`)).toBeVisible();
  await expect(rowOfEarly).toBeHidden();
});
