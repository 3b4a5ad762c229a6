/*
 * Tests the receipt of one payment or refund, and the list of payments under a printed invoice, in
 * a browser with prepared server answers. Before each test the patient, an invoice with four
 * entries and the letterhead get their usual answers. A test that needs another state replaces an
 * answer, either before it opens the receipt or while the receipt is open, as when a colleague
 * changes the payments. The invoices are built from their entries, so the sums agree with the
 * list. What stands on the sheet is found by its `data-receipt-` marks.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { getClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import { cutNetwork, openPage, refuse, server } from "../../../../data/offline/clinic-fixture.ts";
import { markUnreachable } from "../../../../data/offline/sync-status.ts";
import type { Invoice, Payment } from "../../../../data/records/billing.ts";
import { pressIfThere } from "../../../../kit/press-fixture.ts";
import type { Lang } from "../../../../shell/boot/language.ts";
import { renderStaff } from "../../../workspace/staff-fixture.tsx";
import { PaymentReceipt } from "./PaymentReceipt.tsx";
import { PaymentsPaperFooter } from "./PaymentsPaperFooter.tsx";

/**
 * `hour` is in UTC, and `fields` come last so that they win over the usual values. `createdAtISO`
 * is the same for all unless given, so only `paidAtISO` tells the entries apart in time.
 */
const entry = (id: string, amountIqd: number, hour: number, fields: Partial<Payment> = {}): Payment => ({
  ...{ id, visitId: "v1", patientId: "p1", kind: "payment", amountIqd, method: "cash", methodNote: "" },
  ...{ payer: "Sara", recipient: "Zainab", createdAtISO: "2026-03-10T07:00:00Z", recordedBy: null },
  ...{ paidAtISO: `2026-03-09T${String(hour).padStart(2, "0")}:00:00Z`, ...fields },
});

const invoiceOf = (payments: Payment[], totalIqd = 1_234_500): Invoice => {
  // A refund counts against the sum: 4,500 + 234,500 − 10,000 + 1,005,500 = 1,234,500, which is
  // the usual total, so nothing remains.
  const paidIqd = payments.reduce(
    (sum, { kind, amountIqd }) => sum + (kind === "refund" ? -1 : 1) * amountIqd,
    0,
  );
  return {
    ...{ visitId: "v1", invoiceNo: 7, dateISO: "2026-03-09T07:00:00Z", lineCount: 1, lines: [] },
    ...{ totalIqd, paidIqd, remainingIqd: totalIqd - paidIqd, payments },
  };
};

/**
 * Listed out of order: by the hour they are first, second, back, last. A receipt that took its
 * place from the list would fail.
 */
const PAYMENTS = [
  entry("last", 4_500, 12),
  entry("first", 234_500, 7),
  entry("back", 10_000, 11, { kind: "refund", payer: "Zainab", recipient: "Sara" }),
  entry("second", 1_005_500, 9, { method: "mixed", methodNote: "half by card" }),
];

const open = (entryId: string, lang: Lang = "en") =>
  renderStaff(<PaymentReceipt patientId="p1" visitId="v1" entryId={entryId} onClose={() => {}} />, {
    ...{ lang, db: getClinicData() },
  });

const print = page.getByRole("button", { name: "Print receipt" });
/**
 * Doesn't wait, so a test first waits for something visible. It gives undefined when the mark
 * isn't on the sheet.
 */
const textOf = (mark: string) =>
  document.querySelector(`[data-receipt-sheet] [data-receipt-${mark}]`)?.textContent;
const isSaid = (text: string) => expect.element(page.getByText(text)).toBeVisible();

// Puts these three answers back, since several tests replace them.
beforeEach(async () => {
  await openPage();
  server.answers["GET /patients/p1"] = () =>
    Response.json({ id: "p1", fullName: "Sara Ali", fullNameAr: "" });
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices: [invoiceOf(PAYMENTS)] });
  server.answers["GET /rx-brand"] = () => Response.json({ name: "Nakhla Dental" });
});

// Of 1,234,500, the first entry leaves 1,000,000. The second brings the paid sum to 1,240,000,
// which is 5,500 too much. The refund of 10,000 makes that 4,500 too little, and the last payment
// settles it.
test.each([
  ["first", "Entry 1 of 4", "234,500 IQD", "234,500 IQD", "Remaining", "1,000,000 IQD"],
  ["second", "Entry 2 of 4", "1,005,500 IQD", "1,240,000 IQD", "Credit to patient", "5,500 IQD"],
  ["back", "Entry 3 of 4", "− 10,000 IQD", "1,230,000 IQD", "Remaining", "4,500 IQD"],
  ["last", "Entry 4 of 4", "4,500 IQD", "1,234,500 IQD", "Invoice settled in full", "0 IQD"],
])(
  "the %s entry has its place by time, and the sums after it",
  async (id, place, amount, paid, word, left) => {
    await open(id);
    await isSaid(place);
    await isSaid(word);
    expect([textOf("amount"), textOf("paid-to-date"), textOf("remaining")]).toEqual([amount, paid, left]);
    // The tick stands only where nothing remains, though the invoice as a whole is settled in all
    // four cases.
    expect(textOf("settled") !== undefined).toBe(id === "last");
    await isSaid(id === "back" ? "Refunded by" : "Paid by");
    await expect.element(print).toBeEnabled();
  },
);

test("what was paid for treatments that are free now is a credit, not a debt", async () => {
  // The total is 0 and 30,000 was paid, so −30,000 remains. It is shown as a credit without the
  // sign.
  const invoices = [invoiceOf([entry("first", 30_000, 7)], 0)];
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices });
  await open("first");
  await isSaid("Credit to patient");
  expect(textOf("remaining")).toBe("30,000 IQD");
});

// A written recipient wins. Without one, a payment gets the clinician's name and a refund the
// patient's. If the patient has no name either, the line stays empty.
test.each([
  ["payment", { recipient: "Omar" }, "Omar"],
  ["payment", { recipient: "" }, "Dr. Zainab Karim"],
  ["refund", { recipient: "Sara’s father" }, "Sara’s father"],
  ["refund", { recipient: "" }, "Sara Ali"],
  ["refund", { recipient: "", isUnnamed: true }, ""],
] as const)("for a %s (%o) the line “Received by” is for “%s”", async (kind, given, signed) => {
  const { recipient, isUnnamed } = { isUnnamed: false, ...given };
  const payments = [entry("first", 30_000, 7), entry("last", 10_000, 8, { kind, recipient })];
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices: [invoiceOf(payments)] });
  if (isUnnamed) server.answers["GET /patients/p1"] = () => Response.json({ id: "p1", fullName: "" });
  await open("last");
  await expect.element(print).toBeEnabled();
  const foot = document.querySelector("[data-receipt-sheet] footer p");
  expect(foot?.textContent).toBe(signed);
  // Also without a name the line keeps its height, so there is room to sign by hand.
  expect(foot?.getBoundingClientRect().height).toBeGreaterThan(15);
});

test("a receipt has the clinic's time, wherever the device is", async () => {
  await open("first");
  // The entry was paid at 07:00 UTC, which is 10:00 at the clinic.
  await isSaid("09/03/2026 · 10:00");
});

test("an unreadable receipt can be tried again and isn't told as missing", async () => {
  const read = server.answers["GET /patients/p1/invoices"];
  server.answers["GET /patients/p1/invoices"] = refuse(500);
  await open("first");
  await isSaid("Could not load the receipt.");
  await expect.element(print).toBeDisabled();
  // The answer must be back before the press, since "Try again" reads at once.
  Object.assign(server.answers, { "GET /patients/p1/invoices": read });
  await page.getByRole("button", { name: "Try again" }).click();
  await isSaid("Entry 1 of 4");
  await expect.element(print).toBeEnabled();
});

test("an entry that was deleted meanwhile can't be printed", async () => {
  // No entry has this id. The invoices are read well, so this is a missing entry and not a failed
  // read.
  await open("deleted");
  await isSaid("This entry could not be found.");
  await expect.element(print).toBeDisabled();
});

// 100,000 at 06:00 comes before the first entry, so its paid sum grows from 234,500 to 334,500.
test.each([
  ["paid more before it", [entry("earlier", 100_000, 6), ...PAYMENTS], "334,500 IQD"],
  ["deleted it", [], undefined],
])(
  "when a colleague has %s since the receipt was opened, none is printed that is no longer true",
  async (_, payments, paid) => {
    await open("first");
    await expect.element(print).toBeEnabled();
    // Changed only after the button is enabled: the open receipt still has the old sums, and just
    // a new read at the press can find the others.
    server.answers["GET /patients/p1/invoices"] = () =>
      Response.json({ invoices: [invoiceOf([...payments])] });
    const printed: unknown[] = [];
    // Notes the sum on the sheet at the moment of printing, which is what would be on paper.
    vi.spyOn(window, "print").mockImplementation(() => void printed.push(textOf("paid-to-date")));
    await print.click();
    if (!paid) await isSaid("This entry could not be found.");
    // Waits for the end of the press. Otherwise the empty list could be compared before a late
    // print is noted.
    await expect.element(print).toHaveAttribute("aria-busy", "false");
    expect(printed).toEqual(paid ? [paid] : []);
  },
);

test("a receipt that was seen before is printed without a network too", async () => {
  // Opened once with a network, so that there is something to show without one.
  const before = await open("first");
  await expect.element(print).toBeEnabled();
  await before.unmount();
  cutNetwork();
  markUnreachable();
  const printPage = vi.spyOn(window, "print").mockImplementation(() => {});
  await open("first");
  await print.click();
  // Printing comes some time after the click, so the count is polled.
  await expect.poll(() => printPage.mock.calls.length).toBe(1);
});

// At 12 there is no extra row. From 13 on, one more row counts the rest; Arabic has forms of its
// own for two and for three.
test.each([
  [12, "en", ""],
  [13, "en", "and 1 more entry"],
  [14, "ar", "وعمليتان أخريان"],
  [15, "ar", "و3 عمليات أخرى"],
] as const)("of %i payments an invoice lists the first twelve (%s)", async (count, lang, more) => {
  // The total given below is the sum of these, so the invoice is settled however many rows are
  // left out.
  const payments = Array.from({ length: count }, (_, place) => entry(`${place}`, 1_000, 7));
  const { container } = await renderStaff(
    <PaymentsPaperFooter invoice={invoiceOf(payments, count * 1_000)} />,
    {
      lang,
    },
  );
  const rows = [...container.querySelectorAll("tbody tr")].map((row) => row.textContent);
  expect(rows).toHaveLength(more ? 13 : 12);
  if (more) expect(rows.at(-1)).toBe(more);
  expect(container.querySelector("[data-inv-paper-settled]")).not.toBeNull();
});

test("a paper whose letterhead couldn't be read says what it lacks, and gets it at the next attempt", async () => {
  server.answers["GET /rx-brand"] = refuse(500);
  await open("first");
  await isSaid("The clinic’s letterhead couldn’t be read. This paper has no address, phone number or logo.");
  // The letterhead is answered from now on, so the next attempt fills in the address and the
  // notice goes away.
  server.answers["GET /rx-brand"] = () =>
    Response.json({ name: "Nakhla Dental", addressEn: "River Street 4" });
  pressIfThere(page.getByRole("button", { name: "Retry" }));
  await isSaid("River Street 4");
  await expect.element(page.getByText(/letterhead/)).not.toBeInTheDocument();
});
