/*
 * Follows visits from opening to archiving, mostly through the staff API and partly by calling
 * giveInvoiceNo directly. The API tests act as people with different roles and compare the
 * answers, the list or the stored rows. The archiving test inserts ledger items and payments
 * itself, because its effect on those tables and on the activity log is what it checks. Invoice
 * numbers are tested without requests, as a count kept for each clinic.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { giveInvoiceNo } from "./visits.ts";

/**
 * Accepted as it stands; the refused cases further down start from it. The date has an offset of
 * three hours, so 11:05 comes back as 08:05 in UTC.
 */
const newInvoice = {
  visitType: "follow_up",
  chiefComplaint: "",
  visitDate: "2025-03-09T11:05:00+03:00",
  clinicianId: seats.dentist.id,
};

test("visits are opened, dated, written on and listed newest first", async () => {
  const { as, platform } = openClinic();
  const dentist = as("dentist");
  const path = `/api/staff/patients/${putPatient(platform)}/visits`;

  const first = (await dentist("POST", path, newInvoice)).body;
  // Split at the slashes, the path gives "", api, staff, patients and the id, so index 4 is the
  // patient. invoiceNo is null because opening a visit doesn't give it a number.
  expect(first).toEqual({
    ...newInvoice,
    id: first.id,
    patientId: path.split("/")[4],
    duration: "",
    presentIllness: "",
    focusedHistory: "",
    notes: "",
    referral: "",
    visitDate: "2025-03-09T08:05:00.000Z",
    createdAt: expect.stringMatching(/^2025-03-09T08:00:0/),
    invoiceNo: null,
    fromSharedBooking: false,
  });

  // Makes the second visit later than the first. The list at the end has to show it in front
  // although its visitDate is empty.
  platform.clock.advance(1000);
  const complaint = {
    ...newInvoice,
    visitType: "new_category",
    chiefComplaint: "Broken tooth",
    visitDate: "",
  };
  const second = (await dentist("POST", path, { ...complaint, clientRef: "once" })).body;
  // Sent again with the same clientRef, it opens no further visit; the list at the end has two.
  expect((await dentist("POST", path, { ...complaint, clientRef: "once" })).body).toEqual(second);

  // An empty visitDate takes away the date that the visit was opened with.
  const changes = { notes: "Filled 36", visitDate: "" };
  const changed = await as("reception")("PATCH", `/api/staff/visits/${first.id}`, changes);
  expect(changed.body).toEqual({ ...first, ...changes });
  expect((await dentist("GET", path)).body).toEqual([second, changed.body]);
});

test("a visit that reception adds for nobody is the owner's", async () => {
  const { as, platform } = openClinic();
  const path = `/api/staff/patients/${putPatient(platform)}/visits`;
  // Reception names its own seat as the clinician, and the visit goes to the clinic's owner
  // instead of being refused.
  const { body } = await as("reception")("POST", path, { ...newInvoice, clinicianId: seats.reception.id });
  expect(body.clinicianId).toBe(seats.owner.id);
});

// The blank complaint is refused because of new_category; a follow_up with an empty one is
// accepted above. The undefined visitType overrides the one that spreading newInvoice brings in.
test.each([
  ["a new complaint without one", { ...newInvoice, visitType: "new_category", chiefComplaint: " " }],
  ["no type", { ...newInvoice, visitType: undefined }],
  ["a day for a time", { ...newInvoice, visitDate: "2025-03-09" }],
  ["somebody of another clinic", { ...newInvoice, clinicianId: seats.secondOwner.id }],
])("no visit is opened for %s", async (_name, body) => {
  const { as, platform } = openClinic();
  const path = `/api/staff/patients/${putPatient(platform)}/visits`;
  expect((await as("dentist")("POST", path, body)).status).toBe(400);
  expect((await as("dentist")("GET", path)).body).toEqual([]);
});

test("archiving a visit archives its ledger items and payments too, which only the owner may do", async () => {
  const { as, platform } = openClinic();
  const { store, clock } = platform;
  const patientId = putPatient(platform);
  // The second visit stays and gets the same kinds of rows, to show that archiving doesn't reach
  // past the one visit.
  const [gone, other] = [putVisit(platform, patientId), putVisit(platform, patientId)];
  // Gives number 1, which the activity entry below carries as its ref.
  giveInvoiceNo(platform, gone);
  for (const visitId of [gone, other]) {
    const common = { clinicId: clinics.nakhla.id, visitId };
    // This cost of 2.5 and the amountIqd of 2500 below both appear as "2,500 IQD" in the activity
    // entry, so the cost counts in thousands.
    store.insert("mxItems", {
      ...common,
      id: `item of ${visitId}`,
      kind: "drug",
      name: "Gel",
      cost: 2.5,
      createdAt: clock.iso(),
    });
    store.insert("payments", {
      ...common,
      id: `payment of ${visitId}`,
      patientId,
      kind: "payment",
      amountIqd: 2500,
      method: "cash",
      methodNote: "",
      payer: "",
      recipient: "",
      paidAtISO: clock.iso(),
      createdAtISO: clock.iso(),
    });
  }

  // Refused with a message that names the owner, and without a trace in the activity log, which
  // holds a single entry at the end.
  const refused = await as("reception")("DELETE", `/api/staff/visits/${gone}`);
  expect(refused).toMatchObject({ status: 409, body: { messageEn: expect.stringContaining("owner") } });
  expect((await as("owner")("DELETE", `/api/staff/visits/${gone}`)).status).toBe(200);

  const visits = (await as("dentist")("GET", `/api/staff/patients/${patientId}/visits`)).body;
  expect(visits.map((visit: { id: string }) => visit.id)).toEqual([other]);
  // The rows stay in their tables with archivedAt set. rowid follows the order of insertion, so
  // those of the archived visit come first.
  for (const table of ["mxItems", "payments"]) {
    expect(store.all(`select visitId, archivedAt from ${table} order by rowid`)).toEqual([
      { visitId: gone, archivedAt: expect.any(String) },
      { visitId: other, archivedAt: null },
    ]);
  }
  // The item makes up the total and the payment what was paid, so both go from the same sum to
  // nothing.
  const sum = { before: "2,500 IQD", after: null };
  expect(store.all("select action, actorId, entityType, entityId, ref, changes from activity")).toEqual([
    {
      ...{ action: "visit.archive", actorId: seats.owner.id, entityType: "visit", entityId: gone, ref: "1" },
      changes: { total: sum, paid: sum },
    },
  ]);
  // For a change, an archived visit counts as not found.
  expect((await as("dentist")("PATCH", `/api/staff/visits/${gone}`, { notes: "late" })).status).toBe(404);
});

test("invoice numbers count up for each clinic, and every visit keeps its own", () => {
  const { platform } = openClinic();
  const patientId = putPatient(platform);
  // The cast tells the type checker that mapping three elements gives three ids.
  const [first, second, third] = [1, 2, 3].map(() => putVisit(platform, patientId)) as [
    string,
    string,
    string,
  ];
  const elsewhere = { clinicId: clinics.dhifaf.id };
  // A patient and a visit in the other clinic, whose count starts at 1 whatever the first clinic
  // has used.
  const foreign = putVisit(platform, putPatient(platform, elsewhere), elsewhere);
  expect(giveInvoiceNo(platform, first)).toBe(1);
  expect(giveInvoiceNo(platform, second)).toBe(2);
  expect(giveInvoiceNo(platform, foreign)).toBe(1);
  // A visit that has a number keeps it; null says that no new one was given.
  expect(giveInvoiceNo(platform, first)).toBeNull();
  // The number of an archived invoice is not used again.
  platform.store.update("visits", second, { archivedAt: platform.clock.iso() });
  // 1 and 2 are taken, even though the visit with 2 is archived, so the next number is 3.
  expect(giveInvoiceNo(platform, third)).toBe(3);
});

test("another clinic's patients and visits are not found", async () => {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const visitId = putVisit(platform, patientId);
  const stranger = as("secondOwner");
  // The stranger is an owner too, so it is the clinic and not the role that stops these calls. GET
  // and DELETE have no third element, which leaves body undefined for them.
  for (const [method, path, body] of [
    ["GET", `patients/${patientId}/visits`],
    ["POST", `patients/${patientId}/visits`, newInvoice],
    ["PATCH", `visits/${visitId}`, { notes: "" }],
    ["DELETE", `visits/${visitId}`],
  ] as const) {
    expect((await stranger(method, `/api/staff/${path}`, body)).status, path).toBe(404);
  }
});
