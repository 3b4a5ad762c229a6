/*
 * Tests the billing section together with the hook that reads for it, without the rest of the
 * page. Each test replaces one or both reads, chooses a patient where a ledger is needed, and
 * compares the text of elements found by their data marks. They cover what is asked, how each read
 * fails by itself, which answers may still be shown after another choice, and how sums are worked
 * out and written.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { BillingItemAggregate, PatientBillingLedger } from "../../../data/records/analytics.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { reloadScreen } from "../../workspace/reads/use-read.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { PatientBilling } from "./PatientBilling.tsx";
import { usePatientBilling } from "./use-patient-billing.ts";

const patients = [
  { id: "ali", fullName: "Ali Hassan", fullNameAr: "" },
  { id: "sara", fullName: "Sara Saad", fullNameAr: "" },
] as Patient[];

/**
 * By default nothing has been paid, so what is charged equals what is owed. `rest` comes last and
 * replaces whole fields: whoever passes totals has to pass all three.
 */
const ledgerOf = (
  outstandingIqd: number,
  rest: Partial<PatientBillingLedger> = {},
): PatientBillingLedger => ({
  overallTotals: { totalChargedIqd: outstandingIqd, totalPaidIqd: 0, outstandingIqd },
  charges: [],
  payments: [],
  ...rest,
});

/**
 * The average is rounded to whole dinars: 1,234,250 for 3 is 411,416.67, so 411,417.
 */
const filling: BillingItemAggregate = {
  ...{ kind: "service", catalogId: "Filling", name: "Filling", nameAr: "" },
  ...{ revenueIqd: 1_234_250, volume: 3, avgPriceIqd: 411_417, chargeCount: 2 },
};

/**
 * Takes the place of the page, with a fixed period and clinician. A retry here reaches only the
 * billing reads.
 */
function Section() {
  const billing = usePatientBilling({ range: "6m", clinician: "me" });
  return <PatientBilling billing={billing} hasComplaint={false} onRetry={billing.retry} />;
}

/**
 * What `db` holds replaces the default reads. The reads in use are returned, so that a test can
 * look at their calls.
 */
async function show(db: object = {}, lang: Lang = "en") {
  const getBillingItemAggregate = vi.fn(async () => [filling]);
  const getPatientBillingLedger = vi.fn(async () => ledgerOf(0));
  const calls = { getBillingItemAggregate, getPatientBillingLedger, ...db };
  await renderStaff(<Section />, { db: { listPatients: async () => patients, ...calls }, lang });
  return calls;
}

async function choose(name: string) {
  await userEvent.fill(page.getByRole("combobox"), name);
  await userEvent.click(page.getByRole("option", { name }));
}

/**
 * Doesn't wait, so it is polled wherever something has yet to appear. It gives an empty list when
 * nothing carries the mark.
 */
const shown = (mark: string) =>
  Array.from(document.querySelectorAll<HTMLElement>(`[data-ah-${mark}]`), (found) => found.textContent);

test("both reads ask for what is chosen, and without a patient nobody's ledger is read", async () => {
  const asked = await show();
  await expect.element(page.getByText("Choose a patient to see their ledger.")).toBeVisible();
  const all = { range: "6m", clinician: "me", paymentStatus: "all" };
  // Compares all calls and not just the last, so a second read of the items would fail here as
  // well.
  expect(asked.getBillingItemAggregate.mock.calls).toEqual([[all]]);
  expect(asked.getPatientBillingLedger).not.toHaveBeenCalled();

  await choose("Ali Hassan");
  await userEvent.click(page.getByRole("button", { name: "Outstanding" }));
  const wanted = { ...all, patient: "ali", paymentStatus: "outstanding" };
  await expect.poll(() => asked.getPatientBillingLedger.mock.lastCall).toEqual([wanted]);
  // The items are narrowed to the patient and the payment status too, not only the ledger.
  expect(asked.getBillingItemAggregate.mock.lastCall).toEqual([wanted]);
});

// Each row gives the part that fails, its read, a mark that must still show and a mark that must
// be missing until the retry.
test.each([
  ["items", "getBillingItemAggregate", "billing-total", "billing-item-agg-row"],
  ["ledger", "getPatientBillingLedger", "billing-item-agg-row", "billing-total"],
])(
  "when the %s can't be read, the rest stays, and a retry brings them",
  async (name, read, rest, missing) => {
    // Looked at on each call, so the same read fails first and succeeds after the retry without
    // being replaced.
    let isDown = true;
    const answer = name === "items" ? [filling] : ledgerOf(0);
    await show({ [read]: async () => (isDown ? Promise.reject(new Error("→ 503")) : answer) });
    await choose("Ali Hassan");
    await expect.poll(() => shown(`${name}-error`)).toHaveLength(1);
    await expect.poll(() => shown(rest)).not.toEqual([]);
    // The part that could be read offers no retry of its own.
    expect(document.querySelectorAll("[role=status] [data-btn]")).toHaveLength(1);
    expect(shown(missing)).toEqual([]);
    isDown = false;
    await userEvent.click(page.getByRole("button", { name: "Try again" }));
    await expect.poll(() => shown(missing)).not.toEqual([]);
    expect(shown(`${name}-error`)).toEqual([]);
  },
);

test("nobody is shown the money of the patient who was chosen before", async () => {
  const answers: Record<string, (ledger: PatientBillingLedger) => void> = {};
  await show({
    getPatientBillingLedger: ({ patient }: { patient: string }) =>
      new Promise((resolve) => {
        // Keeps the latest unanswered read of each patient, so the test decides when and in which
        // order the answers come.
        answers[patient] = resolve;
      }),
  });
  const owed = () => shown("billing-total").at(-1);
  await choose("Ali Hassan");
  await expect.poll(() => answers.ali).toBeDefined();
  answers.ali?.(ledgerOf(5000));
  await expect.poll(owed).toBe("Outstanding5K IQD");

  // Asks for Ali a second time and leaves that open. Without it his only read would be answered
  // already, and the late answer below would do nothing.
  await userEvent.click(page.getByRole("button", { name: "Paid" }));
  await choose("Sara Saad");
  await expect.poll(() => answers.sara).toBeDefined();
  // Sara's ledger is still awaited. Nothing may stand there meanwhile, least of all Ali's 5K.
  expect(owed()).toBeUndefined();
  answers.sara?.(ledgerOf(7000));
  await expect.poll(owed).toBe("Outstanding7K IQD");
  answers.ali?.(ledgerOf(9000));
  // Gives the late answer time to be drawn. Without the wait the check would pass even if the 9K
  // replaced Sara's sum a moment later.
  await new Promise((resolve) => setTimeout(resolve));
  expect(owed()).toBe("Outstanding7K IQD");
});

test("what was paid meanwhile shows when the page is read again, and nothing is lost without a network", async () => {
  let owes = 5000;
  // A sum below 0 stands for a lost network, as fetch reports one with a TypeError.
  const getPatientBillingLedger = async () =>
    owes < 0 ? Promise.reject(new TypeError("no network")) : ledgerOf(owes);
  await show({ getPatientBillingLedger });
  await choose("Ali Hassan");
  const owed = () => shown("billing-total").at(-1);
  await expect.poll(owed).toBe("Outstanding5K IQD");
  owes = 2000;
  reloadScreen();
  await expect.poll(owed).toBe("Outstanding2K IQD");
  owes = -1;
  reloadScreen();
  await expect.poll(() => shown("ledger-error")).toHaveLength(1);
  // The error stands beside the last known sum and doesn't replace it, since patient and filters
  // are the same.
  expect(owed()).toBe("Outstanding2K IQD");
});

test("who has credit on one invoice and debts on another is shown both", async () => {
  // Overall 250 too much was paid, yet 100,000 is still owed on one invoice. The credit is what
  // was paid, less what was charged, plus what is owed: 300,250 − 300,000 + 100,000 = 100,250.
  const overallTotals = { totalChargedIqd: 300_000, totalPaidIqd: 300_250, outstandingIqd: 100_000 };
  await show({ getPatientBillingLedger: async () => ledgerOf(0, { overallTotals }) });
  await choose("Ali Hassan");
  await expect
    .poll(() => shown("billing-total").slice(2))
    .toEqual(["Outstanding100K IQD", "Credit to patient100,250 IQD"]);
});

// An empty list has two meanings. `hasPaid` tells them apart, even where refunds have brought the
// total back to 0. Where it is absent, a paid total of 5000 shows that there were payments.
test.each<[what: string, given: Pick<PatientBillingLedger, "hasPaid">, paidIqd: number, said: string]>([
  ["everything was refunded", { hasPaid: true }, 0, "No payments match these filters."],
  ["nothing was ever paid", { hasPaid: false }, 0, "No payments recorded."],
  ["an earlier version answers", {}, 5000, "No payments match these filters."],
])("where no payment is listed and %s, the owner reads why", async (_what, given, totalPaidIqd, said) => {
  const overallTotals = { totalChargedIqd: 5000, totalPaidIqd, outstandingIqd: 5000 - totalPaidIqd };
  await show({ getPatientBillingLedger: async () => ledgerOf(0, { overallTotals, ...given }) });
  await choose("Ali Hassan");
  await expect.element(page.getByText(/^No payments/)).toHaveTextContent(said);
});

test("sums are exact; discounts and refunds are taken off", async () => {
  const item = { descriptionAr: "", qty: 2 };
  const payment = { recordedAt: "2025-03-09T22:00:00Z", method: "cash" as const };
  // The sums fit together: 1,244,250 less the discount of 10,000 is 1,234,250. Of that 235,250 −
  // 1,250 = 234,000 is paid, which leaves 1,000,250.
  const ledger = ledgerOf(1_000_250, {
    charges: [
      {
        ...{ id: "visit", createdAt: "2025-03-09T22:00:00Z" },
        ...{ grossIqd: 1_234_250, paidIqd: 234_000, balanceIqd: 1_000_250 },
        items: [
          { ...item, id: "1", kind: "service", description: "Crown", lineTotalIqd: 1_244_250 },
          { ...item, id: "2", kind: "discount", description: "Family", lineTotalIqd: 10_000 },
        ],
      },
    ],
    payments: [
      { ...payment, id: "1", direction: "refund", amountIqd: 1250 },
      { ...payment, id: "2", direction: "payment", amountIqd: 235_250 },
    ],
  });
  await show({ getPatientBillingLedger: async () => ledger });
  await choose("Ali Hassan");
  await expect.poll(() => shown("billing-charge-balance")).toEqual(["Balance 1,000,250 IQD"]);
  // The text of neighbouring elements runs together: "Crown × 2" is followed by "1,244,250 IQD".
  // The discount also has a quantity of 2 but shows none, and its positive sum gets a minus.
  expect(shown("billing-item-row")).toEqual(["Crown × 21,244,250 IQD", "Family−10K IQD"]);
  // 22:00 UTC on 9 March is already 10 March where the clinic is, and the clinic's day is the one
  // shown. The refund is stored as a positive sum and gets its minus from the direction.
  expect(shown("billing-payment-row")).toEqual([
    "10/03/2025 · Refund · Cash−1,250 IQD",
    "10/03/2025 · Payment · Cash+235,250 IQD",
  ]);
  // Comes from the item list and not from the ledger, and is just as exact.
  expect(shown("billing-item-revenue")).toEqual(["1,234,250 IQD"]);
});
