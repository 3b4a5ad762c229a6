// What a patient's invoices show while payments wait on this device.
import { beforeEach, expect, test, vi } from "vitest";
import {
  createInvoicePayment,
  deleteInvoicePayment,
  fetchClinicInvoices,
  fetchPatientInvoices,
} from "../../clinic-data/invoices.ts";
import type { Invoice, Payment } from "../../records/billing.ts";
import { settle, signedIqd } from "../../tables/settlement.ts";
import {
  bodyOf,
  cutNetwork,
  joinNetwork,
  noAnswer,
  openPage,
  refuse,
  restoreNetwork,
  server,
} from "../clinic-fixture.ts";
import { invoicesKey } from "../read-policy.ts";
import { subscribeRevalidated } from "./revalidation.ts";

const PAY = "POST /patients/p1/invoices/v1/payments";

/** What the clinic has recorded on the one invoice of patient `p1`. */
const recorded: Payment[] = [];
let totalIqd = 0;

const record = (entry: Partial<Payment>) => {
  // The length is read before the payment is added, so the first one is `s0`. What was sent comes
  // last and wins over the defaults.
  const payment = { id: `s${recorded.length}`, patientId: "p1", visitId: "v1", kind: "payment", ...entry };
  recorded.unshift(payment as Payment);
  return payment;
};

function invoice(): Invoice {
  // Refunds count with the opposite sign, so the sums follow from the recorded payments each time
  // and can't drift from them.
  const paid = recorded.reduce((sum, entry) => sum + signedIqd(entry), 0);
  return { visitId: "v1", ...settle(totalIqd, paid), payments: [...recorded] } as unknown as Invoice;
}

beforeEach(async () => {
  await openPage();
  recorded.length = 0;
  totalIqd = 50_000;
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices: [invoice()] });
  server.answers[PAY] = (sent) => Response.json({ payment: record(bodyOf(sent)) });
  // This read leaves a copy on the device, which the tests that cut the network at once depend on.
  await fetchPatientInvoices("p1");
});

const pay = (amountIqd: number, kind: Payment["kind"] = "payment") =>
  createInvoicePayment("p1", "v1", { kind, amountIqd, method: "cash", payer: "", recipient: "" });

/**
 * Gives what is paid, what remains and how many payments are listed, in this order.
 */
async function sums() {
  const [shown] = (await fetchPatientInvoices("p1")) ?? [];
  return [shown?.paidIqd, shown?.remainingIqd, shown?.payments.length];
}

test("what colleagues have taken and billed meanwhile counts, beside the payments that wait here", async () => {
  cutNetwork();
  await pay(10_000);
  await pay(4000, "refund");
  // 10,000 less the refund of 4,000 is 6,000 paid, and 50,000 less 6,000 remains.
  expect(await sums()).toEqual([6000, 44_000, 2]);
  record({ amountIqd: 30_000 });
  totalIqd = 60_000;
  // Reads are answered again but payments aren't, so both entries go on waiting while the invoice
  // is fresh.
  server.answers[PAY] = noAnswer;
  joinNetwork();
  // The colleague's 30,000 and the 6,000 from here make 36,000, and 60,000 less that is 24,000.
  expect(await sums()).toEqual([36_000, 24_000, 3]);
  cutNetwork();
  // The copy has the colleague's payment and the new total by now. The waiting entries are added
  // to it once more, not twice.
  expect(await sums()).toEqual([36_000, 24_000, 3]);
});

test("a payment whose answer was lost counts once, however often it is sent", async () => {
  server.answers[PAY] = (sent) => {
    // The clinic records a payment only the first time it is sent, though no attempt gets an
    // answer.
    if (!sent.before) record(bodyOf(sent));
    return noAnswer(sent);
  };
  await pay(10_000);
  await pay(10_000);
  expect(recorded).toHaveLength(1);
  // The first payment is both recorded and waiting, and the second only waits. Counted by place
  // that would be 30,000, but the first is one payment, so 20,000 is right.
  expect(await sums()).toEqual([20_000, 30_000, 2]);
});

test("a refused payment leaves the sums, also while another one waits, and the screen is told", async () => {
  const told = vi.fn();
  const end = subscribeRevalidated(invoicesKey("p1"), told);
  cutNetwork();
  await pay(10_000);
  await pay(5000);
  expect(await sums()).toEqual([15_000, 35_000, 2]);
  // The 10,000 is refused for good, while the 5,000 gets no answer and stays in the queue.
  server.answers[PAY] = (sent) => (bodyOf(sent).amountIqd === 10_000 ? refuse(409)(sent) : noAnswer(sent));
  await restoreNetwork();
  // The screen is told without asking again, and what it is told still includes the payment that
  // waits.
  await expect.poll(() => told.mock.lastCall?.[1].value).toMatchObject([{ paidIqd: 5000 }]);
  end();
  expect(await sums()).toEqual([5000, 45_000, 1]);
});

test("a payment that the clinic has taken or deleted shows even when the network is lost right after it", async () => {
  await pay(10_000);
  cutNetwork();
  expect(await sums()).toEqual([10_000, 40_000, 1]);
  joinNetwork();
  // The payment is `s0`, as nothing was recorded before it. This answer leaves `recorded` as it
  // is, so the sums of zero below come from the device's copy and not from another read.
  server.answers["DELETE /patients/p1/invoices/v1/payments?paymentId=s0"] = () => Response.json({ ok: true });
  await deleteInvoicePayment("p1", "v1", "s0");
  cutNetwork();
  expect(await sums()).toEqual([0, 50_000, 0]);
});

test("the clinic's list has the same sums as the patient's invoices", async () => {
  // A row of the clinic's list comes without its payments, so they can't be compared with those
  // that wait.
  const row = () => ({ ...invoice(), payments: undefined, patientId: "p1" });
  const other = { visitId: "v2", patientId: "p2", paidIqd: 1 };
  server.answers["GET /invoices"] = () => Response.json({ invoices: [row(), other], matched: 2 });
  // The clinic has the first of the two payments already, and the list alone doesn't tell.
  server.answers[PAY] = (sent) => {
    if (!sent.before) record(bodyOf(sent));
    return noAnswer(sent);
  };
  await pay(10_000);
  await pay(5000);
  const list = await fetchClinicInvoices();
  // The row says 10,000 already, and 10,000 and 5,000 wait. The sum is 15,000 and not 25,000, and
  // the other patient's row stays as it was.
  expect(list).toMatchObject({ invoices: [{ paidIqd: 15_000, remainingIqd: 35_000 }, other], matched: 2 });
});

test("a payment that was sent later is in the copy, even when nobody has read the invoice since", async () => {
  cutNetwork();
  await pay(10_000);
  await restoreNetwork();
  cutNetwork();
  // This is the first read since the payment was sent, and the network is gone, so sending alone
  // must have put it into the copy.
  expect(await sums()).toEqual([10_000, 40_000, 1]);
});
