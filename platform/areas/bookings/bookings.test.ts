/*
 * Drives the staff routes of the appointment book as a page would, and checks both the answers and
 * what each change leaves behind. Each test opens a clinic of its own, so no rows carry over from
 * one to the next. Bookings are put straight into the store where only their state matters, and
 * made through the route where the making itself is tested. Requests then go out under a staff
 * seat, and the results are read back from the book, the alerts, the patient's messages or the
 * activity log. Time comes from the platform's clock, which a test advances where one moment must
 * come after another.
 */
import { expect, test } from "vitest";
import type { Reservation } from "../../../src/data/records/bookings.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putBooking, putPatient } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

const path = "/api/staff/reservations";
/**
 * Keeps the order of the answer, so comparing names also checks the sorting.
 */
const names = (bookings: Reservation[]) => bookings.map(({ name }) => name);

/**
 * What the booking form sends. The start has no milliseconds and the phone has Arabic digits.
 * Without a clinician the booking is stored as shared, although this says false.
 */
const booking = {
  patientId: null,
  name: "Noor Hadi",
  nameAr: "نور هادي",
  mobilePhone: "٠٧٧٠ ٩٩٩ ٠٠٠٠",
  sex: "female",
  chiefComplaint: "Pain",
  duration: "30 min",
  slotStart: "2025-03-09T22:30:00Z",
  slotMinutes: 30,
  assignedClinicianId: null,
  shared: false,
  visitIntent: "new_patient",
};

test("bookings are found by start, by overlap and by code, and waiting requests are counted", async () => {
  const { platform, as } = openClinic();
  // `time` is a day and hour of March 2025: "10T09:00" becomes 2025-03-10T09:00:00.000Z. `row` is
  // spread last, so it can replace even the start.
  const put = (name: string, time: string, row = {}) =>
    putBooking(platform, { name, slotStart: `2025-03-${time}:00.000Z`, ...row });
  const patientId = putPatient(platform);
  // Put in first although it starts last, so the lists below are right only if they are sorted by
  // start. It is canceled too: the book leaves out archived bookings, not canceled ones.
  const later = put("later", "10T09:00", { status: "canceled", bookingRef: "BK-7QX2MA", patientId });
  put("long", "09T08:00", { slotMinutes: 120 });
  put("before", "09T09:30");
  put("asks", "09T10:00", { status: "requested", patientId });
  put("behind", "09T10:30");
  const reception = as("reception");
  const read = async (query: string) => (await reception("GET", path + query)).body;

  // Without a range the limits are "" and "~", and as text every stored start lies between them.
  expect(names(await read(""))).toEqual(["long", "before", "asks", "behind", "later"]);
  // The range includes its start and excludes its end: "before" at 09:30 is in, "behind" at 10:30
  // is out. Only the start counts here, so "long" is missing although it lasts from 08:00 to
  // 10:00.
  const day = "?from=2025-03-09T09%3A30%3A00.000Z&to=2025-03-09T10%3A30%3A00.000Z";
  expect(names(await read(day))).toEqual(["before", "asks"]);
  // This window runs from 09:45 to 10:30 and looks at the whole length of a booking, so "long" is
  // found. "behind" starts just as the window ends. "asks" starts within it, at 10:00, but is
  // still only a request.
  expect(names(await read("?overlapStart=2025-03-09T09%3A45%3A00.000Z&overlapMinutes=45"))).toEqual([
    "long",
    "before",
  ]);
  // The same code in small letters, without its prefix, with spaces, with a longer dash, with a
  // direction mark and Arabic digits, and within a sentence.
  for (const typed of [
    "bk-7qx2ma",
    "7QX2MA",
    "bk 7qx 2ma",
    "BK–7QX2MA",
    "\u200fBK٧QX٢MA",
    "الرمز: BK-7QX2MA.",
  ]) {
    // The typed text stands on both sides so that a failure shows which spelling was not
    // understood.
    expect([typed, names(await read(`?ref=${encodeURIComponent(typed)}`))]).toEqual([typed, ["later"]]);
  }
  // An empty code is still a question about a code, so it must find nothing and not fall through
  // to the whole book. Part of a code finds nothing either.
  expect([await read("?ref="), await read("?ref=BK-7QX2MB"), await read("?ref=QX2MA")]).toEqual([[], [], []]);
  // The start in the third argument replaces the one made from "09T10:00". Requests are counted
  // and listed whatever their date, so one that is a year ahead belongs to both answers.
  put("asks for next year", "09T10:00", { status: "requested", slotStart: "2026-03-09T10:00:00.000Z" });
  expect(await read("?count=requested")).toEqual({ count: 2 });
  expect(names(await read("?status=requested"))).toEqual(["asks", "asks for next year"]);
  // An id is answered with the booking itself, not with a list. For another clinic the same id is
  // a 404, as if there were no such booking.
  expect(await read(`?id=${later}`)).toMatchObject({ id: later, name: "later" });
  expect((await as("secondOwner")("GET", `${path}?id=${later}`)).status).toBe(404);

  const patient = `patientId=${patientId}`;
  // The patient narrows every kind of question. Only "asks" and "later" have this file, so the
  // overlap below, which found "long" and "before", is now empty.
  expect(names(await read(`?${patient}`))).toEqual(["asks", "later"]);
  expect(names(await read(`${day}&${patient}`))).toEqual(["asks"]);
  expect(await read(`?overlapStart=2025-03-09T09%3A45%3A00.000Z&overlapMinutes=45&${patient}`)).toEqual([]);
  expect(await read("?ref=bk-7qx2ma&patientId=nobody")).toEqual([]);
  expect([
    await read(`?count=requested&${patient}`),
    await read("?count=requested&patientId=nobody"),
  ]).toEqual([{ count: 1 }, { count: 0 }]);
  expect((await as("secondOwner")("GET", path)).body).toEqual([]);
  expect((await reception("GET", `${path}?from=yesterday`)).status).toBe(400);
});

test("a booking for a patient with a file has the sex from the file", async () => {
  const { platform, as } = openClinic();
  // The form says female and the file says male. The file wins, because the form doesn't ask about
  // the sex of a patient who has one.
  const patientId = putPatient(platform, { sex: "male" });
  const made = await as("reception")("POST", path, { ...booking, patientId, clientRef: "b1" });
  expect(made.body).toMatchObject({ patientId, sex: "male" });
});

test("staff can book any time, once for each reference, and the dentist is told unless they booked it themselves", async () => {
  const { platform, as } = openClinic();
  const [reception, dentist] = [as("reception"), as("dentist")];
  // The same time is taken already, and the booking below is made all the same.
  putBooking(platform, { slotStart: "2025-03-09T22:30:00.000Z" });

  const made = await reception("POST", path, { ...booking, clientRef: "b1" });
  expect(made).toMatchObject({
    status: 200,
    body: {
      ...booking,
      // Half past one at night in Baghdad, so already the next day.
      slotStart: "2025-03-09T22:30:00.000Z",
      dayKey: "2025-03-10",
      status: "booked",
      shared: true,
      confirmedAt: expect.any(String),
    },
  });
  // A page that sends its request again with the same reference gets the first booking back, not a
  // second one.
  expect((await reception("POST", path, { ...booking, clientRef: "b1" })).body.id).toBe(made.body.id);

  // A booking that replaces a missed one takes over two things from it: its start, as
  // `rebookedFromSlot`, and what the patient wrote.
  const missedVisit = { slotStart: "2025-03-02T08:00:00.000Z", note: "For my wife Noor" };
  const missed = putBooking(platform, { status: "no_show", ...missedVisit });
  // Sent without a reference, first by the dentist and then by reception, so that the two answers
  // differ only in who booked.
  const his = { ...booking, assignedClinicianId: seats.dentist.id, rebookedFromId: missed };
  const { slotStart: rebookedFromSlot, note } = missedVisit;
  expect((await dentist("POST", path, his)).body).toMatchObject({ rebookedFromSlot, note });
  // Still empty after two bookings: the first had no clinician to tell, and the second was made by
  // the dentist himself.
  expect((await dentist("GET", "/api/staff/notifications")).body).toEqual([]);
  const { id } = (await reception("POST", path, his)).body;
  expect((await dentist("GET", "/api/staff/notifications")).body).toMatchObject([
    {
      type: "new_booking",
      body: "نور هادي · Noor Hadi · موعد جديد · new booking · 10/03/2025 · 01:30",
      ref: id,
      toStaffId: seats.dentist.id,
      urgent: false,
    },
  ]);
});

test("a booking needs people of the clinic and an allowed length", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  // This patient exists, but files are looked up within the clinic of whoever asks, so the id is
  // refused like an unknown one.
  const elsewhere = putPatient(platform, { clinicId: seats.secondOwner.clinicId });
  for (const wrong of [
    { name: " " },
    { sex: "" },
    { slotStart: "2025-03-10" },
    { slotMinutes: 0 },
    { slotMinutes: 481 },
    { patientId: elsewhere },
    { assignedClinicianId: seats.reception.id },
    { assignedClinicianId: seats.secondOwner.id },
    { rebookedFromId: "nothing" },
  ]) {
    // Each case spoils one field, and the refusal must name that very field.
    const [field] = Object.keys(wrong);
    const { status, body } = await reception("POST", path, { ...booking, ...wrong });
    expect([status, body.detail]).toEqual([400, field]);
  }
});

test("a moved, referred or canceled booking tells its dentists and the patient who made it", async () => {
  const { platform, as } = openClinic();
  const patientId = putPatient(platform);
  const id = putBooking(platform, { patientId, channel: "website", bookingRef: "BK-7QX2MA" });
  const [reception, dentist, secure, owner] = [as("reception"), as("dentist"), as("secure"), as("owner")];
  // Every change in this test is made by reception, which is why reception hears of none of them
  // at the end.
  const change = async (changes: object) => {
    platform.clock.advance(1); // alerts of the same moment have no order
    return (await reception("PATCH", `${path}/${id}`, changes)).body;
  };
  const first = (await reception("GET", path)).body[0].slotStart;

  // Only the start is read from this request. 21:00 UTC is midnight in Baghdad, so the day becomes
  // 12 March and not the 11 March that the page sent, and the confirmation time comes from the
  // platform's clock.
  const moved = await change({ slotStart: "2025-03-11T21:00:00Z", dayKey: "2025-03-11", confirmedAt: "now" });
  expect(moved).toMatchObject({
    slotStart: "2025-03-11T21:00:00.000Z",
    dayKey: "2025-03-12",
    prevSlotStart: first,
    rescheduledAt: expect.any(String),
    confirmedAt: expect.stringMatching(/^2025-03-09T/),
  });
  // The same time again, written without milliseconds. It is compared after reading, so this is no
  // move: `prevSlotStart` must keep the first time, and nobody is told twice.
  expect(await change({ slotStart: "2025-03-11T21:00:00Z" })).toEqual(moved);
  await change({ assignedClinicianId: seats.secure.id, shared: false });
  expect(await change({ status: "canceled", canceledReason: " Closed that day " })).toMatchObject({
    patientId,
    status: "canceled",
    canceledAt: expect.any(String),
    canceledReason: "Closed that day",
  });
  // Canceling again without a reason answers the booking as it is. The lists below have no second
  // alert, message or log entry for it.
  await change({ status: "canceled" });

  // An alert's text is joined with " · ": both names, the event in Arabic, the event in English,
  // then date and time. Index 3 is the English event, such as "new booking".
  const heard = async (ask: typeof reception) =>
    (await ask("GET", "/api/staff/notifications")).body.map((alert: { body: string; urgent: boolean }) => [
      alert.body.split(" · ")[3],
      alert.urgent,
    ]);
  // Only the first change concerned a booking for today.
  const [moving, referring, canceling] = [
    ["moved", true],
    ["referred", false],
    ["canceled", false],
  ];
  // Newest first. The dentist hears that the booking went to a colleague, but not that it was
  // canceled later, when it was no longer his.
  expect(await heard(dentist)).toEqual([referring, moving]);
  expect(await heard(secure)).toEqual([canceling, referring]);
  expect(await heard(owner)).toEqual([canceling, referring, moving]);
  expect(await heard(reception)).toEqual([]);

  // The patient reads about the time and the cancellation. The change of dentist isn't among their
  // messages.
  const told = "select subject, body from patientAlerts where patientId = ? order by rowid";
  expect(platform.store.all(told, patientId)).toEqual([
    {
      subject: "booking_moved",
      body: "Your appointment was moved to: Wednesday 12 March · 00:00 (before: Sunday 9 March · 11:00)",
    },
    {
      subject: "booking_canceled",
      body: "The clinic canceled your appointment: Wednesday 12 March · 00:00\nClosed that day",
    },
  ]);
  // Five requests leave three entries, since the repeated move and the repeated cancellation
  // changed nothing. Times are logged as the clinic's clock shows them: 08:00 UTC is 11:00.
  expect(platform.store.all("select action, actorName, ref, changes from activity order by rowid")).toEqual([
    {
      action: "booking.reschedule",
      actorName: seats.reception.fullName,
      ref: "BK-7QX2MA",
      changes: { time: { before: "09/03/2025 · 11:00", after: "12/03/2025 · 00:00" } },
    },
    ...["booking.reassign", "reservation.cancel"].map((action) => ({
      ...{ action, actorName: seats.reception.fullName, ref: "BK-7QX2MA", changes: null },
    })),
  ]);
});

test("a website booking counts as reviewed when staff save it with the same time or dentist", async () => {
  const { platform, as } = openClinic();
  const slotStart = "2025-03-10T08:00:00.000Z";
  // Each of the two takes its own way through the code: the same time ends in `markReviewed`,
  // while the same dentist is written again without an alert. Both fill `confirmedAt`, and the
  // first must not set `prevSlotStart`.
  for (const same of [{ slotStart }, { assignedClinicianId: seats.dentist.id, shared: false }]) {
    const id = putBooking(platform, { channel: "website", slotStart });
    const { body } = await as("reception")("PATCH", `${path}/${id}`, same);
    expect(body).toMatchObject({ ...same, confirmedAt: expect.any(String), prevSlotStart: null });
  }
  expect((await as("dentist")("GET", "/api/staff/notifications")).body).toEqual([]);
});

type Desk = ReturnType<ReturnType<typeof openClinic>["as"]>;
/**
 * What a case can use to arrange something after the file is made and before the correction under
 * test.
 */
type Made = {
  platform: ReturnType<typeof openClinic>["platform"];
  file: string;
  reception: Desk;
  correct: (contact: object, isSamePatient?: boolean) => ReturnType<Desk>;
};

/** What becomes of the file. */
type Corrected = { fullName?: string; fullNameAr?: string };

// A row has a label, what the page sends, its answer to whether this is the same patient, the
// names that the file gets (null if it keeps its own) and perhaps something that happens first.
// "Noor Hadi" counts two names, so "Noor" with one is not taken over and "Noor Hadi Ali" with
// three is. Without an answer, the new name must be the file's own in other letters: "NOOR HADI"
// passes, "Noor Hadi Ali" doesn't. `seen` is the name that the page was showing, which must still
// be the present one.
test.each<
  [
    string,
    { name: string; mobilePhone?: string; seen?: object },
    boolean | undefined,
    Corrected | null,
    ((made: Made) => unknown)?,
  ]
>([
  ["a typo", { name: "Noor Hady" }, true, { fullName: "Noor Hady" }],
  [
    "more names, and another way to write the phone",
    { name: "Noor Hadi Ali", mobilePhone: "+964 770 999 0000" },
    true,
    { fullName: "Noor Hadi Ali" },
  ],
  [
    "the same name in other letters, about which nobody is asked",
    { name: "NOOR HADI" },
    undefined,
    { fullName: "NOOR HADI" },
  ],
  ["fewer names", { name: "Noor" }, true, null],
  ["another person", { name: "Mazin Hadi" }, false, null],
  ["a page that doesn't ask", { name: "Noor Hadi Ali" }, undefined, null],
  [
    "a file with another booking",
    { name: "Noor Hady" },
    true,
    null,
    ({ platform, file }) => putBooking(platform, { patientId: file, name: "Noor Hadi" }),
  ],
  [
    "a file that has kept its whole name before",
    { name: "Noor Hady" },
    true,
    null,
    ({ correct }) => correct({ name: "Noor" }, true),
  ],
  [
    "a file that has its Arabic name by now",
    { name: "Noor Hady" },
    true,
    { fullName: "Noor Hady" },
    ({ reception, file }) => reception("PATCH", `/api/staff/patients/${file}`, { fullNameAr: "نور هادي" }),
  ],
  [
    "that Arabic name",
    { name: "نور الهادي" },
    true,
    { fullNameAr: "نور الهادي" },
    ({ reception, file }) => reception("PATCH", `/api/staff/patients/${file}`, { fullNameAr: "نور هادي" }),
  ],
  [
    "a name in the other script, by which people look for patients too",
    { name: "نور هادي" },
    true,
    { fullNameAr: "نور هادي" },
  ],
  [
    "the English name of a file that has only an Arabic one",
    { name: "Noor Hadi" },
    true,
    { fullName: "Noor Hadi", fullNameAr: "نور هادي" },
    ({ reception, file }) => reception("PATCH", `/api/staff/patients/${file}`, { fullName: "نور هادي" }),
  ],
  [
    "a name that a colleague has corrected in the file, by a page that still has the old one",
    { name: "Noor Hady", seen: { name: ["Noor Hadi", ""] } },
    true,
    null,
    ({ reception, file }) => reception("PATCH", `/api/staff/patients/${file}`, { fullName: "Nour Hadi" }),
  ],
  [
    "a typo, by a page that has the present name",
    { name: "Noor Hady", seen: { name: ["Noor Hadi", ""] } },
    true,
    { fullName: "Noor Hady" },
  ],
  [
    "a second typo",
    { name: "Noor Haady" },
    true,
    { fullName: "Noor Haady" },
    ({ correct }) => correct({ name: "Noor Hadii" }, true),
  ],
  [
    "a file from before the booking",
    { name: "Noor Hady" },
    true,
    null,
    ({ platform, file }) =>
      platform.store.update("patients", file, { createdAt: "2025-01-01T00:00:00.000Z" }),
  ],
])(
  "a file that was made from a booking gets its corrected name, and no other file does: %s",
  async (_what, contact, isSamePatient, expected, happen) => {
    const { platform, as } = openClinic();
    const reception = as("reception");
    // Without an Arabic name, so that the file starts with none and the cases can add one.
    const { id } = (await reception("POST", path, { ...booking, nameAr: "" })).body;
    // A file counts as made from the booking only if it is newer. Made at the same moment, it
    // would keep its name in every case.
    platform.clock.advance(60_000);
    const file = (await reception("POST", `${path}/${id}/link-chart`, { isNew: true })).body.patient.id;
    const correct: Made["correct"] = (contact, isSamePatient) =>
      reception("PATCH", `${path}/${id}`, { ...contact, isSamePatient });
    // Runs before the file is read and the log is emptied, so its own changes to the file are not
    // taken for those of the correction.
    await happen?.({ platform, file, reception, correct });
    const read = async () => (await reception("GET", `/api/staff/patients/${file}`)).body;
    const before = await read();
    platform.store.run("delete from activity");

    // `seen` only says what the page was showing. It is no part of the booking, so it isn't
    // expected in the answer.
    const { seen: _seen, ...typed } = contact;
    // The booking takes the new name in every case, also where the file keeps its own.
    expect((await correct(contact, isSamePatient)).body).toMatchObject(typed);
    // Spreading null adds nothing, so for those cases the file must be exactly as before.
    expect(await read()).toEqual({ ...before, ...expected });
    const told = platform.store.all("select entityId, changes from activity where action = 'patient.edit'");
    // The log names the fields in its own way and holds only those that changed. A file with an
    // Arabic name alone that gets an English one has both, because the Arabic name moves to the
    // second field.
    const changes = {
      ...(expected?.fullName && { full_name: { before: before.fullName, after: expected.fullName } }),
      ...(expected?.fullNameAr && {
        full_name_ar: { before: before.fullNameAr, after: expected.fullNameAr },
      }),
    };
    expect(told).toEqual(expected ? [{ entityId: file, changes }] : []);
  },
);

test("a grandmother keeps her name when her file was found for a girl who is called like her", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const { id } = (await reception("POST", path, { ...booking, nameAr: "" })).body;
  // The grandmother's file is newer than the booking, has its name and has no other booking, just
  // like a file made from it. Only the note that the platform found it by itself, and not staff,
  // tells the two apart.
  platform.clock.advance(60_000);
  const { name: fullName, mobilePhone, sex } = booking;
  const file = (await reception("POST", "/api/staff/patients", { fullName, mobilePhone, sex, age: 74 })).body;
  expect((await reception("POST", `${path}/${id}/arrive`)).body.patient.id).toBe(file.id);
  // More names and a clear yes: with a file made from the booking, this would rename it.
  const girl = { name: "Noor Hadi Ali", isSamePatient: true };
  // So the row goes on saying whose file it leads to.
  expect((await reception("PATCH", `${path}/${id}`, girl)).body.fileName).toBe(fullName);
});

test("correcting name or phone alerts nobody, and the new phone finds the patient's file", async () => {
  const { platform, as } = openClinic();
  // The stored form of 07805550000, with the country code in place of the first zero. Files are
  // found by this and not by the phone as typed.
  const patientId = putPatient(platform, { phoneKey: "9647805550000" });
  const id = putBooking(platform, { channel: "website" });
  const reception = as("reception");
  const edited = await reception("PATCH", `${path}/${id}`, { name: "sara ali", mobilePhone: "07805550000" });
  // `confirmedAt` stays null because correcting a contact doesn't count as having looked at the
  // booking, unlike a change of time or dentist. The Arabic name is emptied, or Arabic pages would
  // go on showing the old one.
  expect(edited.body).toMatchObject({
    patientId,
    name: "sara ali",
    nameAr: "",
    mobilePhone: "07805550000",
    confirmedAt: null,
  });
  expect((await as("owner")("GET", "/api/staff/notifications")).body).toEqual([]);
  expect((await reception("POST", `${path}/${id}/arrive`)).body.patient.id).toBe(patientId);
});

test("a name and phone that are corrected in the patient's file are right in their bookings too", async () => {
  const { platform, as } = openClinic();
  const patientId = putPatient(platform);
  const reception = as("reception");
  const own = putBooking(platform, { patientId });
  // This has her Arabic name in the first field. The correction looks for either old name there
  // and then writes both new ones, so it gets the English name too.
  const typed = putBooking(platform, { patientId, name: "سارة علي", nameAr: "" });
  // Another name and another number than the file's, so neither is the file's to correct.
  const forSister = putBooking(platform, { patientId, name: "Huda", nameAr: "", phoneKey: "9647805550000" });
  const inHerPortal = { bookedInPortalOf: patientId, fileFoundBy: "staff" };
  // She booked it and it still has her name, although staff chose her son's file. No other
  // patient's name is on it, so it follows hers.
  const forSon = putBooking(platform, {
    ...inHerPortal,
    patientId: putPatient(platform, { fullName: "Ali" }),
  });
  // Here the chosen file belongs to somebody with the very same name. The name on the booking is
  // now that person's and must stay when hers is corrected.
  const forNamesake = putBooking(platform, { ...inHerPortal, patientId: putPatient(platform) });
  const corrected = { fullName: "Sarah Ali", fullNameAr: "سارا علي", mobilePhone: "07701112222" };
  await reception("PATCH", `/api/staff/patients/${patientId}`, corrected);
  const { body } = await reception("GET", path);
  expect(body).toHaveLength(5);
  // The order is left open, and the length above makes sure that there is no further row.
  expect(body).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ id: own, name: "Sarah Ali", nameAr: "سارا علي", mobilePhone: "07701112222" }),
      expect.objectContaining({ id: typed, name: "Sarah Ali", nameAr: "سارا علي", fileName: null }),
      expect.objectContaining({ id: forSister, name: "Huda", nameAr: "", mobilePhone: "07701234567" }),
      expect.objectContaining({ id: forSon, name: "Sarah Ali", nameAr: "سارا علي" }),
      expect.objectContaining({ id: forNamesake, name: "Sara Ali", nameAr: "سارة علي" }),
    ]),
  );
});

test("a booking's state says which changes are possible; a refused one leaves it as it was", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  // Three days after the start that the fixture gives a booking. For somebody who has arrived,
  // only a later day means being sent home. Another time on the same day would leave them arrived.
  const slotStart = "2025-03-12T08:00:00.000Z";
  const contact = { name: "Noor", mobilePhone: "07801112222" };
  const pool = { assignedClinicianId: null, shared: true };
  const canceled = { status: "canceled", canceledReason: "Ill" };
  const states = ["requested", "booked", "arrived", "completed", "canceled", "no_show"] as const;
  // Each row is a change followed by the states that allow it. In all others the answer must be
  // 409.
  for (const [change, ...possibleIn] of [
    [contact, ...states],
    [pool, "requested", "booked", "arrived", "completed", "no_show"],
    [{ slotStart }, "requested", "booked", "arrived", "no_show"],
    // Canceling again answers the booking as it is, with the reason that comes second.
    [canceled, ...states],
    [{ canceledReason: "Ill" }, "canceled"],
    [{ status: "completed" }, "arrived", "completed"],
    [{ status: "arrived" }, "arrived", "completed"],
  ] as const) {
    for (const status of states) {
      // A new booking for each pair, so that no change meets what an earlier one has left.
      const id = putBooking(platform, { status });
      const { status: answered } = await reception("PATCH", `${path}/${id}`, change);
      const isPossible = possibleIn.some((state) => state === status);
      expect([change, status, answered]).toEqual([change, status, isPossible ? 200 : 409]);
      const { body } = await reception("GET", path);
      // A missed patient who gets another time is expected again, and so is one who is sent home with a later day.
      const isExpected = status === "no_show" || status === "arrived";
      const after = "slotStart" in change && isExpected ? "booked" : status;
      // The change is spread last, so its own status wins over `after`: an arrived booking that is
      // completed must read "completed". After a refusal the status is the old one and no reason
      // has slipped in.
      expect(body.find((one: Reservation) => one.id === id)).toMatchObject(
        isPossible ? { status: after, ...change } : { status, canceledReason: null },
      );
    }
  }
  const id = putBooking(platform);
  // No change at all, a status that staff can't set, and a reason that is too long. These are
  // refused as bad requests in whatever state the booking is.
  for (const wrong of [{}, { status: "requested" }, { ...canceled, canceledReason: "x".repeat(301) }]) {
    expect((await reception("PATCH", `${path}/${id}`, wrong)).status).toBe(400);
  }
  expect((await as("secondOwner")("PATCH", `${path}/${id}`, { slotStart })).status).toBe(404);
});

test.each(["arrived", "completed"])(
  "an %s booking is canceled only while its visit holds nothing",
  async (status) => {
    const { platform, as } = openClinic();
    const reception = as("reception");
    putPatient(platform);
    // First with a treatment in the visit, then with an empty visit.
    for (const isTreated of [true, false]) {
      const id = putBooking(platform);
      const { visit } = (await reception("POST", `${path}/${id}/arrive`)).body;
      if (isTreated)
        await reception("POST", `/api/staff/visits/${visit.id}/mx`, { kind: "procedure", cost: 5 });
      // Written straight into the store, since the arrival leaves "arrived" in both cases and the
      // visit must stay as it is.
      platform.store.update("reservations", id, { status });
      const answer = await reception("PATCH", `${path}/${id}`, { status: "canceled" });
      if (isTreated) {
        expect(answer).toMatchObject({
          status: 409,
          body: { reason: "visit_has_data", blockedBy: "mx_items" },
        });
      } else expect(answer).toMatchObject({ status: 200, body: { status: "canceled" } });
      // The visit shares the fate of the cancellation: refused, it is still in the patient's file,
      // and carried out, it is gone.
      const { body: visits } = await reception("GET", `/api/staff/patients/${visit.patientId}/visits`);
      expect(visits.some((one: { id: string }) => one.id === visit.id)).toBe(isTreated);
    }
  },
);
