/*
 * Exercises the arrival flow of bookings over the staff API: marking a patient as arrived, taking
 * that back, moving or canceling the booking, and linking a patient file to it. Each test opens
 * its own clinic, puts patients and bookings into the store directly, and then sends requests
 * through functions that `as(role)` returns. Results are read back through the API, or from the
 * store where tables such as `patientAlerts` or `activity` matter. Time comes from
 * `platform.clock`, so the order of presses, writes and clock advances is part of what is tested.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { expect, onTestFinished, test } from "vitest";
import type { ArrivalResult } from "../../../src/data/records/bookings.ts";
import type { Visit } from "../../../src/data/records/patients.ts";
import { dayKeyInTz } from "../../../src/data/tables/clinic-days.ts";
import { nameOfOtherFile, withNewName } from "../../../src/data/tables/name-on-file.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { storeFile } from "../../core/store.ts";
import { putBooking, putPatient } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { putPhone, sentPushes } from "../alerts/devices-fixture.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";

/**
 * Covers the steps below a booking, such as `arrive`, `unarrive` and `link-chart`. Edits of the
 * booking itself go as a PATCH to the same address without a step.
 */
const path = (id: string, step: string) => `/api/staff/reservations/${id}/${step}`;

// The booking is put without a `patientId`, so the link in the first answer must come from the
// arrival itself. The remaining checks show that sending it again, even from another role, changes
// nothing.
test("an arrival finds the patient's file, opens one visit and tells the dentist, however often it is sent", async () => {
  const { platform, as } = openClinic();
  const patientId = putPatient(platform);
  const id = putBooking(platform, { chiefComplaint: "Pain", channel: "website" });
  const [reception, dentist] = [as("reception"), as("dentist")];

  const arrived = (await reception("POST", path(id, "arrive"))).body;
  expect(arrived).toMatchObject({
    reservation: { id, status: "arrived", patientId, confirmedAt: expect.any(String) },
    patient: { id: patientId, firstArrivedAt: expect.any(String) },
    visit: {
      patientId,
      clinicianId: seats.dentist.id,
      visitType: "new_category",
      chiefComplaint: "Pain",
      notes: "",
    },
  });
  // `toEqual` against the whole first answer means that a repeat must not refresh any timestamp,
  // such as `confirmedAt` or the visit's date, nor open another visit.
  expect((await dentist("POST", path(id, "arrive"))).body).toEqual(arrived);
  expect((await reception("GET", `/api/staff/patients/${patientId}/visits`)).body).toEqual([arrived.visit]);
  // One entry after two arrivals: a repeat doesn't alert the dentist again. `toMatchObject` on an
  // array also checks its length, so a second alert would fail here.
  expect((await dentist("GET", "/api/staff/notifications")).body).toMatchObject([
    {
      type: "arrived",
      body: "سارة علي · Sara Ali · وصل · arrived",
      ref: id,
      urgent: true,
      audience: "direct",
    },
  ]);
});

// The columns are the press time sent along, whether it becomes the visit's date, and how many
// alerts the dentist gets for that booking. A press time that isn't accepted doesn't refuse the
// arrival: it counts from the clinic's clock instead, and so alerts like one of today.
test("an arrival that waited on a device counts from its press, and yesterday's alerts nobody", async () => {
  const { platform, as } = openClinic();
  const patientId = putPatient(platform);
  const [reception, dentist] = [as("reception"), as("dentist")];
  for (const [pressedAt, isTaken, alerts] of [
    ["2025-03-09T05:10:00.000Z", true, 1],
    ["2025-03-08T14:30:00.000Z", true, 0],
    // The patient was booked when they were here already, and the device's clock is a minute slow.
    ["2025-03-07T07:59:00.000Z", true, 0],
    // Ahead of the clinic's clock, and before the booking was made.
    ["2025-03-09T09:00:00.000Z", false, 1],
    ["2025-03-01T05:10:00.000Z", false, 1],
    [undefined, false, 1],
  ] as const) {
    // The creation time is the lower bound for a press, with some tolerance for slow device
    // clocks: 07:59 on 7 March is taken although the booking dates from 08:00, while 1 March, six
    // days earlier, is not.
    const id = putBooking(platform, { createdAt: "2025-03-07T08:00:00.000Z" });
    const { visit } = (await reception("POST", path(id, "arrive"), { pressedAt })).body;
    // The dentist's list still holds alerts of earlier rounds, hence the filter by `ref` below.
    // Without it the counts would add up from row to row.
    const told: { ref: string }[] = (await dentist("GET", "/api/staff/notifications")).body;
    expect([
      visit.patientId,
      visit.visitDate === pressedAt,
      told.filter(({ ref }) => ref === id).length,
    ]).toEqual([patientId, isTaken, alerts]);
  }
  // All six bookings belong to one patient. The earliest accepted press was sent third, after
  // those of 9 and 8 March, so an arrival that comes in late must be able to move the first
  // arrival back.
  const { firstArrivedAt } = (await reception("GET", `/api/staff/patients/${patientId}`)).body;
  expect(firstArrivedAt).toBe("2025-03-07T07:59:00.000Z");
});

// `shown` is the start of the slot that the booking has while the patient counts as arrived. When
// they came on another day than booked, it is the arrival's time; when they came on the booked
// day, the slot stays, as with 20:59 UTC, which is 23:59 on 9 March in Baghdad. The fourth row has
// slot and press one minute apart, yet on two clinic days, so the slot moves.
test.each<[when: string, slotStart: string, pressedAt: string | undefined, shown: string, row?: object]>([
  ["a day early", "2025-03-10T08:30:00.000Z", undefined, "2025-03-09T08:00"],
  ["two days late", "2025-03-07T08:30:00.000Z", undefined, "2025-03-09T08:00"],
  ["on their day", "2025-03-09T20:59:00.000Z", undefined, "2025-03-09T20:59"],
  // In Baghdad the day begins at 21:00.
  ["just before midnight", "2025-03-08T21:00:00.000Z", "2025-03-08T20:59:00.000Z", "2025-03-08T20:59"],
  // Reception tidies up, and had booked them only afterwards.
  ["as booked last week", "2025-03-02T08:30:00.000Z", "2025-03-02T08:30:00.000Z", "2025-03-02T08:30", {}],
])(
  "whoever came %s is on the lists of that day, until the arrival is taken back",
  async (_when, slotStart, pressedAt, shown, row = { createdAt: "2025-03-01T08:00:00.000Z" }) => {
    // A row without a fifth entry gets a creation time of 1 March, which lies before every press
    // in the table. The last row passes an empty object instead, so the fixture's own creation
    // time applies.
    const { platform, as } = openClinic();
    const reception = as("reception");
    const id = putBooking(platform, { patientId: putPortalPatient(platform), slotStart, ...row });
    const read = async () => (await reception("GET", `/api/staff/reservations?id=${id}`)).body;
    // The snapshot from before the arrival is what the booking must return to, including its slot
    // and day.
    const before = await read();
    const { reservation, visit } = (await reception("POST", path(id, "arrive"), { pressedAt })).body;
    // The day is derived again from the slot in the clinic's time zone, so that `slotStart`,
    // `dayKey` and the visit's date can't drift apart. A UTC day would be wrong for anything from
    // 21:00 UTC on.
    const dayKey = dayKeyInTz(reservation.slotStart, "Asia/Baghdad");
    // `prevSlotStart` stays null because the move comes from the arrival and not from staff giving
    // the patient another time.
    expect(reservation).toMatchObject({ status: "arrived", dayKey, prevSlotStart: null });
    expect(reservation.slotStart).toContain(shown);
    expect(dayKeyInTz(visit.visitDate, "Asia/Baghdad")).toBe(dayKey);
    await reception("POST", path(id, "unarrive"));
    // `confirmedAt` is the one field that may differ from the snapshot: the confirmation stays
    // after the arrival is taken back.
    expect(await read()).toEqual({ ...before, confirmedAt: expect.any(String) });
    // The patient has portal access and could be told of changes, but neither the move to the day
    // of arrival nor the way back is news to them.
    expect(platform.store.all("select subject from patientAlerts")).toEqual([]);
  },
);

test("whoever came on another day is expected on their own again, also when a version that knows nothing of that takes the arrival back", async () => {
  // The store has to be a file on disk here, since a second connection opens it below.
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-days-"));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const { platform, as, close } = openClinic({ dataFolder });
  // Vitest runs these hooks in reverse order, so the clinic is closed before its folder is
  // deleted. Registering them the other way round would remove files that are still open.
  onTestFinished(close);
  const id = putBooking(platform, { patientId: putPatient(platform), slotStart: "2025-03-10T08:30:00.000Z" });
  await as("reception")("POST", path(id, "arrive"));
  // `using` closes this second connection when the test function ends, before the hooks above run.
  using earlier = new DatabaseSync(storeFile(dataFolder));
  // Resets the three columns that make up an arrival and leaves the slot where the arrival had put
  // it, on 9 March. There is no `where` since the store holds just this booking.
  earlier.exec("update reservations set status = 'booked', arrivalVisitId = null, arrivedAt = null");
  const { body } = await as("reception")("GET", `/api/staff/reservations?id=${id}`);
  // The day the patient was booked for must therefore be recoverable from what the arrival stored,
  // without the `unarrive` step having run.
  expect(body).toMatchObject({ slotStart: "2025-03-10T08:30:00.000Z", dayKey: "2025-03-10" });
});

// Taking an arrival back restores the booked slot only if staff haven't chosen another since.
// Otherwise their choice would be lost.
test("a time that staff gave a patient after the arrival on another day stays when that is taken back", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const id = putBooking(platform, { patientId: putPatient(platform), slotStart: "2025-03-10T08:30:00.000Z" });
  await reception("POST", path(id, "arrive"));
  const slotStart = "2025-03-09T13:00:00.000Z";
  const moved = await reception("PATCH", `/api/staff/reservations/${id}`, { slotStart });
  // Moved within the day of arrival, the booking stays arrived. `prevSlotStart` is the time the
  // patient had been given, 10 March, and not the slot that the arrival had set in between.
  expect(moved.body).toMatchObject({ status: "arrived", prevSlotStart: "2025-03-10T08:30:00.000Z" });
  await reception("POST", path(id, "unarrive"));
  const { body } = await reception("GET", `/api/staff/reservations?id=${id}`);
  expect(body).toMatchObject({ status: "booked", slotStart, dayKey: "2025-03-09" });
});

// A press that is older than the latest change of the slot must not win over that change. The
// order is press, a minute, move to 11 March, another minute, and then the delivery of the press.
test("an arrival that waited on a device doesn't take the later day off a patient who was sent home with it meanwhile", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const id = putBooking(platform, { patientId: putPatient(platform) });
  // Taken before the clock advances, so that this press lies a minute before the move.
  const pressedAt = platform.clock.iso();
  platform.clock.advance(60_000);
  const slotStart = "2025-03-11T08:30:00.000Z";
  await reception("PATCH", `/api/staff/reservations/${id}`, { slotStart });
  platform.clock.advance(60_000);
  // It is refused, so that whoever has seen them arrive hears of it.
  const waited = await reception("POST", path(id, "arrive"), { pressedAt });
  expect(waited).toMatchObject({ status: 409, body: { error: "not_booked" } });
  const { body } = await reception("GET", `/api/staff/reservations?id=${id}`);
  expect(body).toMatchObject({ status: "booked", slotStart });
  // They are back the same day all the same.
  const { reservation } = (await reception("POST", path(id, "arrive"))).body;
  // Without `pressedAt` the arrival counts from now, which is after the move, so it is accepted
  // and brings the booking from 11 March to 9 March.
  expect(reservation).toMatchObject({ status: "arrived", dayKey: "2025-03-09" });
});

test.each([
  ["for today", "2025-03-09T08:00:00.000Z", {}, "2025-03-11T09:00:00.000Z", "Sunday 9 March · 11:00"],
  ["for tomorrow", "2025-03-10T08:30:00.000Z", {}, "2025-03-11T09:00:00.000Z", "Monday 10 March · 11:30"],
  ["for tomorrow, and is to come then", "2025-03-10T08:30:00.000Z", {}, "2025-03-10T08:30:00.000Z", null],
  [
    "by a request that only the arrival had accepted",
    "2025-03-09T08:00:00.000Z",
    { status: "requested", channel: "website" },
    "2025-03-11T09:00:00.000Z",
    "Sunday 9 March · 11:00",
  ],
])(
  "who has arrived is sent home with a later day, is reminded of it, and arrives then: booked %s",
  async (_booked, booked, row, slotStart, before) => {
    // The columns are the booked slot, extra fields of the booking, the later slot, and the time
    // that the message to the patient names as the one before. That time is the booked slot in
    // Baghdad time, 08:30 UTC as 11:30, and not the time of arrival. It is null where the later
    // slot equals the booked one: for the patient nothing has changed then, so no message goes
    // out.
    const clinic = openClinic();
    const { platform, as, doWhatIsDue } = clinic;
    const [reception, dentist] = [as("reception"), as("dentist")];
    const patientId = putPortalPatient(platform);
    // Without a registered phone there would be no push to count further down.
    await putPhone(await signIn(clinic), "portal", "sara");
    const id = putBooking(platform, { patientId, slotStart: booked, ...row });
    const booking = `/api/staff/reservations/${id}`;
    // This visit is empty, so sending the patient home archives it. The id is needed to check that
    // the answer names it and that the next arrival opens another.
    const archivedVisitId = (await reception("POST", path(id, "arrive"))).body.visit.id;
    // The first answer is lost.
    for (const clientRef of ["m1", "m1"]) {
      // The second round repeats the same `clientRef`. It must give the same answer, including
      // `archivedVisitId`, although the visit was already archived in the first round.
      const moved = (await reception("PATCH", booking, { slotStart, clientRef })).body;
      expect(moved).toMatchObject({ status: "booked", slotStart, patientId, archivedVisitId });
    }
    const told = platform.store.all<{ body: string }>("select body from patientAlerts");
    // Comparing the whole list also proves that the repeated request sent no second message.
    expect(told.map(({ body }) => body.match(/before: (.*)\)/)?.[1])).toEqual(before ? [before] : []);
    // The dentist no longer waits for them.
    const alerts: { type: string }[] = (await dentist("GET", "/api/staff/notifications")).body;
    expect(alerts.map(({ type }) => type)).toEqual(["change"]);

    // 23 hours before the new slot the reminder is due. The count is exactly one, so a second
    // reminder, for instance for the slot before, would fail.
    platform.clock.set(Date.parse(slotStart) - 23 * 60 * 60_000);
    doWhatIsDue();
    expect(sentPushes(platform).filter(({ data }) => data.kind === "reminder")).toHaveLength(1);
    platform.clock.set(Date.parse(slotStart));
    // Sessions have ended by then.
    const { reservation, visit } = (await as("reception")("POST", path(id, "arrive"))).body;
    // The patient now comes on the booked day, so the slot stays exactly as it was given.
    expect([reservation.status, reservation.slotStart]).toEqual(["arrived", slotStart]);
    // The archived visit isn't brought back to life: the new arrival has its own.
    expect(visit.id).not.toBe(archivedVisitId);
  },
);

// Moving an arrived patient to another day would archive the visit, which isn't allowed once
// something is written in it. The same request within the day passes, because the visit can stay
// as it is.
test("who was treated before they are sent home keeps that visit, and the booking its day", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const id = putBooking(platform, { patientId: putPatient(platform) });
  const { visit } = (await reception("POST", path(id, "arrive"))).body;
  // The note is what turns the empty visit into one with content. Without it the move would
  // succeed, as in the test above.
  await as("dentist")("PATCH", `/api/staff/visits/${visit.id}`, { notes: "Upper left" });
  const move = (slotStart: string) => reception("PATCH", `/api/staff/reservations/${id}`, { slotStart });
  expect(await move("2025-03-11T09:00:00.000Z")).toMatchObject({
    status: 409,
    body: { reason: "visit_has_data", blockedBy: "clinical_notes" },
  });
  // Later the same day, they are still here.
  expect((await move("2025-03-09T13:00:00.000Z")).body).toMatchObject({ status: "arrived" });
});

// The arrival on 9 March has moved the slot away from 10 March. The patient was never told of
// that, so the cancellation has to name the time they know.
test.each(["arrived", "completed"])(
  "whoever came a day early, and was booked wrongly, hears that tomorrow's visit is canceled: %s",
  async (status) => {
    const { platform, as } = openClinic();
    const reception = as("reception");
    const patientId = putPortalPatient(platform);
    const id = putBooking(platform, { patientId, slotStart: "2025-03-10T08:30:00.000Z" });
    await reception("POST", path(id, "arrive"));
    // For `arrived` this repeats the present status, for `completed` it closes the booking first.
    // Both must lead to the same single message.
    await reception("PATCH", `/api/staff/reservations/${id}`, { status });
    await reception("PATCH", `/api/staff/reservations/${id}`, { status: "canceled" });
    // 08:30 UTC on 10 March is 11:30 in Baghdad. With the slot that the arrival had set, the
    // message would name a day the patient never had an appointment for.
    expect(platform.store.all("select body from patientAlerts")).toEqual([
      { body: "The clinic canceled your appointment: Monday 10 March · 11:30" },
    ]);
  },
);

// A prescription blocks taking back if it was written after the arrival was recorded, not if it
// was written after the time of the press. Here the press lies on 4 March, days before both
// prescriptions, while the arrival is recorded between them.
test("whoever says on the wrong row that a patient came last week can take it back, though the patient got a prescription since", async () => {
  const { platform, as } = openClinic();
  const [reception, dentist] = [as("reception"), as("dentist")];
  const patientId = putPatient(platform);
  const slotStart = "2025-03-04T08:30:00.000Z";
  const id = putBooking(platform, { patientId, slotStart });
  const prescribe = () => dentist("POST", "/api/staff/regimens", { patientId, drugName: "Ibuprofen" });
  await prescribe();
  // Puts the first prescription a minute before the arrival is recorded. It is later than the
  // press all the same, which is the case that must not block.
  platform.clock.advance(60_000);
  const arrive = () => reception("POST", path(id, "arrive"), { pressedAt: slotStart });
  await arrive();
  expect((await reception("POST", path(id, "unarrive"))).body).toMatchObject({ status: "booked" });
  await arrive();
  // One millisecond is enough to make the second prescription later than the repeated arrival, so
  // this one blocks with `rx`.
  platform.clock.advance(1);
  await prescribe();
  expect((await reception("POST", path(id, "unarrive"))).body).toMatchObject({ blockedBy: "rx" });
});

// An arrival takes over a visit that a dentist has already opened on the same clinic day instead
// of adding a second one. The three visits are set up so that the choice between them, and the
// limit at midnight, can be seen.
test("whoever was treated and billed before reception pressed “Arrived” has one visit that day, with all of it", async () => {
  const { platform, as } = openClinic();
  const [reception, dentist] = [as("reception"), as("dentist")];
  const patientId = putPatient(platform);
  const file = `/api/staff/patients/${patientId}`;
  const visits = async () => (await reception("GET", `${file}/visits`)).body.map(({ id }: Visit) => id);
  const begin = async (visitDate: string, more = {}): Promise<string> =>
    (await dentist("POST", `${file}/visits`, { visitType: "follow_up", visitDate, ...more })).body.id;
  // Each call puts another booking for the same patient, created on 1 March so that yesterday's
  // press is accepted too.
  const arrive = async (pressedAt?: string): Promise<ArrivalResult> => {
    const id = putBooking(platform, {
      patientId,
      createdAt: "2025-03-01T08:00:00.000Z",
      chiefComplaint: "Pain",
    });
    return (await reception("POST", path(id, "arrive"), { pressedAt })).body;
  };
  // In Baghdad the day begins at 21:00.
  const lateYesterday = await begin("2025-03-08T20:59:00.000Z");
  // 21:01 UTC is 00:01 on 9 March in Baghdad, so this visit belongs to today, while the one two
  // minutes before it belongs to yesterday.
  const earlier = await begin("2025-03-08T21:01:00.000Z", { notes: "By phone" });
  const billed = await begin("");
  await dentist("POST", `/api/staff/visits/${billed}/mx`, { kind: "procedure", name: "Filling", cost: 25 });
  // The arrivals come after everything the dentist wrote, as in a clinic where reception is late.
  platform.clock.advance(60_000);

  const { visit, invoice } = await arrive();
  // The first 16 characters of an ISO time reach to the minute, as in 2025-03-09T08:01, so seconds
  // don't matter to the comparison below.
  const now = platform.clock.iso().slice(0, 16);
  // Of today's two visits the billed one is taken. It keeps its id, and takes type, complaint,
  // dentist and time from the booking's arrival.
  expect(visit).toMatchObject({
    ...{ id: billed, clinicianId: seats.dentist.id, visitType: "new_category", chiefComplaint: "Pain" },
    visitDate: expect.stringContaining(now),
  });
  // The item's cost of 25 appears as 25,000 in the total: costs are entered in thousands of
  // dinars.
  expect(invoice).toMatchObject({ invoiceNo: 1, totalIqd: 25_000, lines: [{ name: "Filling" }] });
  expect((await reception("GET", `${file}/invoices`)).body.invoices[0]).toEqual(invoice);

  // The same patient has other bookings that day.
  platform.clock.advance(60_000);
  // The billed visit is now tied to the first booking, so the second gets the other one of today.
  // Its note and its type are kept.
  expect((await arrive()).visit).toMatchObject({ id: earlier, notes: "By phone", visitType: "follow_up" });
  platform.clock.advance(60_000);
  // Both visits of today are taken, so the third arrival opens a new one. Yesterday's is left
  // alone although it is free.
  const opened = (await arrive()).visit?.id;
  // Newest first. `earlier` still stands behind `billed`, though its arrival was a minute later.
  expect(await visits()).toEqual([opened, billed, earlier, lateYesterday]);
  // One that waited on a device overnight.
  expect((await arrive("2025-03-08T14:30:00.000Z")).visit?.id).toBe(lateYesterday);
});

// An arrival that took over a dentist's visit must leave no trace when it is taken back. What was
// written before it doesn't block that, and only what is written afterwards does.
test("whoever pressed “Arrived” on the wrong booking can take it back, whatever a dentist had written and billed before", async () => {
  const { platform, as } = openClinic();
  const [reception, dentist] = [as("reception"), as("dentist")];
  const patientId = putPatient(platform);
  const file = `/api/staff/patients/${patientId}`;
  // Visits and invoices together are everything the arrival could have touched, so comparing them
  // whole shows any leftover, such as the wrong booking's complaint.
  const records = async () =>
    Promise.all(["visits", "invoices"].map(async (of) => (await reception("GET", `${file}/${of}`)).body));
  const [wrong, right] = ["Implant", "Pain"].map((chiefComplaint) =>
    putBooking(platform, { patientId, chiefComplaint }),
  ) as [string, string];
  // Opened by the dentist and not by an arrival: taking an arrival back may let go of this visit
  // but not archive it.
  const { id } = (await dentist("POST", `${file}/visits`, { visitType: "follow_up" })).body;
  const visit = `/api/staff/visits/${id}`;
  const bill = () => dentist("POST", `${visit}/mx`, { kind: "procedure", name: "Filling", cost: 25 });
  const note = (notes: string) => dentist("PATCH", visit, { notes });
  // The invoice is addressed by the id of its visit.
  const pay = () =>
    reception("POST", `${file}/invoices/${id}/payments`, {
      kind: "payment",
      amountIqd: 5000,
      method: "cash",
    });

  // The writes add up: first an empty visit, then one with an item, then with a payment, then with
  // a note. Each state goes through the whole cycle of arriving on the wrong booking and taking it
  // back.
  for (const write of [() => {}, bill, pay, () => note("Upper left")]) {
    await write();
    const before = await records();
    // Separates what was written from the arrival in time, so that it counts as written before.
    platform.clock.advance(60_000);
    expect((await reception("POST", path(wrong, "arrive"))).body.visit).toMatchObject({ id });
    const taken = await reception("POST", path(wrong, "unarrive"));
    // `archivedVisits` is 0 because the visit goes back to the dentist's file as it was.
    expect(taken.body).toEqual({ status: "booked", archivedVisits: 0 });
    expect(await records()).toEqual(before);
  }
  // After four wrong arrivals the right one still finds the same visit, and the complaint is now
  // its own and not “Implant”.
  const { body } = await reception("POST", path(right, "arrive"));
  expect(body.visit).toMatchObject({ id, chiefComplaint: "Pain", notes: "Upper left" });

  // From now on the patient is here for this booking.
  for (const [write, blockedBy] of [
    [() => note("Upper left, then right"), "clinical_notes"],
    [bill, "mx_items"],
    [pay, "payments"],
  ] as const) {
    // The blockers add up as well, and each round expects the newest one to be named: payments
    // come before items, and items before notes.
    await write();
    expect((await reception("POST", path(right, "unarrive"))).body).toMatchObject({ blockedBy });
  }
});

// When a booking turns out to be another person's, a visit that the arrival opened moves along
// with it, but one that it merely took over stays with its patient.
test("a visit that a dentist has opened stays in its file when somebody else came, for its own patient's arrival", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const [sara, huda] = [putPatient(platform), putPatient(platform, { fullName: "Huda Ali", fullNameAr: "" })];
  const begun = (
    await as("dentist")("POST", `/api/staff/patients/${sara}/visits`, { visitType: "follow_up" })
  ).body;
  const id = putBooking(platform, { patientId: sara, chiefComplaint: "Pain" });
  platform.clock.advance(60_000);
  await reception("POST", path(id, "arrive"));
  // Nothing was written in it, so nobody needs to hear of it.
  expect((await reception("POST", path(id, "link-chart"), { patientId: huda, instead: sara })).body).toEqual({
    patient: { id: huda, fullName: "Huda Ali" },
  });
  // Equal to the visit as the dentist had opened it, so the complaint and the time that the
  // arrival wrote into it are gone again.
  expect((await reception("GET", `/api/staff/patients/${sara}/visits`)).body).toEqual([begun]);
  // Huda had no visit, so one is opened in her file for the arrival.
  expect((await reception("GET", `/api/staff/patients/${huda}/visits`)).body).toHaveLength(1);
  const { visit } = (await reception("POST", path(putBooking(platform, { patientId: sara }), "arrive"))).body;
  // Having been let go by the first booking, the visit is free again for Sara's own arrival.
  expect(visit.id).toBe(begun.id);
});

// The counterpart of the test above: this visit was opened by the arrival and stays behind because
// of its note. It must not be mistaken for one that a dentist opened and that waits for an
// arrival.
test("a visit that an arrival has left in the first patient's file is no other arrival's", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const [sara, huda] = [putPatient(platform), putPatient(platform, { fullName: "Huda Ali", fullNameAr: "" })];
  const visitsOf = async (patient: string) =>
    (await reception("GET", `/api/staff/patients/${patient}/visits`)).body.map(({ id }: Visit) => id);
  const id = putBooking(platform, { patientId: sara });
  const first = (await reception("POST", path(id, "arrive"))).body.visit.id;
  // The note keeps the visit in Sara's file when the booking is linked to Huda.
  await as("dentist")("PATCH", `/api/staff/visits/${first}`, { notes: "Upper left" });
  platform.clock.advance(60_000);
  // Huda's dentist knew that it was her, and had opened a visit in her file.
  const hudas = (
    await as("dentist")("POST", `/api/staff/patients/${huda}/visits`, { visitType: "follow_up" })
  ).body.id;
  platform.clock.advance(60_000);
  await reception("POST", path(id, "link-chart"), { patientId: huda, instead: sara });
  // Huda's file still has one visit: the booking took over the one her dentist had opened and
  // added none.
  expect([await visitsOf(sara), await visitsOf(huda)]).toEqual([[first], [hudas]]);

  // Sara comes, too.
  const { visit } = (await reception("POST", path(putBooking(platform, { patientId: sara }), "arrive"))).body;
  // Sara's own arrival opens a second visit, although the first is of the same day.
  expect(await visitsOf(sara)).toEqual([visit.id, first]);
});

test("the visit of a patient whose dentist has left is any dentist's", async () => {
  const { platform, as } = openClinic();
  putPatient(platform);
  // Set directly in the store, so that the booking still refers to a dentist whose seat is
  // archived.
  platform.store.update("seats", seats.dentist.id, { archivedAt: platform.clock.iso() });
  const arrived = await as("reception")("POST", path(putBooking(platform), "arrive"));
  // The visit falls to the owner, and `fromSharedBooking` marks it as one that isn't meant for a
  // certain dentist.
  expect(arrived.body.visit).toMatchObject({ clinicianId: seats.owner.id, fromSharedBooking: true });
});

// A wrong file is worse than none, since staff can still link one by hand. So a match needs the
// phone and a name of more than one part, and it must be unambiguous.
test("an arrival opens only the one file with the booking's phone and whole name, and in doubt none", async () => {
  const { platform, as } = openClinic();
  // All files share one phone by default, as in a family, so that the name has to decide. The one
  // with another phone shows that the name alone isn't enough.
  const put = (fullName: string, fullNameAr: string, phone = "9647701234567") =>
    putPatient(platform, { fullName, fullNameAr, phoneKey: phone });
  const mother = put("Sara Ali", "سارة علي");
  const son = put("عبد الله حسن", "");
  put("زينب كاظم عباس", "");
  put("نور", "");
  put("فاطمة", "");
  put("فاطمة حسن", "");
  // Two files with the same name and phone: neither may be chosen over the other.
  for (const _twice of [1, 2]) put("Noor Hadi", "");
  put("علي حسن", "", "9647705550000");
  const reception = as("reception");
  // The first three rows differ from the file in spelling alone: the last letter of “على”, upper
  // case and a double space, and “عبدالله” written as one word. “عبد الله” has a space too but is
  // a single name, so it counts as one name alone and finds nothing.
  for (const [name, file] of [
    ["سارة على", mother],
    ["SARA  ALI", mother],
    ["عبدالله حسن", son],
    // Her granddaughter, a baby who is called like her grandmother, and one name alone.
    ["سارة حسن", undefined],
    ["زينب", undefined],
    ["نور", undefined],
    ["Sara Ali Hussein", undefined],
    ["عبد الله", undefined],
    // The other script, a name that two files begin with, a patient with two files, and another phone.
    ["Abdullah Hasan", undefined],
    ["فاطمة حسن", undefined],
    ["Noor Hadi", undefined],
    ["علي حسن", undefined],
  ] as const) {
    // `nameAr` is emptied so that the fixture's Arabic name can't bring about a match on its own.
    const id = putBooking(platform, { name, nameAr: "" });
    const { patient, visit } = (await reception("POST", path(id, "arrive"))).body;
    // The name stands in the compared tuple so that a failure tells which row it was.
    expect([name, patient?.id, visit?.patientId]).toEqual([name, file, file]);
  }
});

// One booking goes through a whole series of corrections, and each step starts from the file that
// the last one left. An empty visit moves from file to file with the same id, and one with content
// stays behind.
test("staff choose any file, also in place of another, and the empty visit goes along", async () => {
  const { platform, as } = openClinic();
  const grandmother = putPatient(platform, { fullName: "زينب كاظم عباس", fullNameAr: "" });
  const sister = putPatient(platform, { fullName: "Zainab Ali", fullNameAr: "", phoneKey: "9647705550000" });
  const reception = as("reception");
  // “Zainab” is one name alone, so the arrival links neither file and the choice is left to staff.
  const id = putBooking(platform, { name: "Zainab", nameAr: "" });
  let staysIn: string | undefined;
  let gone: string | undefined;
  // Returns the id of the linked file, or the reason or status of a refusal. `staysIn` and `gone`
  // are overwritten on each call, so they describe the latest answer and must be checked before
  // the next.
  const link = async (choice: object) => {
    const { status, body } = await reception("POST", path(id, "link-chart"), choice);
    staysIn = body.visitStaysIn;
    gone = body.archivedVisitId;
    return status === 200 ? body.patient.id : (body.reason ?? status);
  };
  // Gives the number of visits and whether a first arrival is recorded, for each file. The two
  // have to move together: a file that lost the visit must lose the date as well.
  const filesOf = async (...patients: string[]) =>
    Promise.all(
      patients.map(async (patient) => {
        const { body } = await reception("GET", `/api/staff/patients/${patient}`);
        const visits = (await reception("GET", `/api/staff/patients/${patient}/visits`)).body.length;
        return [visits, body.firstArrivedAt !== null];
      }),
    );

  // The patient has arrived without a file, so there is no visit yet. Linking the file below opens
  // it.
  expect((await reception("POST", path(id, "arrive"))).body).toMatchObject({ patient: null, visit: null });
  // The elements are awaited in order. An unknown file is refused with 404 and leaves the booking
  // free for the next choice.
  expect([await link({ patientId: "nobody" }), await link({ patientId: grandmother })]).toEqual([
    404,
    grandmother,
  ]);
  const { arrivalVisitId } = platform.store.get("select * from reservations where id = ?", id) as Record<
    string,
    string
  >;
  // A colleague who hasn't seen that file doesn't replace it.
  expect(await link({ patientId: sister })).toBe("has_other_file");
  // `instead` names the file that the sender saw on the booking. It has to match the present one,
  // otherwise two people could overwrite each other's choice.
  expect(await link({ patientId: sister, instead: grandmother })).toBe(sister);
  // Devices take it out of the first file.
  expect(gone).toBe(arrivalVisitId);
  expect(await filesOf(grandmother, sister)).toEqual([
    [0, false],
    [1, true],
  ]);
  // None of these: a new file, and the same one when the answer was lost, or a colleague was faster.
  const baby = await link({ isNew: true, instead: sister });
  // Neither of the files that exist may be reused when staff ask for a new one.
  expect([grandmother, sister]).not.toContain(baby);
  // Repeated with the same `instead`, or without it, the request gives the file that was just
  // made. The booking no longer points to the sister's, which shows that the new file exists.
  expect([await link({ isNew: true, instead: sister }), await link({ isNew: true })]).toEqual([baby, baby]);
  expect(await filesOf(grandmother, sister, baby)).toEqual([
    [0, false],
    [0, false],
    [1, true],
  ]);
  // Still the visit that the first link opened, now in its third file.
  expect((await reception("GET", `/api/staff/patients/${baby}/visits`)).body[0].id).toBe(arrivalVisitId);

  expect(staysIn).toBeUndefined();
  // What was written in the first file stays there, and staff are told.
  await as("dentist")("PATCH", `/api/staff/visits/${arrivalVisitId}`, { notes: "Upper left" });
  // The note blocks the move, so the visit stays in the baby's file and the sister's gets a new
  // one.
  expect(await link({ patientId: sister, instead: baby })).toBe(sister);
  // `gone` is undefined since no visit left a file this time, so devices have nothing to remove.
  expect([staysIn, gone]).toEqual([baby, undefined]);
  // Also when that answer was lost.
  await link({ patientId: sister, instead: sister });
  expect(staysIn).toBe(baby);
  // One visit in each file: the repeated link opened no second one in the sister's.
  expect((await filesOf(sister, baby)).map(([visits]) => visits)).toEqual([1, 1]);
  // So the visit goes on there when the first file was right after all.
  expect(await link({ patientId: baby, instead: sister })).toBe(baby);
  expect(staysIn).toBeUndefined();
  // Linked back, the baby's file continues with the visit it had kept, and the empty one that was
  // opened for the sister disappears together with her first arrival.
  expect(await filesOf(sister, baby)).toEqual([
    [0, false],
    [1, true],
  ]);
  // Here `instead` is the file that the booking has now, so this is a true request for another
  // file and not a repeat of the one that made the baby's.
  const other = await link({ isNew: true, instead: baby });
  expect([other === baby, staysIn]).toEqual([false, baby]);
});

test("a new file has the sex that was chosen for it", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  // Linked without an arrival: the file can be made before the patient comes.
  const link = { isNew: true, sex: "male" };
  const { patient } = (await reception("POST", path(putBooking(platform), "link-chart"), link)).body;
  expect((await reception("GET", `/api/staff/patients/${patient.id}`)).body.sex).toBe("male");
});

// `isFirst` says that staff expect no file for this phone yet. The server then refuses with
// `duplicate_phone` if one exists, whereas `isNew` alone makes another file on the same phone.
test("a new patient's file is made once, and not if a colleague has made one since", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const link = async (id: string) => {
    const { body } = await reception("POST", path(id, "link-chart"), { isNew: true, isFirst: true });
    return body.patient?.id ?? body.reason;
  };
  const id = putBooking(platform);
  const patient = await link(id);
  // The same booking gets its own file again, so a repeat isn't mistaken for a duplicate. The
  // second booking has the same phone and is refused.
  expect([await link(id), await link(putBooking(platform))]).toEqual([patient, "duplicate_phone"]);
  expect((await reception("GET", "/api/staff/patients")).body).toMatchObject([{ id: patient }]);
});

// Files that staff chose, or that were found when the booking was made, stay after the arrival is
// taken back. The arrival's own find is removed, since it may have been the reason for the
// mistake.
test("taking an arrival back takes off only the file that this arrival found", async () => {
  const { platform, as } = openClinic();
  const sara = putPatient(platform);
  const zainab = putPatient(platform, { fullName: "زينب حسن", fullNameAr: "" });
  const reception = as("reception");
  // Shows which file is left once an arrival has been made and taken back.
  const afterwards = async (id: string) => {
    await reception("POST", path(id, "arrive"));
    await reception("POST", path(id, "unarrive"));
    return (await reception("GET", `/api/staff/reservations?id=${id}`)).body.patientId;
  };
  const chosen = putBooking(platform, { name: "Zainab", nameAr: "" });
  await reception("POST", path(chosen, "link-chart"), { patientId: zainab });
  // Booked through the API instead of the fixture, so that the server looks for the file at this
  // point, before any arrival.
  const { body: foundAtOnce } = await reception("POST", "/api/staff/reservations", {
    ...{ name: "Sara Ali", mobilePhone: "07701234567", sex: "female" },
    ...{ slotStart: platform.clock.iso(), slotMinutes: 30, visitIntent: "follow_up" },
  });
  expect(foundAtOnce.patientId).toBe(sara);
  // In order: found by the arrival, chosen by staff, found at booking, and a row that is stored as
  // arrived with `isFileAdded` set. The first and the last lose their file.
  expect([
    await afterwards(putBooking(platform)),
    await afterwards(chosen),
    await afterwards(foundAtOnce.id),
    // An earlier version had found her grandmother's, and didn't note how.
    await afterwards(
      putBooking(platform, { name: "زينب", patientId: zainab, status: "arrived", isFileAdded: true }),
    ),
  ]).toEqual([null, zainab, sara, null]);
});

test("a file that was taken off isn't back when only the phone number is corrected", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  putPatient(platform);
  const id = putBooking(platform);
  for (const step of ["arrive", "unarrive"]) await reception("POST", path(id, step));
  // The form sends the name along although it is unchanged, which must not count as a new name and
  // bring the file back.
  const corrected = { name: "Sara Ali", mobilePhone: "07705550000" };
  const { body } = await reception("PATCH", `/api/staff/reservations/${id}`, corrected);
  expect(body.patientId).toBeNull();
});

/**
 * Both ways to edit a booking must treat names alike, so the test below runs once for each.
 */
const ways = [
  ["the book", (id: string) => ["PATCH", `/api/staff/reservations/${id}`]],
  ["the review of web bookings", (id: string) => ["POST", path(id, "contact")]],
] as const;

// `isSamePatient` is the answer staff give when a name differs from the file: true keeps it, false
// takes it off and looks for another. The rows build on each other, since all of them edit the
// same booking.
test.each(ways)(
  "in %s, a corrected name keeps its file, and another person's name finds theirs",
  async (_way, edit) => {
    const { platform, as } = openClinic();
    const reception = as("reception");
    const sara = putPatient(platform, {
      ...{ fullName: "Sara Ali Hussein", fullNameAr: "سارة علي حسين" },
      // Somebody chose her file: it isn't found by the booking's phone.
      phoneKey: "9647705550000",
    });
    // Her file has the booking's phone, so her name finds it, whereas Sara's comes back only
    // because the booking had it before.
    const huda = putPatient(platform, { fullName: "Huda Ali", fullNameAr: "" });
    const id = putBooking(platform, { patientId: sara, name: "سارة علي حسين", nameAr: "" });
    for (const [name, isSamePatient, file] of [
      ["سارة حسين", true, sara],
      ["Sara Ali Hussein", undefined, sara],
      ["Mazin", false, null],
      // Her name is back.
      ["سارة علي حسين", undefined, sara],
      ["Huda Ali", false, huda],
      ["Mazin", false, null],
      ["Sara Ali Hussein", false, sara],
      // Pages of earlier versions don't ask.
      ["Sara Ali", undefined, sara],
      ["Sara Hussein", undefined, null],
      ["Sara Ali", undefined, null],
    ] as const) {
      // The last three rows show the difference between a full and a partial name. “Sara Ali”
      // keeps a linked file, “Sara Hussein” takes it off, and “Sara Ali” then doesn't bring it
      // back, whereas the file's whole name did so further up.
      const [method, to] = edit(id) as [string, string];
      const { body: booking } = await reception(method, to, { name, isSamePatient });
      expect([name, booking.patientId]).toEqual([name, file]);
      // Staff are asked only while a file is linked and the name differs from both of its names.
      // Here that is true for “سارة حسين” and “Sara Ali”.
      expect(Boolean(nameOfOtherFile(booking, false))).toBe(
        file === sara && !name.endsWith("علي حسين") && name !== "Sara Ali Hussein",
      );
      // Nobody is asked about the file's own name, in whatever language the present one is.
      const withOwn = { ...booking, ...withNewName(booking, "Sara Ali Hussein") };
      if (file === sara) expect(nameOfOtherFile(withOwn, false)).toBeNull();
    }
  },
);

test("an arrival accepts a request that nobody has answered, without a message to the patient at the desk", async () => {
  const { platform, as } = openClinic();
  const patientId = putPatient(platform);
  // A request has no `confirmedAt` from an approval, so the one that the arrival answers with is
  // its own doing.
  const id = putBooking(platform, {
    ...{ patientId, status: "requested", channel: "website", slotStart: "2025-03-09T09:00:00.000Z" },
  });
  const reception = as("reception");
  for (const _ of [1, 2]) {
    const { reservation, visit } = (await reception("POST", path(id, "arrive"))).body;
    expect(reservation).toMatchObject({ status: "arrived", confirmedAt: expect.any(String) });
    expect(visit).toMatchObject({ patientId });
  }
  const told = () => platform.store.all("select subject from patientAlerts");
  expect(told()).toEqual([]);
  // One entry after two arrivals, and none for an approval: accepting the request is part of the
  // arrival.
  expect(platform.store.all("select action from activity")).toEqual([{ action: "reservation.arrive" }]);
  // It was somebody else who came. This one still waits for an answer.
  for (const _ of [1, 2]) {
    // Back to `requested` and not `booked`, because nobody but the arrival had accepted it. The
    // second round shows that a repeat leaves it there.
    expect((await reception("POST", path(id, "unarrive"))).body).toMatchObject({ status: "requested" });
  }
  // An approval by staff does send the message that the arrival had left out.
  expect((await reception("POST", path(id, "approve"))).body).toMatchObject({ status: "booked" });
  expect(told()).toEqual([{ subject: "booking_approved" }]);
  await reception("POST", path(id, "arrive"));
  // After that approval the status before the arrival is `booked`, so this is what taking it back
  // returns to.
  expect((await reception("POST", path(id, "unarrive"))).body).toMatchObject({ status: "booked" });
});

// A name that is changed without an answer on who it is leaves the booking with a file that
// doesn't fit. While the patient is here the visit keeps it in place, and the file is taken off
// once the arrival ends, by either way.
test.each(["unarrive", "cancel"])(
  "a visit stays in its file when a page that doesn't ask writes another person's name, until the arrival is taken back: %s",
  async (way) => {
    const { platform, as } = openClinic();
    const reception = as("reception");
    const sara = putPatient(platform);
    const id = putBooking(platform, { patientId: sara });
    const booking = `/api/staff/reservations/${id}`;
    await reception("POST", path(id, "arrive"));
    const renamed = (await reception("PATCH", booking, { name: "Huda" })).body;
    // `fileName` lets staff see whose file the visit is in while the booking already says “Huda”.
    expect(renamed).toMatchObject({ patientId: sara, fileName: "Sara Ali" });
    if (way === "cancel") {
      expect((await reception("PATCH", booking, { status: "canceled" })).body.patientId).toBeNull();
      return;
    }
    await reception("POST", path(id, "unarrive"));
    // “Huda” matches no file, so the new arrival has neither a patient nor a visit. Sara's file
    // would reappear here if it had stayed linked.
    expect((await reception("POST", path(id, "arrive"))).body).toMatchObject({ patient: null, visit: null });
    // Only written differently, it stays also then.
    const other = putBooking(platform, { patientId: sara });
    await reception("POST", path(other, "arrive"));
    // With `isSamePatient` the link is confirmed. “Sarah” differs from the name on the file, so
    // finding it again by name can't be what keeps it.
    await reception("PATCH", `/api/staff/reservations/${other}`, { name: "Sarah", isSamePatient: true });
    await reception("POST", path(other, "unarrive"));
    expect((await reception("POST", path(other, "arrive"))).body.patient.id).toBe(sara);
  },
);

// A device repeats an arrival until it gets an answer, possibly after a colleague has taken it
// back. `clientRef` tells such a repeat from a new arrival.
test("an arrival that was taken back stays so when a device sends it once more", async () => {
  const { platform, as } = openClinic();
  const patientId = putPatient(platform);
  const id = putBooking(platform, { patientId });
  const [phone, desk] = [as("reception"), as("owner")];
  const arrival = { clientRef: "a1" };
  await phone("POST", path(id, "arrive"), arrival);
  await desk("POST", path(id, "unarrive"));
  // Answered with 200 and the present state, so that the device stops sending and shows the
  // booking as not arrived.
  expect(await phone("POST", path(id, "arrive"), arrival)).toMatchObject({
    status: 200,
    body: { reservation: { id, status: "booked" }, patient: { id: patientId }, visit: null },
  });
  // They do arrive later.
  expect((await desk("POST", path(id, "arrive"), { clientRef: "a2" })).body).toMatchObject({
    reservation: { status: "arrived" },
    visit: { patientId },
  });
});

test("the visit belongs to the booking's dentist, else to the dentist who received the patient, else to the owner", async () => {
  const { platform, as } = openClinic();
  putPatient(platform);
  // Three rounds for three rules: the booking's dentist wins over whoever receives the patient, a
  // dentist who receives them gets an unassigned booking, and when reception does, it falls to the
  // owner.
  for (const [assignedClinicianId, person, clinician] of [
    [seats.dentist.id, "secure", seats.dentist],
    [null, "secure", seats.secure],
    [null, "reception", seats.owner],
  ] as const) {
    const id = putBooking(platform, { assignedClinicianId, shared: !assignedClinicianId });
    expect((await as(person)("POST", path(id, "arrive"))).body.visit.clinicianId).toBe(clinician.id);
  }
});

test("an arrival without a patient file opens no visit, and a booking that is not expected can't arrive", async () => {
  const { platform, as } = openClinic();
  // Neither the file nor the booking below has a phone to match by. Two missing numbers must not
  // count as the same one, although the names agree.
  putPatient(platform, { phoneKey: null });
  const reception = as("reception");
  const unknown = putBooking(platform, { mobilePhone: "", phoneKey: null });
  expect((await reception("POST", path(unknown, "arrive"))).body).toMatchObject({
    reservation: { status: "arrived", patientId: null },
    patient: null,
    visit: null,
  });
  // The arrival can be taken back although there is no visit, hence the 0.
  expect((await reception("POST", path(unknown, "unarrive"))).body).toEqual({
    status: "booked",
    archivedVisits: 0,
  });
  for (const status of ["canceled", "no_show"]) {
    const id = putBooking(platform, { status });
    expect((await reception("POST", path(id, "arrive"))).status).toBe(409);
    // A booking that was never marked as arrived has nothing to take back, which is told apart
    // from a repeat: that one is answered with `noop`.
    expect(await reception("POST", path(id, "unarrive"))).toMatchObject({
      status: 409,
      body: { reason: "not_arrived" },
    });
  }
  // For this person the booking doesn't exist, so the answer is 404 and gives nothing away about
  // it.
  expect((await as("secondOwner")("POST", path(unknown, "arrive"))).status).toBe(404);
});

test.each(["unarrive", "cancel"])(
  "%s: undoing an arrival removes its visit, its alert and the date of the first arrival",
  async (way) => {
    const { platform, as } = openClinic();
    const patientId = putPatient(platform);
    const id = putBooking(platform, { patientId, chiefComplaint: "Pain" });
    const [reception, dentist] = [as("reception"), as("dentist")];
    const archivedVisitId = (await reception("POST", path(id, "arrive"))).body.visit.id;

    if (way === "unarrive") {
      expect((await reception("POST", path(id, "unarrive"))).body).toEqual({
        status: "booked",
        archivedVisits: 1,
        archivedVisitId,
      });
      // A repeat is no error, but it doesn't name the archived visit again.
      expect((await reception("POST", path(id, "unarrive"))).body).toEqual({ status: "booked", noop: true });
    } else {
      const canceled = await reception("PATCH", `/api/staff/reservations/${id}`, { status: "canceled" });
      // Canceling undoes the arrival on the way. The file stays linked, since it was on the
      // booking before the patient came.
      expect(canceled.body).toMatchObject({ status: "canceled", patientId, archivedVisitId });
    }
    expect((await reception("GET", `/api/staff/patients/${patientId}/visits`)).body).toEqual([]);
    expect((await reception("GET", `/api/staff/patients/${patientId}`)).body.firstArrivedAt).toBeNull();
    const alerts = (await dentist("GET", "/api/staff/notifications")).body;
    // Filtered by type because canceling may leave an alert of another kind.
    expect(alerts.filter((alert: { type: string }) => alert.type === "arrived")).toEqual([]);
  },
);

// The first arrival is recomputed from what is left and not simply cleared, and a date that staff
// entered isn't touched.
test("undoing an arrival keeps a first arrival that another booking gave or that staff entered", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const patientId = putPatient(platform);
  const file = `/api/staff/patients/${patientId}`;
  const firstArrival = async () => (await reception("GET", file)).body.firstArrivedAt;
  const [wrong, right] = [1, 2].map(() => putBooking(platform, { patientId })) as [string, string];

  await reception("POST", path(wrong, "arrive"));
  platform.clock.advance(60_000);
  const { visit } = (await reception("POST", path(right, "arrive"))).body;
  // The minute between the two arrivals makes their times differ, so the file can be seen to have
  // the time of the wrong booking first.
  expect(await firstArrival()).not.toBe(visit.visitDate);
  await reception("POST", path(wrong, "unarrive"));
  expect(await firstArrival()).toBe(visit.visitDate);

  const firstArrivedAt = "2024-05-01T06:00:00.000Z";
  await reception("PATCH", file, { firstArrivedAt });
  await reception("POST", path(right, "unarrive"));
  // By now no arrival is left, yet the entered date stays.
  expect(await firstArrival()).toBe(firstArrivedAt);
});

test("an arrival can't be undone once its visit has content, and the answer gives the first reason", async () => {
  const { platform, as } = openClinic();
  const { store } = platform;
  // The patient has been here before, and got a prescription then.
  const patientId = putPatient(platform, { firstArrivedAt: "2024-05-01T08:00:00.000Z" });
  // Written into the store directly, so that the time of the prescription can be chosen freely.
  const prescribe = (createdAt: string) =>
    store.insert("regimens", {
      id: crypto.randomUUID(),
      clinicId: clinics.nakhla.id,
      patientId,
      drugName: "Ibuprofen",
      createdAt,
      updatedAt: createdAt,
    });
  // An hour before the clinic's clock and so before the arrival. If it counted, the first steps
  // below would be answered with `rx` instead of their own reasons.
  prescribe("2025-03-09T07:00:00.000Z");
  const id = putBooking(platform, { patientId, chiefComplaint: "Pain" });
  const reception = as("reception");
  const visitId = (await reception("POST", path(id, "arrive"))).body.visit.id;
  // The columns that an item and a payment have in common. Both tables can use the same id.
  const hangs = { id: "1", clinicId: clinics.nakhla.id, visitId, createdAt: "" };

  // From the last reason to the first, since each hides those after it.
  const steps: [string, () => void][] = [
    ["clinical_notes", () => store.update("visits", visitId, { notes: "Upper left" })],
    ["visit_closed", () => store.update("reservations", id, { status: "completed" })],
    ["invoice_no", () => store.update("visits", visitId, { invoiceNo: 7 })],
    ["rx", () => prescribe(platform.clock.iso())],
    ["mx_items", () => store.insert("mxItems", { ...hangs, kind: "drug", name: "", cost: 1 })],
    [
      "payments",
      () => {
        // `payments` takes its creation time as `createdAtISO`, so `createdAt` is dropped from the
        // shared columns.
        const { createdAt: _, ...payment } = {
          ...hangs,
          patientId,
          kind: "payment",
          amountIqd: 1,
          method: "cash",
        };
        const rest = { methodNote: "", payer: "", recipient: "", paidAtISO: "", createdAtISO: "" };
        store.insert("payments", { ...payment, ...rest });
      },
    ],
  ];
  // Nothing is undone between the steps. Each `happen` adds a reason that ranks above those
  // already there, so reordering the list would make a round get the answer of another.
  for (const [blockedBy, happen] of steps) {
    happen();
    expect(await reception("POST", path(id, "unarrive"))).toMatchObject({
      status: 409,
      body: { reason: "visit_has_data", blockedBy },
    });
  }
  // After six refusals the visit is still in the file.
  expect((await reception("GET", `/api/staff/patients/${patientId}/visits`)).body).toHaveLength(1);
});

// Linking catches up on what the arrival couldn't do for lack of a file: it opens the visit, sets
// the first arrival and takes over the complaint.
test("a file is made from the booking of somebody who is here already, and their visit is opened once", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const id = putBooking(platform, { chiefComplaint: "Pain" });
  await reception("POST", path(id, "arrive"));
  const { patient } = (await reception("POST", path(id, "link-chart"))).body;
  expect(patient).toEqual({ id: expect.any(String), fullName: "Sara Ali" });
  // The repeat gives the same file, and the count of visits below shows that it opened no second
  // one.
  expect((await reception("POST", path(id, "link-chart"))).body).toEqual({ patient });
  const file = `/api/staff/patients/${patient.id}`;
  expect((await reception("GET", file)).body).toMatchObject({
    mobilePhone: "07701234567",
    firstArrivedAt: expect.any(String),
  });
  expect((await reception("GET", `${file}/baseline`)).body).toMatchObject({ chiefComplaint: "Pain" });
  expect((await reception("GET", `${file}/visits`)).body).toHaveLength(1);

  // Not here yet: the file is linked, and the visit comes with the arrival.
  const next = putBooking(platform, { slotStart: "2025-03-10T08:00:00.000Z" });
  // The second booking gets the file that was made from the first, without a request for a new
  // one.
  expect((await reception("POST", path(next, "link-chart"))).body).toEqual({ patient });
  expect((await reception("GET", `${file}/visits`)).body).toHaveLength(1);

  const unknown = putBooking(platform, { mobilePhone: "", phoneKey: null });
  // Without a phone a file can't be made from the booking alone.
  expect((await reception("POST", path(unknown, "link-chart"))).status).toBe(409);
});

// The field is free text and may hold two numbers. The first serves to find the file, while the
// text itself is kept in the file and in the bookings.
test("whoever was booked with two numbers gets a file too, is found by the first, and both stay as typed", async () => {
  const { as } = openClinic();
  const reception = as("reception");
  const mobilePhone = "0770 111 2233 - 07801112233";
  const slot = { slotStart: "2025-03-09T08:30:00.000Z", slotMinutes: 30, visitIntent: "new_patient" };
  const booking = { name: "Huda Karim", sex: "female", mobilePhone, ...slot };
  const book = async () => (await reception("POST", "/api/staff/reservations", booking)).body.id;
  const id = await book();
  // No file exists yet, so the arrival stays without one until staff make it from the booking.
  expect((await reception("POST", path(id, "arrive"))).body.patient).toBeNull();
  const { patient } = (await reception("POST", path(id, "link-chart"))).body;
  const file = `/api/staff/patients/${patient.id}`;
  expect((await reception("GET", file)).body).toMatchObject({ mobilePhone });
  // The second booking with the same text finds the file that was made from the first.
  expect((await reception("POST", path(await book(), "arrive"))).body.patient).toMatchObject({
    id: patient.id,
  });

  // The file is corrected to one number, and what else was typed for the booking is still there. Later she has another one.
  for (const [inFile, inBookings] of [
    ["07701112233", mobilePhone],
    ["07501112233", "07501112233 - 07801112233"],
    ["+964 780 111 2233", "+964 780 111 2233"],
  ]) {
    // A correction in the file reaches its bookings by number and not by text. 07701112233 is
    // already there, so the text stays. 07501112233 replaces the first number and leaves the
    // second. +964 780 111 2233 is the second number written differently, so it remains alone
    // instead of standing there twice.
    await reception("PATCH", file, { fullName: "Huda Kareem", mobilePhone: inFile });
    const { body } = await reception("GET", `/api/staff/reservations?patientId=${patient.id}`);
    const expected = expect.objectContaining({ name: "Huda Kareem", mobilePhone: inBookings });
    // Both bookings are expected to change alike, the one that the file was made from and the one
    // that found it.
    expect(body).toEqual([expected, expected]);
  }
});
