/*
 * Records, refunds and deletes payments through the staff routes, then reads the invoice again to
 * see what its sums became. `openInvoice` prepares a new clinic for each test, with a single visit
 * billed at 80,000 IQD, and returns helpers bound to that visit. Amounts here are whole dinars,
 * unlike the cost of a ledger item, which is sent in thousands. What matters throughout is that
 * refused, repeated and deleted entries leave the paid sum right.
 */
import { expect, test } from "vitest";
import type { Invoice } from "../../../src/data/records/billing.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient, putVisit } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

/**
 * `pay` lays its argument over this, so `pay({})` pays 50,000 and `pay({ kind: "refund" })` gives
 * 50,000 back. There is no `clientRef`, so two such calls make two entries.
 */
const cash = { kind: "payment", amountIqd: 50_000, method: "cash", payer: "Sara", recipient: "Zainab" };

async function openInvoice() {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const visitId = putVisit(platform, patientId);
  const reception = as("reception");
  // This item gives the visit its invoice number 1, which the log entries below carry as `ref`.
  await reception("POST", `/api/staff/visits/${visitId}/mx`, { kind: "procedure", name: "Crown", cost: 80 });
  const path = `/api/staff/patients/${patientId}/invoices`;
  const pay = (entry: object) => reception("POST", `${path}/${visitId}/payments`, { ...cash, ...entry });
  // Read anew at each call, so a test sees the sums of that moment. The patient has one visit,
  // hence the first invoice.
  const invoice = async (): Promise<Invoice> => (await reception("GET", path)).body.invoices[0];
  // Leaves out the entry that the Crown wrote when it gave the invoice its number.
  const actions = () =>
    platform.store
      .all<{ action: string }>("select * from activity order by rowid")
      .filter(({ action }) => action.startsWith("payment"));
  return { as, platform, patientId, visitId, path, pay, invoice, actions };
}

test("payments and refunds are recorded, summed and listed, the latest first", async () => {
  const { patientId, visitId, pay, invoice, actions } = await openInvoice();
  // Noon at +03:00 is stored as 09:00 UTC. It lies a day before the platform's clock, and a past
  // time is kept.
  const paid = (await pay({ clientRef: "a", paidAtISO: "2025-03-08T12:00:00+03:00" })).body.payment;
  expect(paid).toEqual({
    ...cash,
    id: paid.id,
    visitId,
    patientId,
    methodNote: "",
    paidAtISO: "2025-03-08T09:00:00.000Z",
    createdAtISO: expect.stringMatching(/^2025-03-09T08:00:0/),
    recordedBy: seats.reception.id,
    clientRef: "a",
  });
  // Sent without a time, so it gets the moment of recording.
  const refund = (await pay({ kind: "refund", amountIqd: 20_000 })).body.payment;
  expect(refund.paidAtISO).toBe(refund.createdAtISO);
  // 50,000 less 20,000 is 30,000 paid, which leaves 50,000 of 80,000.
  expect(await invoice()).toMatchObject({
    totalIqd: 80_000,
    paidIqd: 30_000,
    remainingIqd: 50_000,
    payments: [refund, paid],
  });
  expect(actions()).toMatchObject([
    { action: "payment.create", entityType: "patient_payment", entityId: paid.id, ref: "1" },
    { action: "payment.refund", entityType: "patient_payment", entityId: refund.id, ref: "1" },
  ]);
});

test("a payment can't lie ahead: a time from a desk whose clock is fast is the platform's own", async () => {
  const { platform, pay } = await openInvoice();
  const timeOf = async (paidAtISO: string) => (await pay({ paidAtISO })).body.payment;
  // The platform's clock stands at about 08:00 UTC, so this is half an hour ago and stays.
  const early = await timeOf("2025-03-09T07:30:00.000Z");
  expect(early.paidAtISO).toBe("2025-03-09T07:30:00.000Z");
  // 3,600,000 milliseconds are one hour ahead. The payment is accepted, but its time is replaced.
  const late = await timeOf(new Date(platform.clock.now() + 3_600_000).toISOString());
  expect(late.paidAtISO).toBe(late.createdAtISO);
});

test("a refund that is sent again returns the recorded one, even if it would not be possible any more", async () => {
  const { pay, invoice } = await openInvoice();
  await pay({});
  const refund = { kind: "refund", clientRef: "once" };
  const first = await pay(refund);
  expect(first.status).toBe(200);
  // After the first refund nothing is left to give back. The repeat succeeds because its
  // `clientRef` is known, before the limit on refunds could count.
  expect(await pay(refund)).toMatchObject({ status: 200, body: first.body });
  expect((await invoice()).paidIqd).toBe(0);
  // Without that `clientRef` even a single dinar is too much.
  expect((await pay({ kind: "refund", amountIqd: 1 })).status).toBe(409);
});

// Each row has a name, the fields that differ from a good payment, the status and a pattern. The
// pattern wants a piece of the Arabic sentence and after it a piece of the English one.
test.each<[string, object, number, RegExp]>([
  [
    "a refund above what is paid now",
    { kind: "refund", amountIqd: 50_001 },
    409,
    /المدفوع.*A refund cannot exceed/,
  ],
  [
    "a mixed payment without its split",
    { method: "mixed", methodNote: " " },
    400,
    /المختلط.*mixed-payment split/,
  ],
  ["nothing", { amountIqd: 0 }, 400, /مبلغ.*whole amount/],
  ["part of a dinar", { amountIqd: 0.5 }, 400, /مبلغ.*whole amount/],
  ["more than a billion", { amountIqd: 1_000_000_001 }, 400, /مبلغ.*whole amount/],
  ["a name too long", { payer: "x".repeat(121) }, 400, /اسم.*payer's name/],
  ["a time that is none", { paidAtISO: "yesterday" }, 400, /وقت.*time/],
])("refused with a message in both languages: %s", async (_name, entry, status, sentence) => {
  const { pay, invoice } = await openInvoice();
  // This payment is the 50,000 that the refund of 50,001 exceeds by one dinar.
  await pay({});
  const refused = await pay(entry);
  expect(refused.status).toBe(status);
  const { error, messageAr, messageEn } = refused.body;
  expect(`${messageAr} ${messageEn}`).toMatch(sentence);
  expect(error).toBe(`${messageAr} · ${messageEn}`);
  // Just the payment from the start is there, so the refused entry was not stored.
  expect((await invoice()).payments).toHaveLength(1);
});

test("a payment belongs to a live invoice of that patient and clinic", async () => {
  const { as, platform, patientId, visitId, pay } = await openInvoice();
  const other = putPatient(platform);
  // First the right clinic with the wrong patient, then the right patient from the wrong clinic.
  // Each must fail by itself.
  for (const [person, patient] of [
    ["reception", other],
    ["secondOwner", patientId],
  ] as const) {
    const path = `/api/staff/patients/${patient}/invoices/${visitId}/payments`;
    const refused = await as(person)("POST", path, cash);
    expect(refused.status).toBe(404);
    expect(refused.body.error).toMatch(/الفاتورة.*invoice/);
  }
  // Once its visit is deleted, the invoice takes no payments either.
  await as("reception")("DELETE", `/api/staff/visits/${visitId}`);
  expect((await pay({})).status).toBe(404);
});

test("an entry that the owner deletes leaves the sums but stays in the activity log", async () => {
  const { as, path, visitId, pay, invoice, actions } = await openInvoice();
  const { id } = (await pay({ clientRef: "once" })).body.payment;
  const entry = `${path}/${visitId}/payments?paymentId=${id}`;
  // The dentist fails on the role with 403. The second owner has the role, but finds no such
  // payment in that clinic.
  expect((await as("dentist")("DELETE", entry)).status).toBe(403);
  expect((await as("secondOwner")("DELETE", entry)).status).toBe(404);
  expect((await as("owner")("DELETE", entry)).status).toBe(200);
  // A repeated deletion succeeds as well, but the log below has one deletion and nothing after it.
  expect((await as("owner")("DELETE", entry)).status).toBe(200);
  expect(await invoice()).toMatchObject({ paidIqd: 0, payments: [] });
  const [, deleted, ...more] = actions();
  // The time is written in the clinic's zone: 08:00 UTC reads 11:00. The empty note leaves no gap
  // between the other parts.
  expect(deleted).toMatchObject({
    action: "payment.delete",
    actorId: seats.owner.id,
    entityId: id,
    ref: "1",
    changes: { payment: { before: "50,000 IQD · cash · Sara → Zainab · 09/03/2025 · 11:00", after: null } },
  });
  expect(more).toEqual([]);
  // The device never got the answer, and sends the payment again.
  expect((await pay({ clientRef: "once" })).body.payment.id).toBe(id);
  // The deleted payment was found by its `clientRef` and answered, but neither revived nor
  // recorded a second time.
  expect((await invoice()).paidIqd).toBe(0);
});

test("a payment stays while more would be refunded than was paid without it", async () => {
  const { as, path, visitId, pay, invoice } = await openInvoice();
  const [first, second] = [(await pay({})).body.payment, (await pay({})).body.payment];
  // 100,000 paid less 60,000 leaves 40,000. Without the first payment, 50,000 would stand against
  // a refund of 60,000.
  const refund = (await pay({ kind: "refund", amountIqd: 60_000 })).body.payment;
  const remove = ({ id }: { id: string }) =>
    as("owner")("DELETE", `${path}/${visitId}/payments?paymentId=${id}`);
  const refused = await remove(first);
  expect(refused.status).toBe(409);
  expect(refused.body.error).toMatch(/الاسترداد.*refund/);
  expect((await invoice()).paidIqd).toBe(40_000);
  // The order matters: once the refund is gone, both payments can go, and the sum falls from
  // 100,000 to 50,000 and then to 0.
  for (const [entry, left] of [
    [refund, 100_000],
    [first, 50_000],
    [second, 0],
  ]) {
    expect((await remove(entry)).status).toBe(200);
    expect((await invoice()).paidIqd).toBe(left);
  }
});
