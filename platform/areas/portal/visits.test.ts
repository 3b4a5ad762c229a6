/*
 * Checks how patients book, move, cancel and read visits in the portal, against what staff see and
 * do with the same bookings. openPortal sets up a clinic with a signed-in patient and hands out
 * helpers; most tests then send requests as the patient or as a colleague and compare answers,
 * alerts and stored rows. The clock starts at 08:00 UTC on 9 March 2025, which is 11:00 at the
 * clinic, and tests advance it where time matters. So 10:00 in a request is 07:00Z in a stored
 * slot, and day offsets count from the clock's current date.
 */
import { expect, test } from "vitest";
import type { ActivityEntry } from "../../../src/data/records/administration.ts";
import type { Notification } from "../../../src/data/records/alerts.ts";
import type { PortalVisit } from "../../../src/data/records/portal.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { writeClinicValue } from "../../core/clinic-values.ts";
import { putBooking, putColleague, putPatient, putService, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { openPortalFor, putPortalPatient, signIn } from "./patient-fixture.ts";

const path = "/api/portal/booking";
const DAY = 24 * 60 * 60_000;

/** Sara has signed in; the clinic offers a visit of 50 minutes, and the dentist. */
async function openPortal(settings = {}) {
  const clinic = openClinic(settings);
  const { platform } = clinic;
  const patientId = putPortalPatient(platform);
  const serviceId = putService(platform, { mins: 50 });
  const teamId = putColleague(platform);
  const patient = await signIn(clinic);
  // The body that the tests share. They spread it and replace single fields, so the rest stays a
  // booking that would be accepted. The spaces around the note are there to be trimmed.
  const wish = { op: "create", serviceId, teamId, dateKey: "2025-03-10", time: "10:00", note: " Pain " };
  const upcoming = async (): Promise<PortalVisit[]> => (await patient("GET", "/api/portal/upcoming")).body;
  // An alert's body is a list joined by " · ". The first two parts are dropped and the next two
  // kept: what happened, in Arabic and in English.
  const alertsOf = async (person: "dentist" | "reception") =>
    (await clinic.as(person)("GET", "/api/staff/notifications")).body.map(({ type, body }: Notification) => [
      type,
      body.split(" · ").slice(2, 4).join(" · "),
    ]);
  // dayKey is cut from the UTC time. That matches the clinic's day as long as a slot starts before
  // 21:00Z, when the next day begins there. The row comes last, so it can replace the patient too.
  const put = (slotStart: string, row = {}) =>
    putBooking(platform, { patientId, slotStart, dayKey: slotStart.slice(0, 10), ...row });
  return { ...clinic, patientId, patient, wish, upcoming, alertsOf, put };
}

test("a patient can book, and the clinic reviews the booking afterwards or has to accept it first", async () => {
  const { platform, patientId, patient, wish, upcoming, alertsOf, as } = await openPortal();
  const { status, body } = await patient("POST", path, { ...wish, clientRef: "b1" });
  expect([status, body]).toEqual([
    200,
    {
      id: expect.any(String),
      ref: expect.stringMatching(/^BK-[0-9A-HJKMNP-TV-Z]{6}$/),
      dateKey: "2025-03-10",
      time: "10:00",
      status: "booked",
    },
  ]);
  // The same clientRef gives the first booking back, with its id and ref. The list below then
  // holds one booking, not two.
  expect((await patient("POST", path, { ...wish, clientRef: "b1" })).body).toEqual(body);
  const reception = as("reception");
  // The visit lasts 50 minutes and takes up 60 in the diary. 10:00 at the clinic is stored as
  // 07:00Z. The booking counts as booked at once, while confirmedAt is null because nobody has
  // reviewed it yet.
  expect((await reception("GET", "/api/staff/reservations")).body).toMatchObject([
    {
      id: body.id,
      patientId,
      name: "Sara Ali",
      nameAr: "سارة علي",
      mobilePhone: "07701234567",
      sex: "female",
      chiefComplaint: "فحص",
      note: "Pain",
      slotStart: "2025-03-10T07:00:00.000Z",
      dayKey: "2025-03-10",
      slotMinutes: 60,
      assignedClinicianId: seats.dentist.id,
      shared: false,
      serviceId: wish.serviceId,
      visitIntent: "new_patient",
      status: "booked",
      channel: "website",
      confirmedAt: null,
      bookingRef: body.ref,
    },
  ]);

  writeClinicValue(platform, clinics.nakhla.id, "bookingMode", "request");
  putVisit(platform, patientId);
  const request = await patient("POST", path, { ...wish, teamId: null, time: "12:00" });
  expect((await reception("GET", `/api/staff/reservations?ref=${request.body.ref}`)).body).toMatchObject([
    { status: "requested", confirmedAt: null, shared: true, visitIntent: "follow_up" },
  ]);
  expect(await alertsOf("reception")).toEqual([
    ["new_booking", "طلب موعد · booking request"],
    ["new_booking", "موعد جديد · new booking"],
  ]);
  expect(await upcoming()).toMatchObject([
    { id: body.id, status: "booked", withEn: seats.dentist.fullName, ref: body.ref },
    { id: request.body.id, status: "requested", kind: "requested", withEn: "" },
  ]);
  // A booking that is booked at once is journaled as booking.request too: body.ref belongs to the
  // first one, made before the mode changed. actorName is null, since no colleague did it.
  const journaled = "select action, actorName, ref from activity";
  expect(platform.store.all(journaled)).toContainEqual({
    action: "booking.request",
    actorName: null,
    ref: body.ref,
  });
});

test("only offered services and free times can be booked", async () => {
  const { platform, patient, wish, put, upcoming } = await openPortal();
  // Takes the dentist's time from 12:00 at the clinic. It belongs to no patient, so upcoming can
  // be empty below.
  put("2025-03-10T09:00:00.000Z", { patientId: null });
  const crowns = putService(platform, { mins: 500 });
  const others = putColleague(platform, { staffId: seats.secure.id, serviceIds: [crowns] });
  // 409 means that the time is taken, 410 that the day is over, and 400 that the request itself
  // can't be accepted. A start at 11:15 runs until 12:15 and so overlaps the visit at 12:00. 10:10
  // is no time that the clinic offers, and 23 March is too far off, 14 days ahead.
  for (const [change, status] of [
    // The dentist is busy from twelve, and the visit lasts an hour.
    [{ time: "11:15" }, 409],
    [{ time: "12:00" }, 409],
    [{ time: "20:15" }, 400],
    [{ time: "10:10" }, 400],
    [{ time: "25:00" }, 400],
    [{ time: "ten" }, 400],
    [{ dateKey: "2025-03-09" }, 410],
    [{ dateKey: "2025-03-23" }, 400],
    [{ note: "  " }, 400],
    [{ note: "x".repeat(501) }, 400],
    [{ serviceId: crowns }, 400],
    [{ serviceId: "x" }, 400],
    [{ teamId: others }, 400],
    [{ teamId: "x" }, 400],
    [{ op: "steal" }, 400],
  ] as const) {
    const { status: answered } = await patient("POST", path, { ...wish, ...change });
    expect([change, answered]).toEqual([change, status]);
  }
  expect(await upcoming()).toEqual([]);
  // An hour from 11:00 ends exactly when the dentist's next visit begins, which is no overlap.
  expect((await patient("POST", path, { ...wish, time: "11:00" })).status).toBe(200);
  expect((await patient("POST", path, { ...wish, teamId: null, time: "12:00" })).status).toBe(200);
});

test("after five bookings a patient has to wait ten minutes, and every try starts the wait again", async () => {
  const { platform, patient, wish } = await openPortal({ rateLimits: true });
  const book = (hour: number) => patient("POST", path, { ...wish, time: `${hour}:00` });
  for (const hour of [10, 11, 12, 13, 14]) expect((await book(hour)).status).toBe(200);
  // The second refused try comes 9 minutes after the first. If a refusal didn't start the wait
  // again, it would be told to wait 60 seconds, not 600.
  for (let tries = 0; tries < 2; tries++) {
    const { status, headers } = await book(15);
    expect([status, headers.get("retry-after")]).toEqual([429, "600"]);
    platform.clock.advance(9 * 60_000);
  }
  // 18 minutes have passed since the fifth booking, but only 9 since the last refusal. One more
  // minute completes the ten.
  platform.clock.advance(60_000);
  expect((await book(15)).status).toBe(200);
});

test("one patient can't fill a dentist's diary: ten bookings a day have to be looked at first", async () => {
  const { platform, patient, wish, as } = await openPortal({ rateLimits: true });
  let count = 0;
  // Returns the new id, or the name of the error. The counter starts at 0 and picks the slot:
  // number 3 gets 11 March at 13:00, number 10 gets 12 March at 10:00. What is passed as more
  // comes last and can replace the slot.
  const book = async (more = {}) => {
    const number = count++;
    // Otherwise the pause after five bookings would come first.
    if (number % 5 === 0) platform.clock.advance(10 * 60_000);
    const when = { dateKey: `2025-03-${11 + Math.floor(number / 10)}`, time: `${10 + (number % 10)}:00` };
    const { status, body } = await patient("POST", path, { ...wish, ...when, ...more });
    return status === 200 ? body.id : body.error;
  };
  const ids = [];
  // Those for a child count too: they have no file until staff say whose they are.
  for (let number = 0; number < 9; number++) ids.push(await book(number % 2 ? { note: "لابني" } : {}));
  const last = { clientRef: "b10", dateKey: "2025-03-20", time: "10:00" };
  ids.push(await book(last));
  expect(ids).toEqual(Array(10).fill(expect.any(String)));
  // The ten are for 11 and 20 March, and this one is for 12 March. It is refused all the same:
  // what counts is when bookings were made, not the day of the visit.
  expect(await book()).toBe("too_many_unseen");
  // The answer to the last one was lost.
  expect(await book(last)).toBe(ids[9]);

  await patient("POST", path, { op: "cancel", reservationId: ids[0] });
  expect([await book(), await book()]).toEqual([expect.any(String), "too_many_unseen"]);
  // Accepting a booking counts as having looked at it. Like the cancellation before, it makes room
  // for one more, and the next try is refused.
  await as("reception")("POST", `/api/staff/reservations/${ids[1]}/accept`);
  expect([await book(), await book()]).toEqual([expect.any(String), "too_many_unseen"]);
  // Nobody has looked at the others, but after a day they no longer count.
  platform.clock.advance(DAY);
  expect(await book()).toEqual(expect.any(String));
});

test("a patient can cancel until the visit begins, and gets no alert about it", async () => {
  const { patient, put, upcoming, alertsOf } = await openPortal();
  const cancel = async (reservationId: string) => {
    const { status, body } = await patient("POST", path, { op: "cancel", reservationId });
    return [status, body.ok];
  };
  // The clock stands at 08:00Z. The first visit begins a minute later and can still be canceled.
  // Further down, one that begins at 08:00Z itself gets 410.
  const [booked, request] = [
    put("2025-03-09T08:01:00.000Z"),
    put("2025-03-11T08:00:00.000Z", { status: "requested" }),
  ];
  expect(await cancel(booked)).toEqual([200, true]);
  // Canceling twice is answered like canceling once and adds no alert: dentist and reception each
  // have two, for two visits.
  expect(await cancel(booked)).toEqual([200, true]);
  expect(await cancel(request)).toEqual([200, true]);
  expect(await upcoming()).toEqual([]);
  const canceled = ["change", "أُلغي الموعد · canceled"];
  expect(await alertsOf("dentist")).toEqual([canceled, canceled]);
  expect(await alertsOf("reception")).toEqual([canceled, canceled]);

  expect(await cancel(put("2025-03-09T08:00:00.000Z"))).toEqual([410, undefined]);
  // This visit begins in an hour, but the patient has already arrived. So it is the status that
  // stands in the way, with 409 instead of 410.
  expect(await cancel(put("2025-03-09T09:00:00.000Z", { status: "arrived" }))).toEqual([409, undefined]);
});

test("the activity log names whose portal it was, also where a family has one phone number", async () => {
  const clinic = await openPortal();
  const { platform, patient, patientId, wish, ask, as } = clinic;
  putPortalPatient(platform, { username: "omar1", fullName: "Omar Ali", fullNameAr: "عمر علي" });
  const brother = await signIn(clinic, "omar1");
  const { id: reservationId } = (await patient("POST", path, wish)).body;
  await patient("POST", path, { op: "reschedule", reservationId, dateKey: "2025-03-11", hour: 10 });
  await patient("POST", path, { op: "cancel", reservationId });
  await brother("POST", path, wish);
  // Booked on the clinic's site without signing in. The name and the number are Sara's, but the
  // entry gets no byPatient, as they don't show whose portal it was.
  const visitor = { ...wish, name: "Sara Ali", mobilePhone: "07701234567", time: "12:00" };
  expect((await ask("POST", "/api/site/booking", visitor)).status).toBe(200);
  // Her clinic corrects her name.
  platform.store.update("patients", patientId, { fullName: "Sarah Ali" });

  const read = async (query = ""): Promise<ActivityEntry[]> =>
    (await as("owner")("GET", `/api/staff/activity${query}`)).body.rows.reverse();
  // Her entries were written before the correction and still show the new name: it is looked up
  // when the log is read.
  const sara = { fullName: "Sarah Ali", fullNameAr: "سارة علي" };
  expect((await read()).map(({ action, actorName, byPatient }) => [action, actorName, byPatient])).toEqual([
    ["booking.request", null, sara],
    ["booking.reschedule", null, sara],
    ["reservation.cancel", null, sara],
    ["booking.request", null, { fullName: "Omar Ali", fullNameAr: "عمر علي" }],
    ["booking.request", null, undefined],
  ]);
  expect(await read(`?actor=${seats.reception.id}`)).toEqual([]);

  // An archive may bring entries by patients whom this clinic doesn't have.
  const stranger = putPatient(platform, { clinicId: clinics.dhifaf.id });
  // Points every entry at a patient of another clinic. The log then shows empty names instead of
  // that patient's.
  platform.store.run("update activity set inPortalOf = ?", stranger);
  expect((await read())[0]?.byPatient).toEqual({ fullName: "", fullNameAr: "" });
});

test("a patient can move a booking once a week to a free time, and the clinic reviews it again", async () => {
  const { platform, patient, put, alertsOf, as } = await openPortal();
  // At the clinic this is Monday at 11:00, and the next one is Tuesday at 11:00. It is confirmed,
  // so that the move can be seen to take that back.
  const id = put("2025-03-10T08:00:00.000Z", { confirmedAt: platform.clock.iso() });
  put("2025-03-11T08:00:00.000Z");
  const move = async (slot: object, reservationId = id) => {
    const { status, body } = await patient("POST", path, { op: "reschedule", reservationId, ...slot });
    return status === 200 ? body : [status, body.reason ?? body.error];
  };
  // The dentist is busy on Tuesday at eleven, the others are not.
  expect(await move({ dayOffset: 2, hour: 11 })).toEqual([409, "slot_taken"]);
  expect(await move({ dayOffset: 2, hour: 24 })).toEqual([400, "bad_request"]);
  expect(await move({ dayOffset: 14, hour: 11 })).toEqual([400, "bad_request"]);
  // 11:15 overlaps the half hour from 11:00 that this very booking holds. A booking doesn't stand
  // in its own way.
  expect(await move({ dayOffset: 1, hour: 11, minute: 15 })).toEqual({ ok: true });
  const { body: book } = await as("reception")("GET", "/api/staff/reservations");
  expect(book[0]).toMatchObject({
    id,
    slotStart: "2025-03-10T08:15:00.000Z",
    prevSlotStart: "2025-03-10T08:00:00.000Z",
    rescheduledAt: expect.any(String),
    status: "booked",
    channel: "website",
    confirmedAt: null,
  });
  expect(await alertsOf("reception")).toEqual([["change", "تغيّر الموعد · moved"]]);

  // Asking for the slot that it already has is accepted in spite of the weekly limit, so a
  // repeated request gets the same answer. A different slot is refused.
  expect(await move({ dayOffset: 1, hour: 11, minute: 15 })).toEqual({ ok: true });
  expect(await move({ dayOffset: 9, hour: 11 })).toEqual([409, "limit"]);
  // Written straight to the store, past the limit, so that the visit still lies ahead when the
  // clock reaches 16 March.
  platform.store.update("reservations", id, { slotStart: "2025-03-20T08:00:00.000Z" });
  platform.clock.advance(7 * DAY);
  // The phone's clock is wrong: the day that the patient saw counts.
  expect(await move({ dateKey: "2025-03-21", dayOffset: -300, hour: 11 })).toEqual({ ok: true });
  const { body: later } = await as("reception")("GET", "/api/staff/reservations");
  expect(later).toContainEqual(expect.objectContaining({ id, slotStart: "2025-03-21T08:00:00.000Z" }));
  // The clinic's clock was ahead when the booking was moved.
  platform.clock.advance(-DAY);
  // rescheduledAt now lies in the future. Such a time doesn't count as a move in the past week, or
  // the patient would have to wait longer than seven days.
  expect(await move({ dateKey: "2025-03-21", hour: 12 })).toEqual({ ok: true });
  const request = put("2025-03-20T09:00:00.000Z", { status: "requested" });
  // The clock is at 15 March by now, so an offset of 5 means 20 March. What stands in the way is
  // the status: a request that the clinic hasn't accepted can't be moved.
  expect(await move({ dayOffset: 5, hour: 13 }, request)).toEqual([409, "booking_is_requested"]);
});

test.each([
  ["new_patient", "First visit", "الزيارة الأولى"],
  ["follow_up", "Follow-up", "زيارة متابعة"],
  ["new_category", "Appointment", "موعد"],
])("a visit of the kind %s is called that, whatever the staff noted as its reason", async (...kind) => {
  const [visitIntent, titleEn, titleAr] = kind;
  const { put, upcoming } = await openPortal();
  put("2025-03-10T08:00:00.000Z", { visitIntent, chiefComplaint: "Owes 50, pay first" });
  const visits = await upcoming();
  expect(visits).toMatchObject([{ titleEn, titleAr }]);
  // Searches the whole answer, so that the staff's remark can't turn up in a field other than the
  // title either.
  expect(JSON.stringify(visits)).not.toContain("Owes");
});

test("a coming visit no longer names an owner who has left the clinic", async () => {
  const { as, put, upcoming } = await openPortal();
  put("2025-03-10T08:00:00.000Z", { assignedClinicianId: seats.owner.id });
  expect(await upcoming()).toMatchObject([{ withEn: seats.owner.fullName }]);
  await as("owner")("POST", "/api/staff/account/delete", { confirm: true });
  expect(await upcoming()).toMatchObject([{ withAr: "", withEn: "" }]);
});

test("a patient can tell a visit that the clinic called off from a request that it declined", async () => {
  const { platform, patient, put, upcoming, as } = await openPortal();
  const reception = as("reception");
  // Confirmed first and then moved by the patient, which takes the confirmation away. It still
  // counts as called off, not as declined, when the clinic cancels it.
  const moved = put("2025-03-10T08:00:00.000Z", { confirmedAt: platform.clock.iso() });
  const visits = [
    put("2025-03-10T08:00:00.000Z", { channel: null }),
    put("2025-03-11T08:00:00.000Z", { channel: "website", status: "requested" }),
    // It was confirmed at once, and nobody has looked at it yet.
    put("2025-03-12T06:00:00.000Z", { channel: "website" }),
    moved,
  ];
  await patient("POST", path, { op: "reschedule", reservationId: moved, dayOffset: 3, hour: 11 });
  for (const id of visits)
    await reception("PATCH", `/api/staff/reservations/${id}`, { status: "canceled", canceledReason: "Rain" });
  // called_off stands for a visit that had been booked, confirmed or not. The second one was only
  // requested, so its kind is null, and its alert below says declined.
  expect(await upcoming()).toMatchObject([
    { status: "canceled", kind: "called_off", declineReason: "Rain" },
    { status: "canceled", kind: null, declineReason: "Rain" },
    { status: "canceled", kind: "called_off", declineReason: "Rain" },
    { status: "canceled", kind: "called_off", declineReason: "Rain" },
  ]);
  const told = platform.store.all<{ subject: string }>("select subject from patientAlerts order by rowid");
  expect(told.map(({ subject }) => subject)).toEqual([
    "booking_moved",
    "booking_canceled",
    "booking_declined",
    "booking_canceled",
    "booking_canceled",
  ]);
});

test("the patient sees their own visits from today on, and those that the clinic canceled", async () => {
  const { platform, put, upcoming, patient } = await openPortal();
  const serviceId = putService(platform, { nameEn: "Crown", nameAr: "" });
  const canceled = { status: "canceled", canceledReason: "Closed that day" };
  // The first visit began at 09:30 and it is 11:00 now. It is shown because it is today's and the
  // patient has arrived. The second is shown because the clinic canceled it, not the patient.
  const shown = [
    put("2025-03-09T06:30:00.000Z", { status: "arrived", chiefComplaint: "Pain" }),
    put("2025-03-12T08:00:00.000Z", {
      ...canceled,
      channel: "website",
      note: "Broken",
      serviceId,
      assignedClinicianId: null,
      bookingRef: "BK-7QX2MA",
    }),
  ];
  // None of the visits from here on may appear: yesterday's, a canceled one whose time is over,
  // one that the patient canceled, a completed and a missed one, and another patient's.
  put("2025-03-08T08:00:00.000Z");
  put("2025-03-09T07:00:00.000Z", canceled);
  put("2025-03-12T08:00:00.000Z", { ...canceled, canceledByPatient: true });
  for (const status of ["completed", "no_show"]) put("2025-03-09T07:00:00.000Z", { status });
  const foreign = put("2025-03-12T08:00:00.000Z", { patientId: putPatient(platform) });

  const { fullName, fullNameAr } = seats.dentist;
  // The service has no Arabic name, so titleAr falls back to the English one. The reason that
  // staff noted for the first visit, Pain, doesn't appear.
  expect(await upcoming()).toEqual([
    {
      id: shown[0],
      dateKey: "2025-03-09",
      time: "09:30",
      titleAr: "الزيارة الأولى",
      titleEn: "First visit",
      withAr: fullNameAr,
      withEn: fullName,
      status: "arrived",
      kind: null,
      slotMinutes: 30,
      declineReason: null,
      ref: null,
    },
    {
      id: shown[1],
      dateKey: "2025-03-12",
      time: "11:00",
      titleAr: "Crown",
      titleEn: "Crown",
      withAr: "",
      withEn: "",
      status: "canceled",
      kind: null,
      slotMinutes: 30,
      declineReason: "Closed that day",
      ref: "BK-7QX2MA",
      note: "Broken",
    },
  ]);
  platform.store.update("seats", seats.dentist.id, { archivedAt: platform.clock.iso() });
  expect((await upcoming())[0]).toMatchObject({ id: shown[0], withAr: "", withEn: "" });
  for (const op of ["cancel", "reschedule"]) {
    const slot = { dayOffset: 1, hour: 12 };
    expect((await patient("POST", path, { op, reservationId: foreign, ...slot })).status).toBe(404);
  }
});

test("whoever gets the portal later reads there only the reasons that were meant for them", async () => {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const patientId = putPatient(platform);
  const put = (day: number, row: object) =>
    putBooking(platform, { patientId, slotStart: `2025-03-${day}T08:00:00.000Z`, ...row });
  const online = { channel: "website" };
  // These rows are stored as canceled from the start, without the staff's route below. Their
  // reason is shown only where the booking came through the website.
  const byEarlierVersion = { status: "canceled", canceledReason: "Doesn't pay" };
  put(10, byEarlierVersion);
  put(11, { ...byEarlierVersion, ...online, canceledReason: "Closed" });
  // The id serves as the reason, so a reason that shows up can be traced to its visit. The patient
  // has no portal yet, so the reason for the 12th stays hidden later. The 13th was booked through
  // the website and shows it.
  for (const id of [put(12, {}), put(13, online)])
    await as("reception")("PATCH", `/api/staff/reservations/${id}`, {
      status: "canceled",
      canceledReason: id,
    });
  // Has to come after the cancellations. For a patient who has the portal by then, the reason is
  // shown even if the visit didn't come through the website.
  openPortalFor(platform, patientId);
  const visits: PortalVisit[] = (await (await signIn(clinic))("GET", "/api/portal/upcoming")).body;
  expect(visits.map(({ declineReason }) => declineReason)).toEqual([null, "Closed", null, visits[3]?.id]);
});

test("a father reads which child's visit it is: what he wrote, and the name that staff have written. The child reads neither", async () => {
  const clinic = await openPortal();
  const { platform, patient, wish, as, put } = clinic;
  const child = putPortalPatient(platform, { username: "nour1", fullName: "Nour Ali", fullNameAr: "" });
  const note = "لابنتي نور";
  const { id } = (await patient("POST", path, { ...wish, note })).body;
  const own = (await patient("POST", path, { ...wish, time: "12:00" })).body.id;
  const byStaff = put("2025-03-10T12:00:00.000Z");
  const seen = async (by = patient) =>
    (await by("GET", "/api/portal/upcoming")).body.map((visit: PortalVisit) => [
      ...[visit.id, visit.note, visit.forAr, visit.forEn],
    ]);
  const others = [
    [own, "Pain", undefined, undefined],
    [byStaff, undefined, undefined, undefined],
  ];
  const reception = as("reception");
  const booking = `/api/staff/reservations/${id}`;
  expect(await seen()).toEqual([[id, note, undefined, undefined], ...others]);

  // The name is his as long as nobody has written another one, also with her file.
  await reception("POST", `${booking}/link-chart`, { patientId: child });
  // The file that gets this name is the father's own. His corrected name must not appear as the
  // child's.
  const corrected = { fullName: "Samer Ali", fullNameAr: "سامر علي" };
  await reception("PATCH", `/api/staff/patients/${clinic.patientId}`, corrected);
  expect(await seen()).toEqual([[id, note, undefined, undefined], ...others]);
  await reception("PATCH", booking, { name: "نور", isSamePatient: true });
  expect(await seen()).toEqual([[id, note, "نور", "نور"], ...others]);
  // Linking her file has brought the visit into the child's portal, but without the note or the
  // names.
  expect(await seen(await signIn(clinic, "nour1"))).toEqual([[id, undefined, undefined, undefined]]);
});

test("a child's corrected phone number takes no visit out of the portal of whoever booked it", async () => {
  const { platform, patientId: mother, patient, wish, upcoming, as } = await openPortal();
  const reception = as("reception");
  const children = ["Yusuf Ali", "Noor Ali"].map((fullName) =>
    putPatient(platform, { fullName, fullNameAr: "" }),
  );
  const ids: string[] = [];
  for (const [index, patientId] of children.entries()) {
    const { id } = (await patient("POST", path, { ...wish, time: `1${index}:00`, note: "لابني" })).body;
    await reception("POST", `/api/staff/reservations/${id}/link-chart`, { patientId });
    ids.push(id);
  }
  const numbers = async () => {
    const book = (await reception("GET", "/api/staff/reservations")).body;
    return book.map(({ mobilePhone }: { mobilePhone: string }) => mobilePhone);
  };
  const correct = (patientId: string | undefined, mobilePhone: string) =>
    reception("PATCH", `/api/staff/patients/${patientId}`, { mobilePhone });
  // The bookings hold their mother's number, and correcting a child's number leaves them alone.
  // Otherwise they would drop out of her portal.
  await correct(children[0], "07801112222");
  await correct(children[1], "07803334444");
  expect(await numbers()).toEqual(["07701234567", "07701234567"]);
  expect((await upcoming()).map(({ id }) => id)).toEqual(ids);
  await correct(mother, "0790 555 6666");
  expect(await numbers()).toEqual(["0790 555 6666", "0790 555 6666"]);
  // Staff have given one the child's own number.
  await reception("PATCH", `/api/staff/reservations/${ids[0]}`, { mobilePhone: "07801112222" });
  // The first booking now holds the child's number, so it follows the child's correction and not
  // the mother's. The second one still follows hers.
  await correct(children[0], "07807778888");
  await correct(mother, "07701234567");
  expect(await numbers()).toEqual(["07807778888", "07701234567"]);
});

test("a visit that a father booked for his son stays in his portal as long as it has his phone number", async () => {
  const { platform, patientId: father, patient, wish, as, ask } = await openPortal();
  const son = putPatient(platform, { fullName: "Mazin Ali", fullNameAr: "" });
  const { id } = (await patient("POST", path, wish)).body;
  const booking = `/api/staff/reservations/${id}`;
  const reception = as("reception");
  const changed = async (changes: object) => (await reception("PATCH", booking, changes)).body.patientId;
  const seen = async (by = patient) =>
    (await by("GET", "/api/portal/upcoming")).body.map((visit: PortalVisit) => visit.id);

  // The change takes the booking off his file, as the null shows. It stays in his portal because
  // it still has his phone number.
  expect([await changed({ name: "Mazin", isSamePatient: false }), await seen()]).toEqual([null, [id]]);
  await reception("POST", `${booking}/link-chart`, { patientId: son });
  expect(await seen()).toEqual([id]);
  // His own number is corrected, and he signs in with it.
  await reception("PATCH", `/api/staff/patients/${father}`, { mobilePhone: "07801112222" });
  const again = await signIn({ ask }, "sara1", "07801112222");
  expect(await seen(again)).toEqual([id]);
  await changed({ slotStart: "2025-03-11T07:00:00.000Z" });
  // Moving the visit tells both the son, whose file it is on, and the father, whose number it has.
  // Which id sorts first isn't known, so both lists are sorted.
  const told = platform.store.all<{ patientId: string }>(
    "select patientId from patientAlerts order by patientId",
  );
  expect(told.map(({ patientId }) => patientId)).toEqual([father, son].sort());

  // Neither the file nor the number is the father's any more, so the visit leaves his portal.
  await changed({ mobilePhone: "07705550000" });
  expect(await seen(again)).toEqual([]);
});
