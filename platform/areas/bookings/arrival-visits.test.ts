/*
 * Follows the visit that belongs to a booking through arrival, referral, change of file and the
 * taking back of an arrival. Most tests start from openDay, which gives one patient with a booking
 * and helpers that share a clinic and its clock. The helpers that arrive and refer move that clock
 * first, because the code under test compares times to tell which visit belongs to which arrival.
 * Expectations name people instead of seat ids, and lists of visits start with the newest.
 */
import { expect, test } from "vitest";
import type { Reservation } from "../../../src/data/records/bookings.ts";
import type { Visit } from "../../../src/data/records/patients.ts";
import { type Ask, openClinic, type Person } from "../../clinic-fixture.ts";
import { putBooking, putPatient } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

const path = (id: string, step: string) => `/api/staff/reservations/${id}/${step}`;

/**
 * A booking that any dentist may take. Its visit is kept under the clinic's owner and marked
 * fromSharedBooking.
 */
const POOL = { assignedClinicianId: null, shared: true };
const to = (person: Person) => ({ assignedClinicianId: seats[person].id, shared: false });

/**
 * Turns a seat id back into the person's key, so that a failed comparison reads "secure" and not
 * an id.
 */
const personOf = (seatId?: string) => Object.entries(seats).find(([, { id }]) => id === seatId)?.[0];

/** One patient and their booking of today. */
function openDay(given = {}) {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const patientId = putPatient(platform);
  const book = (row = {}) => putBooking(platform, { patientId, chiefComplaint: "Pain", ...row });
  const id = book(given);
  const reception = as("reception");
  const visits = async (): Promise<Visit[]> =>
    (await reception("GET", `/api/staff/patients/${patientId}/visits`)).body;
  const bill = (visitId: string, ask: Ask = reception) =>
    ask("POST", `/api/staff/visits/${visitId}/mx`, { kind: "procedure", name: "Filling", cost: 25 });
  const arrive = (booking = id) => {
    // Without this minute, two arrivals could have the same arrivedAt. A visit is recognised as
    // another arrival's by that time too, so the wrong one might be passed over.
    platform.clock.advance(60_000);
    return reception("POST", path(booking, "arrive"));
  };
  const refer = async (clinician: object): Promise<Reservation> => {
    platform.clock.advance(1);
    return (await reception("PATCH", `/api/staff/reservations/${id}`, clinician)).body;
  };
  /** In thousands of dinars, by the clinic's figures. */
  const earned = async (person: Person): Promise<number> => {
    const { body } = await as("owner")("GET", `/api/staff/analytics/bundle?clinician=${seats[person].id}`);
    return body.analytics.kpis.revenue.value;
  };
  return { ...clinic, patientId, book, id, reception, visits, arrive, bill, refer, earned };
}

test("a waiting patient who is given to a colleague takes the visit along, and the figures give the bill to whoever treated them", async () => {
  const { platform, visits, arrive, bill, refer, earned } = openDay();
  await arrive();
  // The visit is empty in the first three steps and follows for that reason. It is billed only
  // while it is in the pool, and then follows the last step because it is marked as shared, in
  // spite of the bill.
  for (const [clinician, whose, isShared] of [
    [to("secure"), "secure", false],
    [to("dentist"), "dentist", false],
    [POOL, "owner", true],
    // Any dentist may take it from there, with its bill.
    [to("secure"), "secure", false],
  ] as const) {
    expect(await refer(clinician)).not.toHaveProperty("visitStaysWith");
    const [visit] = (await visits()) as [Visit];
    expect([personOf(visit.clinicianId), visit.fromSharedBooking]).toEqual([whose, isShared]);
    if (isShared) await bill(visit.id);
  }
  expect([await earned("dentist"), await earned("secure")]).toEqual([0, 25]);
  // A visit that follows by itself isn't logged as an edit; only one that staff hand over with
  // withVisit is.
  expect(platform.store.all("select 1 from activity where action = 'visit.edit'")).toEqual([]);
});

test("what is written and billed stays with the first dentist until staff hand it over, and only that is logged", async () => {
  const { id, platform, visits, arrive, bill, refer, earned } = openDay();
  await arrive();
  const [visit] = (await visits()) as [Visit];
  await bill(visit.id);
  const staysWithDentist = { visitStaysWith: seats.dentist.id };
  // The second sending has the same clientRef and changes nothing, but its answer must still say
  // with whom the visit stays. A device that lost the first answer would otherwise not learn of
  // it.
  const toSecure = { ...to("secure"), clientRef: "r1" };
  expect(await refer(toSecure)).toMatchObject({ ...to("secure"), ...staysWithDentist });
  // The answer was lost.
  expect(await refer(toSecure)).toMatchObject(staysWithDentist);
  // A billed visit doesn't go to the pool by itself. A pool booking counts as the owner's here,
  // which differs from the dentist who has the visit.
  expect(await refer(POOL)).toMatchObject(staysWithDentist);
  expect(await refer(to("dentist"))).not.toHaveProperty("visitStaysWith");
  expect(await refer(to("secure"))).toMatchObject(staysWithDentist);
  expect([await earned("dentist"), await earned("secure")]).toEqual([25, 0]);

  // The booking is with this colleague already, so the request moves only the visit. The repeated
  // clientRef must not add a second entry to the log.
  const handOver = { ...to("secure"), withVisit: true, clientRef: "r2" };
  for (const _twice of [1, 2]) expect(await refer(handOver)).not.toHaveProperty("visitStaysWith");
  expect([await earned("dentist"), await earned("secure")]).toEqual([0, 25]);
  expect(await refer(to("owner"))).toMatchObject({ visitStaysWith: seats.secure.id });
  // Both in one request.
  await refer({ ...POOL, withVisit: true });
  const entries = platform.store.all(
    "select action, entityId, ref, changes from activity where action in ('booking.reassign', 'visit.edit') order by rowid",
  );
  const booking = { action: "booking.reassign", entityId: id, ref: null, changes: null };
  // The ref is the visit's invoice number as text. This is the first bill of a new clinic, hence
  // "1".
  const handedOver = (before: string, after: string) => ({
    ...{ action: "visit.edit", entityId: visit.id, ref: "1" },
    changes: { dentist: { before, after } },
  });
  const nameOf = ({ fullName, fullNameAr }: { fullName: string; fullNameAr: string }) =>
    `${fullNameAr} · ${fullName}`;
  // Four reassignments come first: to the colleague, the pool, the dentist and the colleague
  // again. The repeated request adds none. The hand-over logs only the visit, then come the owner
  // and the pool, and the visit's move to the pool is last.
  expect(entries).toEqual([
    ...[booking, booking, booking, booking],
    handedOver(nameOf(seats.dentist), nameOf(seats.secure)),
    ...[booking, booking],
    handedOver(nameOf(seats.secure), "shared"),
  ]);
});

test("a visit that a dentist had begun before the arrival stays theirs, and what staff hand over stays handed over", async () => {
  const { id, patientId, as, reception, visits, arrive, refer } = openDay();
  const whose = async () => (await visits()).map(({ clinicianId }) => personOf(clinicianId));
  // Begun by a dentist and not by reception, so the visit doesn't follow the booking although
  // nothing is written in it.
  await as("dentist")("POST", `/api/staff/patients/${patientId}/visits`, { visitType: "follow_up" });
  await arrive();
  expect(await refer(to("secure"))).toMatchObject({ visitStaysWith: seats.dentist.id });
  expect(await whose()).toEqual(["dentist"]);
  // The hand-over also writes the new dentist into what is remembered from before the arrival.
  await refer({ ...to("secure"), withVisit: true });
  expect(await whose()).toEqual(["secure"]);
  // Taking back the arrival restores the remembered state. Had the hand-over changed only the
  // visit, the first dentist would return here.
  expect((await reception("POST", path(id, "unarrive"))).status).toBe(200);
  expect(await whose()).toEqual(["secure"]);
});

test("a booking that has no visit can be given to a colleague: before the arrival, and before its patient has a file", async () => {
  const { book, reception, visits, arrive, refer } = openDay();
  // Before the arrival there is no visit to move, so withVisit has no effect and the visit is
  // opened for the colleague later.
  expect(await refer({ ...to("secure"), withVisit: true })).toMatchObject(to("secure"));
  await arrive();
  const stranger = book({ patientId: null, name: "Huda Salim", nameAr: "" });
  // Without a file there is nowhere to keep a visit. It is opened when the booking is linked to
  // one, for the dentist whom the booking has by then.
  expect((await arrive(stranger)).body.visit).toBeNull();
  const { body } = await reception("PATCH", `/api/staff/reservations/${stranger}`, to("secure"));
  expect(body).toMatchObject(to("secure"));
  const { patient } = (await reception("POST", path(stranger, "link-chart"), { isNew: true })).body;
  const theirs = (await reception("GET", `/api/staff/patients/${patient.id}/visits`)).body;
  expect([...(await visits()), ...theirs].map(({ clinicianId }) => personOf(clinicianId))).toEqual([
    "secure",
    "secure",
  ]);
});

test("what reception has billed before the arrival belongs to whoever sees the patient now, until the arrival is taken back", async () => {
  const { id, patientId, book, reception, visits, arrive, bill, refer } = openDay(to("secure"));
  const whose = async () =>
    (await visits()).map(({ clinicianId, fromSharedBooking }) => [personOf(clinicianId), fromSharedBooking]);
  const add = async () => {
    const visit = { visitType: "follow_up", clinicianId: seats.dentist.id };
    const { body } = await reception("POST", `/api/staff/patients/${patientId}/visits`, visit);
    await bill(body.id);
  };
  await add();
  // Somebody sees them a second time that day.
  await add();
  // Nobody at the desk is a dentist who could receive a patient of the pool, so its visit falls to
  // the owner.
  const shared = book(POOL);
  for (const [booking, theirs] of [
    [id, ["secure", false]],
    [shared, ["owner", true]],
  ] as const) {
    await arrive(booking);
    // Of the two billed visits, the arrival takes over the one added first, which is last in the
    // list. The other stays with the dentist.
    expect(await whose()).toEqual([["dentist", false], theirs]);
    await reception("POST", path(booking, "unarrive"));
    // What was billed before the clinic heard of the arrival doesn't block taking it back. The
    // visit gets its former dentist again, so the second round starts from the same state as the
    // first.
    expect(await whose()).toEqual([
      ["dentist", false],
      ["dentist", false],
    ]);
  }
  await arrive();
  // Once billed, a visit that reception added no longer follows by itself, although an empty one
  // would.
  expect(await refer(to("owner"))).toMatchObject({ visitStaysWith: seats.secure.id });
});

test("what reception has billed stays with the patient's dentist when somebody takes another patient's booking for theirs", async () => {
  const { platform, patientId: sara, book, reception, visits, arrive, bill } = openDay();
  const visit = { visitType: "follow_up", clinicianId: seats.dentist.id };
  await bill((await reception("POST", `/api/staff/patients/${sara}/visits`, visit)).body.id);
  const huda = putPatient(platform, { fullName: "Huda Ali", fullNameAr: "" });
  // This booking has no file yet, so its arrival opens no visit. The first link then takes over
  // the visit that reception has billed.
  const hudas = book({ ...to("secure"), patientId: null, name: "Huda", nameAr: "", mobilePhone: "" });
  const whose = async () => (await visits()).map(({ clinicianId }) => personOf(clinicianId));
  await arrive(hudas);
  await reception("POST", path(hudas, "link-chart"), { patientId: sara });
  expect(await whose()).toEqual(["secure"]);
  await reception("POST", path(hudas, "link-chart"), { patientId: huda, instead: sara });
  // The bill keeps the visit in the first file, but the dentist came from the other patient's
  // booking and is put back to the one from before.
  expect(await whose()).toEqual(["dentist"]);
  // It was her after all.
  await reception("POST", path(hudas, "link-chart"), { patientId: sara, instead: huda });
  // The visit kept the time of the arrival when the booking left, and by that time it is found
  // again and given the booking's dentist.
  expect(await whose()).toEqual(["secure"]);
});

test("an empty visit that reception has added goes to the colleague to whom the patient is referred", async () => {
  const { patientId, reception, visits, arrive, refer } = openDay();
  await reception("POST", `/api/staff/patients/${patientId}/visits`, { visitType: "follow_up" });
  await arrive();
  // Unlike a visit that a dentist began, this one is reception's and empty, so it moves without
  // withVisit.
  expect(await refer(to("secure"))).not.toHaveProperty("visitStaysWith");
  expect((await visits()).map(({ clinicianId }) => personOf(clinicianId))).toEqual(["secure"]);
});

// The visit is left alone only when the booking names another dentist and was made after the visit
// began. If one of the two is missing, the arrival takes the visit over, and its dentist keeps it.
test.each<[string, object, number, string[]]>([
  [
    "booked with a colleague after it, so the colleague has a visit of their own",
    to("secure"),
    1,
    ["secure", "owner"],
  ],
  ["booked with a colleague before it", to("secure"), -1, ["owner"]],
  ["booked with its dentist", to("owner"), 1, ["owner"]],
  ["booked with any dentist", POOL, 1, ["owner"]],
])(
  "a visit that a dentist began stays theirs when the patient arrives, %s",
  async (_, whom, minutes, whose) => {
    const { patientId, platform, as, book, visits, arrive } = openDay();
    await as("owner")("POST", `/api/staff/patients/${patientId}/visits`, { visitType: "follow_up" });
    // If the visit begins at 10:00, the booking is made at 10:01 or at 9:59. That order alone
    // separates the first two cases.
    const createdAt = new Date(platform.clock.now() + minutes * 60_000).toISOString();
    platform.clock.advance(60_000);
    await arrive(book({ ...whom, createdAt }));
    expect((await visits()).map(({ clinicianId }) => personOf(clinicianId))).toEqual(whose);
  },
);

test("an arrival that waited on a device can be taken back, whatever was billed in the visit before the clinic heard of it", async () => {
  const { id, platform, as, patientId, reception, visits, bill } = openDay();
  const pressedAt = platform.clock.iso();
  platform.clock.advance(60_000);
  await as("dentist")("POST", `/api/staff/patients/${patientId}/visits`, { visitType: "follow_up" });
  const [begun] = (await visits()) as [Visit];
  await bill(begun.id);
  const prescribed = await as("dentist")("POST", "/api/staff/regimens", { patientId, drugName: "Ibuprofen" });
  expect(prescribed.status).toBe(200);
  platform.clock.advance(60_000);
  // The arrival carries the earlier time at which it was pressed, and the visit takes that as its
  // date. The clinic also remembers when it heard of the arrival, here two minutes after the
  // press.
  const arrival = await reception("POST", path(id, "arrive"), { pressedAt });
  expect(arrival.body.visit).toMatchObject({ id: begun.id, visitDate: pressedAt });
  // The bill and the prescription are later than the press but earlier than the moment the clinic
  // heard of it. Counting from the press would block this.
  expect((await reception("POST", path(id, "unarrive"))).body).toMatchObject({ status: "booked" });
  await reception("POST", path(id, "arrive"), { pressedAt });
  platform.clock.advance(1);
  await bill(begun.id);
  // This bill was made a millisecond after the clinic heard of the second arrival, so it counts.
  // Money is named before a prescription or a note.
  expect((await reception("POST", path(id, "unarrive"))).body).toMatchObject({ blockedBy: "mx_items" });
});

test.each([
  ["another patient's file", { patientId: "huda" }],
  ["none", { name: "Mazin", isSamePatient: false }],
])(
  "a bill that stays behind doesn't say why somebody else came, when the booking gets %s",
  async (_, change) => {
    // Pairs what a dentist had begun with what must be left after the booking moves away. Without
    // a begun visit the copied complaint is emptied. An empty follow-up gets its own type back,
    // which the booking had changed. "Crown" was written by staff, so the arrival left it and its
    // type alone from the start.
    for (const [begunAs, left] of [
      [null, { visitType: "new_category", chiefComplaint: "" }],
      [{ visitType: "follow_up" }, { visitType: "follow_up", chiefComplaint: "" }],
      [
        { visitType: "new_category", chiefComplaint: "Crown" },
        { visitType: "new_category", chiefComplaint: "Crown" },
      ],
    ] as const) {
      const { id, as, platform, patientId: sara, reception, visits, arrive, bill } = openDay();
      const huda = putPatient(platform, { fullName: "Huda Ali", fullNameAr: "" });
      if (begunAs) await as("dentist")("POST", `/api/staff/patients/${sara}/visits`, begunAs);
      const { visit } = (await arrive()).body;
      // The bill is what keeps the visit in this file; an empty one would go along or be removed.
      await bill(visit.id);
      // Only the presence of a name decides the path. The patientId in the other case is a mere
      // label, and the real id of the second file is sent instead.
      if ("name" in change) await reception("PATCH", `/api/staff/reservations/${id}`, change);
      else await reception("POST", path(id, "link-chart"), { patientId: huda, instead: sara });
      expect(await visits()).toMatchObject([{ id: visit.id, visitDate: visit.visitDate, ...left }]);
      // It was her after all.
      await reception("POST", path(id, "link-chart"), {
        patientId: sara,
        instead: "name" in change ? null : huda,
      });
      // The visit was read before it was billed, and the bill has given it an invoice number
      // since. Everything else must be as it was right after the arrival.
      const { invoiceNo: _, ...whole } = visit;
      expect(await visits()).toMatchObject([whole]);
    }
  },
);
