// The network goes in the evening, and comes back the next morning. Whoever came yesterday was treated yesterday.
import { putBooking, putPatient } from "../platform/records-fixture.ts";
import { expect, signIn, test } from "./clinic.ts";
import { cutNetwork, everythingIsSent, isKept, joinNetwork, syncChip } from "./network.ts";

const MINUTE_MS = 60_000;
// Far from today, so that the demonstration has no visits there.
const EVENING = Date.parse("2031-01-31T18:00:00+03:00");
const MORNING = Date.parse("2031-02-01T09:00:00+03:00");

test("an arrival that waits overnight is yesterday's visit and bill, and only this morning's alerts the dentist", async ({
  page,
  context,
  clinic,
}) => {
  const { platform } = clinic;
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
  const arrive = async (id: string) => {
    const button = page.locator(`[data-res-id="${id}"] [data-res-arrive]`);
    await button.click();
    await expect(button).toHaveAttribute("aria-pressed", "true");
  };
  await signIn(page, "reception");
  await isKept(page, "listReservations");
  await page.waitForLoadState("networkidle");
  await cutNetwork(context);
  await arrive(yesterdays);

  platform.clock.set(MORNING);
  await setDesksClock(MORNING);
  await page.reload();
  await arrive(todays);
  await expect(syncChip(page)).toHaveText("غير متصل · 2 بالانتظار");
  await joinNetwork(context);
  await everythingIsSent(page);

  const alerts: { ref: string }[] = await clinic.ask("dentist", "GET", "/notifications");
  const told = alerts.filter(({ ref }) => [yesterdays, todays].includes(ref));
  expect(told).toEqual([expect.objectContaining({ ref: todays, type: "arrived" })]);
  const billed = async (day: string) => {
    const { invoices } = await clinic.ask("owner", "GET", `/invoices?from=${day}&to=${day}`);
    return invoices.map(({ patientNameAr }: { patientNameAr: string }) => patientNameAr);
  };
  expect([await billed("2031-01-31"), await billed("2031-02-01")]).toEqual([["نور عادل"], ["علي حسن"]]);
});
