// What a patient's invoices show while payments and charges wait on this device.
import { beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import {
  createInvoicePayment,
  deleteInvoicePayment,
  fetchClinicInvoices,
  fetchPatientInvoices,
} from "../../clinic-data/invoices.ts";
import type { Invoice, MxItem, Payment } from "../../records/billing.ts";
import type { Sent } from "../../requests/fetch-fixture.ts";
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
import { signIn } from "../device/device-fixture.ts";
import { closeConnection } from "../device/scoped-store.ts";
import { cacheGet } from "../device/stored-cache.ts";
import { INVOICES_GROUP, invoicesKey } from "../read-policy.ts";
import { forgetScope, type OfflineScope } from "../scope.ts";
import { drainNow } from "../writes/drain.ts";
import { listAttention, retryAttention } from "../writes/write-queue.ts";
import { subscribeRevalidated } from "./revalidation.ts";

/**
 * The keys of `server.answers` are a method, a space and a path. A test that puts another handler
 * under the same key changes how the clinic answers from then on.
 */
const PAY = "POST /patients/p1/invoices/v1/payments";
const BILL = "POST /visits/v1/mx";

const db = getClinicData();

/** What the clinic has recorded on the one invoice of patient `p1`. */
const recorded: Payment[] = [];
/**
 * Reassigned by `beforeEach` and by a DELETE, so the handlers must read the variable when a
 * request comes and not hold on to one array.
 */
let billed: MxItem[] = [];
/**
 * The id of the line of 50 that `beforeEach` bills. It is another one in each test, and empty
 * until then.
 */
let crown = "";
let scope: OfflineScope;

/**
 * Ids follow the length: the first payment is `s0`, which the deletion tests name. Nothing is
 * taken out of `recorded` within a test, or ids would repeat. `entry` is spread last so that a
 * request's own `kind` wins over the default, and `unshift` keeps the newest payment first.
 */
const record = (entry: Partial<Payment>) => {
  const payment = { id: `s${recorded.length}`, patientId: "p1", visitId: "v1", kind: "payment", ...entry };
  recorded.unshift(payment as Payment);
  return payment;
};

/**
 * Costs are in thousands here, while invoices count in single dinars: a `cost` of 50 is 50,000 on
 * the invoice. Each item brings handlers for its own id, so a change or removal works on any line
 * that was billed, whether by this device or by a colleague.
 */
function bill({ kind = "procedure", name = "", cost = 0, clientRef }: Partial<MxItem>): MxItem {
  const item: MxItem = { id: crypto.randomUUID(), visitId: "v1", kind, name, cost, clientRef };
  billed.push(item);
  // Changes the very object that is in `billed`, so the next invoice and the next ledger have the
  // new cost.
  server.answers[`PATCH /mx/${item.id}`] = (sent) => Response.json(Object.assign(item, bodyOf(sent)));
  server.answers[`DELETE /mx/${item.id}`] = () => {
    billed = billed.filter((other) => other !== item);
    return Response.json({});
  };
  return item;
}

/**
 * Worked out anew from `billed` and `recorded` at each call. With the crown of 50, a payment of
 * 10,000 and a refund of 4,000, it has a total of 50,000, 6,000 paid and 44,000 remaining.
 */
function invoice(): Invoice {
  const paid = recorded.reduce((sum, entry) => sum + signedIqd(entry), 0);
  const lines = billed.map(({ visitId, cost, ...line }) => ({ ...line, costIqd: cost * 1000 }));
  const sums = settle(sumOf(billed), paid);
  return { visitId: "v1", lineCount: lines.length, lines, ...sums, payments: [...recorded] } as never;
}

const sumOf = (items: MxItem[]) => items.reduce((sum, { cost }) => sum + cost * 1000, 0);

// The page is opened first, as it gives the scope, and the handlers must be there before the two
// reads at the end.
beforeEach(async () => {
  scope = await openPage();
  recorded.length = 0;
  billed = [];
  crown = bill({ name: "Crown", cost: 50 }).id;
  Object.assign(server.answers, {
    "GET /patients/p1/invoices": () => Response.json({ invoices: [invoice()] }),
    "GET /patients/p1/mx": () => Response.json({ v1: { procedures: billed, drugs: [] } }),
    [PAY]: (sent: Sent) => Response.json({ payment: record(bodyOf(sent)) }),
    [BILL]: (sent: Sent) => Response.json(bill(bodyOf(sent))),
  });
  // Leaves a copy of the invoices and of the ledger on the device. Without them, a test that cuts
  // the network at once would have nothing to lay its waiting writes on.
  await Promise.all([fetchPatientInvoices("p1"), db.getMx("p1")]);
});

const pay = (amountIqd: number, kind: Payment["kind"] = "payment", more: { paidAtISO?: string } = {}) =>
  createInvoicePayment("p1", "v1", { kind, amountIqd, method: "cash", payer: "", recipient: "", ...more });

/**
 * Paid, remaining and the number of payments. It goes through the same read as the screens, so
 * with a network it may also send what waits.
 */
async function sums() {
  const [shown] = (await fetchPatientInvoices("p1")) ?? [];
  return [shown?.paidIqd, shown?.remainingIqd, shown?.payments.length];
}

test("what colleagues have taken and billed meanwhile counts, beside the payments that wait here", async () => {
  cutNetwork();
  await pay(10_000);
  await pay(4000, "refund");
  expect(await sums()).toEqual([6000, 44_000, 2]);
  record({ amountIqd: 30_000 });
  bill({ name: "Check-up", cost: 10 });
  // Reads are answered again, but payments are not, so both go on waiting beside the clinic's new
  // numbers: 6,000 and 30,000 make 36,000 paid, and 60,000 less that leaves 24,000.
  server.answers[PAY] = noAnswer;
  joinNetwork();
  expect(await sums()).toEqual([36_000, 24_000, 3]);
  // The same sums without a network show that the last answer went into the copy, and that the
  // waiting payments were not counted into it twice.
  cutNetwork();
  expect(await sums()).toEqual([36_000, 24_000, 3]);
});

test("payments keep their order, the newest first, when those that waited are sent", async () => {
  const amounts = async () =>
    (await fetchPatientInvoices("p1"))?.[0]?.payments.map((entry) => entry.amountIqd);
  await pay(1000);
  cutNetwork();
  await pay(2000);
  await pay(3000);
  expect(await amounts()).toEqual([3000, 2000, 1000]);
  joinNetwork();
  // The older payment has to be sent first: `record` puts each new one at the front, so sending
  // 3000 before 2000 would turn the two around.
  expect(await drainNow()).toBe(true);
  expect(await amounts()).toEqual([3000, 2000, 1000]);
});

test("a payment whose answer was lost counts once, however often it is sent", async () => {
  // A request without `before` is recorded and its answer is lost all the same. The clinic ends up
  // with one payment of 10,000, and the device has to see that this is the first of its two:
  // 20,000 paid, neither 10,000 nor 30,000.
  server.answers[PAY] = (sent) => {
    if (!sent.before) record(bodyOf(sent));
    return noAnswer(sent);
  };
  await pay(10_000);
  await pay(10_000);
  expect(recorded).toHaveLength(1);
  expect(await sums()).toEqual([20_000, 30_000, 2]);
});

test("two equal payments for which somebody chose the same minute both count", async () => {
  // The first payment is at the clinic and the second waits, with the same amount, method and
  // time. Taking them for one because these agree would show 10,000.
  const chosen = { paidAtISO: "2025-03-09T09:00:00.000Z" };
  await pay(10_000, "payment", chosen);
  server.answers[PAY] = noAnswer;
  await pay(10_000, "payment", chosen);
  expect(await sums()).toEqual([20_000, 30_000, 2]);
});

test("a payment that waits stays in the sums while the device's store is away", async () => {
  cutNetwork();
  await pay(10_000);
  expect(await sums()).toEqual([10_000, 40_000, 1]);
  const open = vi.spyOn(IDBFactory.prototype, "open").mockImplementation(() => {
    throw new DOMException("blocked", "SecurityError");
  });
  // An open connection would go on working in spite of the mock. Closing it makes the next access
  // open the store again, which then throws.
  closeConnection();
  joinNetwork();
  expect(await sums()).toEqual([10_000, 40_000, 1]);
  await pay(5000);
  expect(await sums()).toEqual([15_000, 35_000, 2]);
  open.mockRestore();
  closeConnection();
  await drainNow();
  expect(await sums()).toEqual([15_000, 35_000, 2]);
  // Both payments reached the clinic, and neither was sent in a way that recorded it twice,
  // although one was made before the store went away and the other while it was gone.
  expect(recorded).toHaveLength(2);
});

test("a refused payment leaves the sums, also while another one waits, and the screen is told", async () => {
  const told = vi.fn();
  const end = subscribeRevalidated(invoicesKey("p1"), told);
  cutNetwork();
  await pay(10_000);
  await pay(5000);
  // This read also matters for what follows: it shows payments that the clinic doesn't have, which
  // makes `tellWhenSent` watch for the patient. Without it, no screen would be told below.
  expect(await sums()).toEqual([15_000, 35_000, 2]);
  server.answers[PAY] = (sent) => (bodyOf(sent).amountIqd === 10_000 ? refuse(409)(sent) : noAnswer(sent));
  await restoreNetwork();
  // The new read starts from a sync listener that nobody here can await, hence the poll. The
  // refused 10,000 is gone and the unanswered 5,000 still counts.
  await expect.poll(() => told.mock.lastCall?.[1].value).toMatchObject([{ paidIqd: 5000 }]);
  end();
  expect(await sums()).toEqual([5000, 45_000, 1]);
});

test("what is answered only after a sign-out is told to no screen, also when the same person is back", async () => {
  const told = vi.fn();
  const end = subscribeRevalidated(invoicesKey("p1"), told);
  cutNetwork();
  await pay(10_000);
  await sums();
  // Holds back the answer to the read that follows the sending, so that the sign-out falls between
  // the question and the answer.
  const late = Promise.withResolvers<Response>();
  const asked = vi.fn(() => late.promise);
  server.answers["GET /patients/p1/invoices"] = asked;
  await restoreNetwork();
  await expect.poll(() => asked).toHaveBeenCalled();
  forgetScope();
  // The same person signs in again, so comparing people or their stores would not notice a change.
  // `tellWhenSent` has to find that the old scope itself is over.
  signIn("sara");
  await db.getSession();
  late.resolve(Response.json({ invoices: [invoice()] }));
  // Time for it to arrive.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(told).not.toHaveBeenCalled();
  end();
});

test("a payment that the clinic has taken or deleted shows even when the network is lost right after it", async () => {
  await pay(10_000);
  cutNetwork();
  expect(await sums()).toEqual([10_000, 40_000, 1]);
  joinNetwork();
  // The handler leaves `recorded` as it is. The zero below can therefore come only from the
  // device's copy, which the deletion has to change itself.
  server.answers["DELETE /patients/p1/invoices/v1/payments?paymentId=s0"] = () => Response.json({ ok: true });
  await deleteInvoicePayment("p1", "v1", "s0");
  cutNetwork();
  expect(await sums()).toEqual([0, 50_000, 0]);
});

/**
 * Reads the stored copy directly, with no request and without laying waiting writes over it, so it
 * tells what was really kept.
 */
async function keptInvoices() {
  const copy = await cacheGet(scope, INVOICES_GROUP, invoicesKey("p1"));
  return copy?.value as Invoice[] | undefined;
}

/** The invoice's sum, and how many lines it has. The ledger has the same. */
async function charged() {
  const [shown] = (await fetchPatientInvoices("p1")) ?? [];
  const { v1 } = await db.getMx("p1");
  const items = [...(v1?.procedures ?? []), ...(v1?.drugs ?? [])];
  expect([shown?.totalIqd, shown?.lineCount]).toEqual([sumOf(items), items.length]);
  expect(shown?.lines).toHaveLength(items.length);
  expect(shown?.remainingIqd).toBe(sumOf(items) - (shown?.paidIqd ?? 0));
  return [shown?.totalIqd, shown?.lineCount];
}

test("lines that were added, changed or removed here count at once, before and after they are sent", async () => {
  cutNetwork();
  const filling = await db.addMxItem("v1", "procedure", { name: "Filling", cost: 30 });
  await db.addMxItem("v1", "drug", { name: "Ibuprofen", cost: 2.5 });
  await pay(10_000);
  // The crown's 50, the filling's 30 and 2.5 for the drug make 82,500. With the filling at 40 and
  // the crown at 60 it is 102,500, and without the crown 42,500.
  expect(await charged()).toEqual([82_500, 3]);
  // The filling still waits, so its id is one that this device gave. The change has to find the
  // line by that id, and later reach the clinic's item under the clinic's own id.
  await db.updateMxItem(filling.id, { cost: 40 });
  await db.updateMxItem(crown, { cost: 60 });
  expect(await charged()).toEqual([102_500, 3]);
  await db.removeMxItem(crown);
  expect(await charged()).toEqual([42_500, 2]);
  await restoreNetwork();
  cutNetwork();
  expect(await charged()).toEqual([42_500, 2]);
  joinNetwork();
  expect(await charged()).toEqual([42_500, 2]);
  expect(sumOf(billed)).toBe(42_500);
});

test("a line that the clinic has just taken counts even when the network is lost right after it", async () => {
  const { id } = await db.addMxItem("v1", "procedure", { name: "Filling", cost: 30 });
  await db.updateMxItem(crown, { cost: 60 });
  cutNetwork();
  const invoices = () => fetchPatientInvoices("p1");
  // Polled because the copy of the invoices may follow the writes a little later. The crown's 60
  // and the filling's 30 make 90,000.
  await expect.poll(invoices).toMatchObject([{ totalIqd: 90_000, lines: [{ id: crown }, { id }] }]);
});

test("lines that colleagues have billed meanwhile count, and a line whose answer was lost counts once", async () => {
  server.answers[BILL] = (sent) => {
    if (!sent.before) bill(bodyOf(sent));
    return noAnswer(sent);
  };
  const filling = await db.addMxItem("v1", "procedure", { name: "Crown", cost: 50 });
  await db.addMxItem("v1", "procedure", { name: "Crown", cost: 50 });
  // The crown from `beforeEach` and the first addition, whose answer was lost. The second addition
  // waits here, so three lines have the same name and cost, and these can't tell which one the
  // clinic has.
  expect(billed).toHaveLength(2);
  expect(await charged()).toEqual([150_000, 3]);
  bill({ name: "Check-up", cost: 10 });
  expect(await charged()).toEqual([160_000, 4]);
  // The id is still the one the device gave before the answer was lost. The change must meet that
  // one line: 160,000 becomes 180,000, and its removal leaves 110,000.
  expect(await db.updateMxItem(filling.id, { cost: 70 })).toMatchObject({ name: "Crown", cost: 70 });
  expect(await charged()).toEqual([180_000, 4]);
  await db.removeMxItem(filling.id);
  expect(await charged()).toEqual([110_000, 3]);
});

test("a refused line leaves the sums, also while another one waits", async () => {
  cutNetwork();
  await db.addMxItem("v1", "procedure", { name: "Filling", cost: 30 });
  await db.addMxItem("v1", "procedure", { name: "Check-up", cost: 10 });
  await db.updateMxItem(crown, { cost: 60 });
  expect(await charged()).toEqual([100_000, 3]);
  // Refuses the filling by its cost, while the check-up gets no answer and keeps waiting. What is
  // left is the crown's 60 and the check-up's 10.
  server.answers[BILL] = (sent) => (bodyOf(sent).cost === 30 ? refuse(404)(sent) : noAnswer(sent));
  await restoreNetwork();
  cutNetwork();
  expect(await charged()).toEqual([70_000, 2]);
  joinNetwork();
  expect(await charged()).toEqual([70_000, 2]);
  cutNetwork();
  const [refused] = await listAttention();
  // Puts the refused line back among the waiting ones. As the network is cut, it can't be sent or
  // refused again before the sums are read: 70,000 and 30,000.
  await retryAttention(refused?.id ?? "");
  expect(await charged()).toEqual([100_000, 3]);
});

// The writes are functions because this table is built before `beforeEach` runs, when `crown` is
// still empty. They read it when they are called.
test.each([
  ["change", "PATCH", () => db.updateMxItem(crown, { cost: 60 })],
  ["removal", "DELETE", () => db.removeMxItem(crown)],
])("a refused %s of a line leaves the ledger too", async (_what, method, write) => {
  cutNetwork();
  await write();
  server.answers[`${method} /mx/${crown}`] = refuse(403);
  await restoreNetwork();
  cutNetwork();
  expect(await charged()).toEqual([50_000, 1]);
});

/** The clinic answers the read as it would have before `meanwhile`. */
async function readDuring<Value>(
  path: string,
  read: () => Promise<Value>,
  meanwhile: () => Promise<unknown>,
) {
  const slow = Promise.withResolvers<Response>();
  const asked = Promise.withResolvers<void>();
  const answerNow = server.answers[path] as (sent: Sent) => Response;
  // Made before `meanwhile` runs. `Response.json` writes the text at once, so later changes to
  // `billed` or `recorded` can't get into it.
  const old = answerNow({} as Sent);
  server.answers[path] = () => {
    // Only the first request is held back. Any further read of the same path during `meanwhile`
    // gets a current answer instead of waiting for `slow` forever.
    server.answers[path] = answerNow;
    asked.resolve();
    return slow.promise;
  };
  const value = read();
  // The request must be on its way before `meanwhile` starts, or the write would simply come
  // before the read.
  await asked.promise;
  await meanwhile();
  slow.resolve(old);
  return value;
}

test("a line that begins to wait, or is refused, while the ledger is read counts rightly", async () => {
  server.answers[BILL] = noAnswer;
  const add = () => db.addMxItem("v1", "procedure", { name: "Filling", cost: 30 });
  const ledgerDuring = async (meanwhile: () => Promise<unknown>) => {
    const { v1 } = await readDuring("GET /patients/p1/mx", () => db.getMx("p1"), meanwhile);
    return sumOf(v1?.procedures ?? []);
  };
  // The held answer has just the crown, so the filling's 30 has to be laid on it from what waits
  // by the time the answer arrives, not from what waited when the read began.
  expect(await ledgerDuring(add)).toBe(80_000);
  server.answers[BILL] = refuse(404);
  expect(await ledgerDuring(drainNow)).toBe(50_000);
  cutNetwork();
  expect(await charged()).toEqual([50_000, 1]);
});

test("a line that was read from the clinic before the answer to it was lost counts once", async () => {
  const lost = Promise.withResolvers<Response>();
  const stored = Promise.withResolvers<void>();
  server.answers[BILL] = (sent) => {
    if (sent.before) return noAnswer(sent);
    bill(bodyOf(sent));
    stored.resolve();
    return lost.promise;
  };
  // Not awaited, as it can't finish before `lost` is settled below. The clinic has the line by
  // then, and the device doesn't know it yet.
  const added = db.addMxItem("v1", "procedure", { name: "Filling", cost: 30 });
  await stored.promise;
  // The crown and one filling. Counting the line both from the clinic's answer and from the
  // addition that is still under way would give 110,000.
  expect(await charged()).toEqual([80_000, 2]);
  // What `fetch` throws when the connection breaks, so the addition turns into one without an
  // answer after its line has already been read.
  lost.reject(new TypeError("Failed to fetch"));
  await added;
  expect(await charged()).toEqual([80_000, 2]);
  cutNetwork();
  expect(await charged()).toEqual([80_000, 2]);
});

test("an answer from before a payment, a deletion or a charge does not replace what the device has since", async () => {
  async function slowly(write: () => Promise<unknown>) {
    const read = () => fetchPatientInvoices("p1");
    await readDuring("GET /patients/p1/invoices", read, async () => {
      // No clinic answers within the same millisecond.
      const askedAt = Date.now();
      // Moves the clock on, so that the write gets a later time than the question and the order of
      // the two can be told.
      await vi.waitUntil(() => Date.now() > askedAt, { interval: 1 });
      await write();
    });
    // Shows what was kept rather than what the late answer said: with the network cut, the read
    // has to come from the device.
    cutNetwork();
    const [shown] = (await fetchPatientInvoices("p1")) ?? [];
    joinNetwork();
    return [shown?.totalIqd, shown?.paidIqd];
  }
  expect(await slowly(() => pay(10_000))).toEqual([50_000, 10_000]);
  const change = async () => {
    await db.updateMxItem(crown, { cost: 60 });
    // The changed line has to be in the copy before the old answer is let go, or this would not
    // test whether that answer replaces it.
    await expect.poll(async () => (await keptInvoices())?.[0]?.totalIqd).toBe(60_000);
  };
  expect(await slowly(change)).toEqual([60_000, 10_000]);
  server.answers["DELETE /patients/p1/invoices/v1/payments?paymentId=s0"] = () => Response.json({ ok: true });
  expect(await slowly(() => deleteInvoicePayment("p1", "v1", "s0"))).toEqual([60_000, 0]);
});

test("the clinic's list has the same sums as the patient's invoices", async () => {
  // The list's rows have sums but no payments, as `undefined` is left out of JSON. Whether the
  // 10,000 is already counted in a row can be learned only from the patient's own invoices.
  const row = () => ({ ...invoice(), payments: undefined, patientId: "p1" });
  const other = { visitId: "v2", patientId: "p2", totalIqd: 1_000_000, paidIqd: 1 };
  const answer = () => ({ invoices: [row(), other], matched: 2, filteredTotalIqd: 1_050_000 });
  server.answers["GET /invoices"] = () => Response.json(answer());
  // The clinic has the first of the two payments already, and the list alone doesn't tell.
  server.answers[PAY] = (sent) => {
    if (!sent.before) record(bodyOf(sent));
    return noAnswer(sent);
  };
  await pay(10_000);
  await pay(5000);
  const list = await fetchClinicInvoices();
  expect(list).toMatchObject({ invoices: [{ paidIqd: 15_000, remainingIqd: 35_000 }, other], matched: 2 });
  await db.updateMxItem(crown, { cost: 70 });
  // The clinic goes on saying 1,050,000. The crown's rise from 50 to 70 has to be added to it
  // here, while the row of `p2` stays untouched.
  expect(await fetchClinicInvoices()).toMatchObject({
    invoices: [{ totalIqd: 70_000, paidIqd: 15_000, remainingIqd: 55_000, lineCount: 1 }, other],
    filteredTotalIqd: 1_070_000,
  });
});

test("an invoice whose first payment waits here isn't counted as unpaid", async () => {
  const rows = [invoice(), { ...invoice(), visitId: "v2" }].map((row) => ({ ...row, patientId: "p1" }));
  // Two rows of 300 matches, so the count of 41 can't be worked out again from the rows. It has to
  // go down by one for `v1`, which now has a payment, while `v2` still has none.
  server.answers["GET /invoices"] = () => Response.json({ invoices: rows, matched: 300, attentionCount: 41 });
  expect(await fetchClinicInvoices()).toMatchObject({ attentionCount: 41 });
  server.answers[PAY] = noAnswer;
  await pay(10_000);
  expect(await fetchClinicInvoices()).toMatchObject({ attentionCount: 40 });
});

test("a payment that was sent later is in the copy, even when nobody has read the invoice since", async () => {
  cutNetwork();
  await pay(10_000);
  await restoreNetwork();
  // Cut before any read, so the 10,000 can't have come with a new answer of the clinic: sending
  // the payment has to put it into the copy.
  cutNetwork();
  expect(await sums()).toEqual([10_000, 40_000, 1]);
});
