/*
 * Bills patients through the staff API as the owner, then checks that invoices, patient ledgers
 * and analytics give the same sums. The accounts returned by keepAccounts are the yardstick: the
 * function passed to it does the posting, and the answers read afterwards are held against its
 * sums. One test compares the answers with each other, the other moves the clock past the end of a
 * month between two rounds of billing.
 */
import { expect, test } from "vitest";
import type { BillingItemAggregate, PatientBillingLedger } from "../../../src/data/records/analytics.ts";
import type { ClinicInvoiceRow, Invoice } from "../../../src/data/records/billing.ts";
import { fmtExactMoney, fmtIqd } from "../../../src/data/tables/money.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { keepAccounts, sum } from "../../money-fixture.ts";

test("after many payments, refunds and discounts, all answers about money agree", async () => {
  const { as } = openClinic();
  const owner = as("owner");
  // Checking the status at each post makes a refused one fail here, and not later as a sum that
  // doesn't fit.
  const accounts = await keepAccounts(async (path, body) => {
    const answer = await owner("POST", `/api/staff${path}`, body);
    expect(answer.status).toBe(200);
    return answer.body;
  });
  const read = async (path: string) => (await owner("GET", `/api/staff${path}`)).body;
  const list: { invoices: ClinicInvoiceRow[]; filteredTotalIqd: number } = await read("/invoices");

  // Credit on one invoice doesn't lower the debt on another: remainders of 500 and -200 owe 500,
  // not 300.
  const sumsOf = (invoices: Pick<Invoice, "totalIqd" | "paidIqd" | "remainingIqd">[]) => ({
    chargedIqd: sum(invoices.map(({ totalIqd }) => totalIqd)),
    paidIqd: sum(invoices.map(({ paidIqd }) => paidIqd)),
    owedIqd: sum(invoices.map(({ remainingIqd }) => Math.max(0, remainingIqd))),
  });
  for (const { id, fullName, ...sums } of accounts) {
    const ofPatient: { invoices: Invoice[] } = await read(`/patients/${id}/invoices`);
    expect(sumsOf(ofPatient.invoices)).toEqual(sums);
    expect(sumsOf(list.invoices.filter(({ patientId }) => patientId === id))).toEqual(sums);

    const ledger: PatientBillingLedger = await read(`/analytics/billing/patient?patient=${id}`);
    expect(ledger.overallTotals).toEqual({
      totalChargedIqd: sums.chargedIqd,
      totalPaidIqd: sums.paidIqd,
      outstandingIqd: sums.owedIqd,
    });
    // The ledger lists a refund as a positive amount and tells it apart by direction, so 10,000
    // paid and 3,000 refunded must give 7,000.
    const entries = ledger.payments.map(({ direction, amountIqd }) =>
      direction === "refund" ? -amountIqd : amountIqd,
    );
    expect(sum(entries)).toBe(sums.paidIqd);
  }

  const billed = sum(accounts.map(({ chargedIqd }) => chargedIqd));
  expect(list.filteredTotalIqd).toBe(billed);
  const { kpis, byProcedure } = (await read("/analytics/bundle")).analytics;
  expect(kpis.revenue.value).toBe(billed / 1000);
  // The items leave discounts out, while the report shows them as a row of their own. With
  // fillings of 100,000 and 90,000 billed, the report's rows are 100 and -10, in thousands.
  const [fillings]: BillingItemAggregate[] = await read("/analytics/billing/items");
  expect(byProcedure).toMatchObject([
    { key: "Filling", amount: (fillings?.revenueIqd ?? 0) / 1000 },
    { key: "Discount", amount: (billed - (fillings?.revenueIqd ?? 0)) / 1000 },
  ]);
});

test("a month that has ended keeps the revenue of its invoices, to the dinar", async () => {
  // It is the last evening of March in Baghdad, then the first night of April.
  const { platform, as } = openClinic({ startAt: "2025-03-31T19:00:00.000Z" });
  const billAll = async () => {
    const owner = as("owner");
    const accounts = await keepAccounts(
      async (path, body) => (await owner("POST", `/api/staff${path}`, body)).body,
    );
    return sum(accounts.map(({ chargedIqd }) => chargedIqd));
  };
  const billedIqd = await billAll();
  // Three hours turn 22:00 on 31 March into 01:00 on 1 April in Baghdad, while it is still 31
  // March in UTC. Months cut by UTC would put the second round into March and fail the test.
  platform.clock.advance(3 * 3_600_000);
  await billAll();
  const read = async (path: string) => (await as("owner")("GET", `/api/staff${path}`)).body;
  // The list takes days and the report a month, so both requests must span the same March.
  const { filteredTotalIqd } = await read("/invoices?from=2025-03-01&to=2025-03-31");
  expect(filteredTotalIqd).toBe(billedIqd);
  const { kpis } = (await read("/analytics/bundle?months=2025-03")).analytics;
  expect(fmtExactMoney("en", kpis.revenue.value)).toBe(fmtIqd(billedIqd, false));
});
