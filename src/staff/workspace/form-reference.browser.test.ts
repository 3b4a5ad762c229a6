// What the clinic has when an answer gets lost and somebody saves the same form again.
import { beforeEach, expect, test } from "vitest";
import type { PaymentAnswer } from "../../data/api/invoice-payment.ts";
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import {
  addCommsDurable,
  addPatientDurable,
  reportInventoryUsageDurable,
} from "../../data/clinic-data/durable-writes.ts";
import { createInvoicePayment } from "../../data/clinic-data/invoices.ts";
import { createPatientFilter } from "../../data/clinic-data/patient-filters.ts";
import { bodyOf, openPage, restoreNetwork, server, writes } from "../../data/offline/clinic-fixture.ts";
import { json } from "../../data/requests/fetch-fixture.ts";
import { newFormReference } from "./form-reference.ts";

const db = getClinicData();

beforeEach(async () => {
  await openPage();
});

type Ref = { clientRef: string };
/**
 * createInvoicePayment reports a failure as a value, but `save` of a form reference notices one
 * only when the promise rejects. Without this throw, the 502 would count as a finished save and
 * end the reference.
 */
const paid = (answer: PaymentAnswer) => {
  if (!answer.ok) throw new Error(`${answer.error} → ${answer.httpStatus}`);
  return answer.payment;
};
const cash = { kind: "payment", amountIqd: 25_000, method: "cash", payer: "", recipient: "" } as const;
const ali = { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" } as const;
const booking = {
  ...{
    patientId: "p1",
    name: "Ali",
    mobilePhone: "",
    sex: "male" as const,
    chiefComplaint: "",
    duration: "",
  },
  ...{ slotStart: "2025-03-09T08:00:00.000Z", slotMinutes: 30, assignedClinicianId: null, shared: true },
  visitIntent: "follow_up" as const,
};

// Each row gives the path that the request goes to and the call that has to carry the form's
// `clientRef` all the way there. A writer that dropped it would break the counts below.
test.each<[string, string, (form: Ref) => Promise<unknown>]>([
  ["booking", "/reservations", (form) => db.addReservation({ ...booking, ...form })],
  [
    "visit",
    "/patients/p1/visits",
    (form) => db.addVisit("p1", { visitType: "follow_up", clinicianId: "a", ...form }),
  ],
  ["prescription", "/regimens", (form) => db.addRegimen("p1", { drugName: "Ibuprofen", ...form })],
  ["piece of advice", "/advice", (form) => db.addAdvice("p1", { kind: "routine", ...form })],
  ["note", "/patients/p1/annotations", (form) => db.addAnnotation("p1", "Hello", "private", form)],
  [
    "treatment",
    "/visits/v1/mx",
    (form) => db.addMxItem("v1", "procedure", { name: "Filling", cost: 25, ...form }),
  ],
  [
    "payment",
    "/patients/p1/invoices/v1/payments",
    async (form) => paid(await createInvoicePayment("p1", "v1", { ...cash, ...form })),
  ],
  ["reply to a patient", "/patients/p1/queries/answer", (form) => db.answerQuery("p1", "Yes", null, form)],
  ["patient", "/patients", (form) => addPatientDurable(db, { ...ali, ...form })],
  ["message", "/comms", (form) => addCommsDurable(db, { body: "Hello", ...form })],
  [
    "stock use",
    "/inventory/usage",
    (form) => reportInventoryUsageDurable(db, { itemId: "i1", units: 1, ...form }),
  ],
  [
    "saved filter",
    "/patient-filters",
    (form) => createPatientFilter({ label: "a", keywords: ["a"], sectionKey: null, ...form }),
  ],
])(
  "a %s whose answer was lost is made once, and an equal one of the next form is made too",
  async (_, path, create) => {
    // What the clinic has made, by reference. Its size is the number of records, however many
    // requests came.
    const made = new Map<string, object>();
    let isLost = true;
    // A known reference gets its old record back, and a new one gets the next number as its id.
    // The record is stored before the 502 goes out, so the work is done although the answer is
    // lost.
    server.answers[`POST ${path}`] = (sent) => {
      const { clientRef } = bodyOf(sent);
      const record = made.get(clientRef) ?? { id: `${made.size + 1}` };
      made.set(clientRef, record);
      // a gateway's answer, after the clinic has done the work
      if (isLost) return json({}, 502);
      // The writers read the new record from different places in the answer, so it stands at the
      // top level and also under `payment` and `filter`.
      return json({ ...record, payment: record, filter: record });
    };
    const form = newFormReference();
    // A lost answer becomes null, which stands for a form that is still open and can be saved
    // again.
    const save = () =>
      form.save({}, async (fields) => ({ id: "", ...((await create(fields)) as object) })).catch(() => null);
    const first = await save();
    isLost = false;
    // A first save that did return a record has ended its reference. Saving again would then make
    // a second record before the count of one is checked.
    if (!first) await save();
    await restoreNetwork();
    // Proves that the request was repeated. With a single request, one record would say nothing
    // about the reference.
    expect(writes().length).toBeGreaterThan(1);
    expect(made.size).toBe(1);
    // The same form with equal content, but the successful save has emptied its list of attempts.
    // A new reference goes out, and the clinic makes record 2.
    await save();
    expect(made.size).toBe(2);
  },
);
