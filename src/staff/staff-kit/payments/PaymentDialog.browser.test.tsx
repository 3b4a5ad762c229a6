/*
 * Checks in a real browser whom and what the payment dialog names, and which day and time it
 * offers. Each test opens the dialog with fixed sums and a patient read that answers at once.
 * Those about time first set the device's clock and the clinic's apart or alike, because the
 * dialog must go by the clinic's. The clinic is three hours ahead of UTC, so its day changes at
 * 21:00 UTC.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { Patient } from "../../../data/records/patients.ts";
import { noteClinicTime } from "../../../data/requests/clinic-clock.ts";
import type { Lang } from "../../../data/tables/in-language.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { PaymentDialog } from "./PaymentDialog.tsx";

const HUDA = { id: "p1", fullName: "Huda Salim", fullNameAr: "هدى سالم" } as Patient;

const INVOICE = { visitId: "v1", invoiceNo: 7, dateISO: "2026-03-09T07:00:00Z" };

type Mode = "payment" | "refund";

/**
 * A payment starts from 100,000 left to pay, a refund from 5000 paid. The given invoice is spread
 * over the default one, and both callbacks do nothing, so the dialog stays open.
 */
function open(mode: Mode, lang: Lang = "en", invoice: { invoiceNo: number | null } = INVOICE) {
  const sums = { remainingIqd: 100_000, paidIqd: 5000, creditIqd: 0, owedElsewhereIqd: 0 };
  const close = () => {};
  return renderStaff(
    <PaymentDialog
      patientId="p1"
      {...{ mode, ...sums }}
      invoice={{ ...INVOICE, ...invoice }}
      onClose={close}
      onRecorded={close}
    />,
    { lang, db: { getPatient: async () => HUDA } },
  );
}

// With a number the invoice is named, and with null the day of the visit. The visit is at 21:30
// UTC on the 9th, which is 00:30 on the 10th at the clinic, so a date taken in UTC would fail
// here.
test.each([
  ["en", "payment", 7, "Huda Salim", "Invoice #000007"],
  ["ar", "payment", 7, "هدى سالم", "فاتورة #000007"],
  ["en", "refund", null, "Huda Salim", "Visit of 10/03/2026"],
  ["ar", "refund", null, "هدى سالم", "زيارة 10/03/2026"],
] as [Lang, Mode, number | null, string, string][])(
  "in %s, a %s on invoice %s names the patient and what is paid",
  async (lang, mode, invoiceNo, name, what) => {
    // At the clinic it is already the 10th.
    const invoice = { visitId: "v1", invoiceNo, dateISO: "2026-03-09T21:30:00Z" };
    await open(mode, lang, invoice);
    const head = page.getByRole("dialog").getByRole("banner");
    await expect.element(head.getByText(name)).toBeVisible();
    await expect.element(head.getByText(what)).toBeVisible();
  },
);

/**
 * Only `Date` is faked, so timeouts and the polling of `expect` go on in real time. The clinic's
 * time arrives as the date header of a response. Afterwards both clocks are set alike before the
 * real one returns, so that no difference is left for the next test.
 */
function setClocks(device: string, clinic: string): void {
  const set = (device: string, clinic: string) => {
    vi.useFakeTimers({ now: Date.parse(device), toFake: ["Date"] });
    noteClinicTime(new Response(null, { headers: { date: new Date(clinic).toUTCString() } }));
  };
  set(device, clinic);
  onTestFinished(() => {
    set(clinic, clinic);
    vi.useRealTimers();
  });
}

test.each(["payment", "refund"] as const)(
  "no %s can be dated later than today at the clinic, which goes on at midnight and whatever this device's clock shows",
  async (mode) => {
    const day = (key: string) => document.querySelector<HTMLElement>(`[data-day="2026-03-${key}"]`);
    const isOffered = (key: string) => day(key)?.ariaDisabled !== "true";
    const field = page.getByRole("button", { name: `Time of ${mode}` });

    // In Baghdad it is half past eleven in the evening of the 9th. The device is two days behind.
    setClocks("2026-03-07T20:30:00Z", "2026-03-09T20:30:00Z");
    await open(mode);
    await field.click();
    await expect.poll(() => document.activeElement).toBe(day("09"));
    expect(["07", "09", "10", "11"].map(isOffered)).toEqual([true, true, false, false]);
    await userEvent.keyboard("{ArrowRight}{Enter}");
    // The 10th can take the focus but can't be chosen: after Enter the calendar is still open with
    // the focus on it.
    expect(document.activeElement).toBe(day("10"));

    // One hour later on the device. The clinic stays 48 hours ahead, so there it is now 00:30 on
    // the 10th, and the open calendar must offer that day.
    vi.setSystemTime(Date.parse("2026-03-07T21:30:00Z"));
    await expect.poll(() => isOffered("10")).toBe(true);
    expect(isOffered("11")).toBe(false);
    await page.getByRole("button", { name: "Today" }).click();
    await expect.element(field).toHaveAccessibleName(/Tue, 10 Mar 2026$/);
  },
);

// The device is ten hours ahead, so by its clock 19:30 would be past already. The warning proves
// that the clinic's time is the measure.
test("whoever records last evening's payment, but changes only the time, reads that it is still to come", async () => {
  // At the clinic it is ten in the morning.
  setClocks("2026-03-09T17:00:00Z", "2026-03-09T07:00:00Z");
  await open("payment");
  const warning = page.getByText("This time is still to come. Check the day and the time.");
  const time = document.querySelector("input[type=time]") as HTMLElement;
  await userEvent.fill(time, "19:30");
  await expect.element(warning).toBeVisible();
  await page.getByRole("button", { name: "Time of payment" }).click();
  await page.getByRole("gridcell", { name: "Sun, 8 Mar 2026" }).click();
  await expect.element(warning).not.toBeInTheDocument();
});

test("a dialog that was opened before midnight shows the day on which the payment will be recorded", async () => {
  setClocks("2026-03-09T20:58:00Z", "2026-03-09T20:58:00Z");
  await open("payment");
  const day = page.getByRole("button", { name: "Time of payment" });
  await expect.element(day).toHaveAccessibleName(/Mon, 9 Mar 2026$/);
  // From 23:58 on the 9th to 00:03 on the 10th at the clinic. The event stands for somebody coming
  // back to the page.
  vi.setSystemTime(Date.parse("2026-03-09T21:03:00Z"));
  document.dispatchEvent(new Event("visibilitychange"));
  await expect.element(day).toHaveAccessibleName(/Tue, 10 Mar 2026$/);
  expect(document.querySelector("input[type=time]")).toHaveProperty("value", "00:03");
});
