/*
 * Drives the booking decision routes as staff would, and checks the HTTP answers together with
 * what is left for the patient and in the activity log. Tests open a clinic of their own, put
 * reservations straight into its store, and then post approve or decline for the ids they got
 * back. Bookings made within one test stay there, so an earlier approval can take the time that a
 * later request wants. The fixture's clock matters: 07:59 UTC on 9 March counts as past, and 10
 * March as still to come.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { readOutbox } from "../../core/outbox.ts";
import { putBooking, putPatient } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";
import { putPhone } from "../alerts/devices-fixture.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";

/**
 * 08:00 UTC is 11:00 by the clinic's clocks, the hour that the messages to patients show. Rows
 * that override only slotStart still pass this dayKey.
 */
const tomorrow = { slotStart: "2025-03-10T08:00:00.000Z", dayKey: "2025-03-10" };
const request = { ...tomorrow, status: "requested", channel: "website" };
const path = (id: string, step: string) => `/api/staff/reservations/${id}/${step}`;

test("the patient is told once whether their request was approved or declined", async () => {
  const { platform, as } = openClinic();
  const patientId = putPatient(platform);
  const wanted = putBooking(platform, { ...request, patientId });
  const unwanted = putBooking(platform, { ...request, patientId, slotStart: "2025-03-10T09:00:00.000Z" });
  const reception = as("reception");
  // The second round repeats both decisions. Approve returns a booking that is no longer
  // "requested" as it stands, and decline does so with a canceled one, both before any message or
  // journal entry. The counts below would double otherwise.
  for (const _ of [1, 2]) {
    expect((await reception("POST", path(wanted, "approve"), {})).body).toMatchObject({
      id: wanted,
      status: "booked",
      confirmedAt: expect.any(String),
    });
    expect(
      (await reception("POST", path(unwanted, "decline"), { reason: "We are full" })).body,
    ).toMatchObject({
      id: unwanted,
      status: "canceled",
      canceledReason: "We are full",
      canceledAt: expect.any(String),
    });
  }
  // Order by rowid is order of insertion, so the approval comes first. The exact list also proves
  // that the second round added nothing.
  const told = platform.store.all("select kind, subject, body, bodyAr from patientAlerts order by rowid");
  expect(told).toEqual([
    {
      kind: "system",
      subject: "booking_approved",
      body: "Your appointment is confirmed: Monday 10 March · 11:00",
      bodyAr: "تأكّد موعدك: الاثنين، ١٠ آذار · ١١:٠٠",
    },
    expect.objectContaining({ subject: "booking_declined", body: expect.stringMatching(/We are full$/) }),
  ]);
  // A decline goes through cancelBooking, so the log has it as a cancellation, not as an action of
  // its own.
  const actions = platform.store.all<{ action: string }>("select action from activity order by rowid");
  expect(actions.map(({ action }) => action)).toEqual(["reservation.confirm", "reservation.cancel"]);
});

/**
 * The visit's time has gone by when staff answer, which makes this a request that was left
 * waiting.
 */
const lastWeek = { slotStart: "2025-03-04T08:00:00.000Z", createdAt: "2025-03-03T08:00:00.000Z" };
/**
 * Made on 5 March, after the request of 3 March, for a visit on 12 March. The cases turn on this
 * order: the one with createdAt 1 March is an earlier booking and doesn't silence the message.
 */
const since = { createdAt: "2025-03-05T08:00:00.000Z", slotStart: "2025-03-12T08:00:00.000Z" };

/** Staff have said that Sara's request is for her child. */
const ofChild = { note: "تسوس", patientId: null, bookedInPortalOf: "sara" };

// Each row is laid over the late request, and others are further bookings of the same patient. No
// message is expected where a later booking stands for the same person, where the patient was here
// at that time, or where the booking was never a waiting request. A later booking with another
// child's name, or with no note after one for a child, counts as somebody else's.
test.each<[whose: string, row: object, others: object[], isTold: boolean]>([
  ["a patient", {}, [], true],
  ["a patient who has had another visit booked before", {}, [{ ...since, createdAt: "2025-03-01" }], true],
  ["a patient whose later booking was canceled", {}, [{ ...since, status: "canceled" }], true],
  ["a patient who has booked again since", {}, [since], false],
  ["a mother who booked for a child, and has again since", { perhaps: true }, [since], false],
  ["a mother who booked for a child, then for herself", { perhaps: true }, [{ ...since, note: null }], true],
  [
    "a mother who has booked for another child since",
    { perhaps: true },
    [{ ...since, note: "لابنتي نور" }],
    true,
  ],
  [
    "a mother whose next booking, in the same words, is for her child",
    { note: "تسوس" },
    [{ ...since, ...ofChild }],
    false,
  ],
  [
    "a mother who booked for her child, and has again in the same words",
    ofChild,
    [{ ...since, note: "تسوس" }],
    false,
  ],
  ["a patient whose later request waits too", {}, [{ ...since, status: "requested" }], true],
  ["a patient who was here at that time", {}, [{ ...lastWeek, status: "completed" }], false],
  ["a patient whose booking stood", { status: "booked" }, [], false],
])(
  "%s whose request is declined days later reads whether nobody had answered it",
  async (_whose, { perhaps, ...row }: { perhaps?: boolean }, others, isTold) => {
    const clinic = openClinic();
    const { platform, as } = clinic;
    // The id must equal bookedInPortalOf in ofChild. Those rows have patientId null, so that field
    // is their only tie to this patient.
    const patientId = putPortalPatient(platform, { id: "sara" });
    const patient = await signIn(clinic);
    // With a phone registered, the empty outbox at the end means that nothing was sent, not that
    // there was no device to send to.
    await putPhone(patient, "portal", "sara");
    // The note says "for my son Yusuf". It goes into the request and the other bookings alike,
    // unless a case brings its own note, which is spread later and wins.
    const note = perhaps ? { note: "لابني يوسف" } : {};
    const id = putBooking(platform, { ...request, ...lastWeek, patientId, ...note, ...row });
    for (const other of others) putBooking(platform, { patientId, ...note, ...other });
    const { status } = await as("reception")("POST", path(id, "decline"), { reason: "Forgotten" });
    expect(status).toBe(200);
    // The message blames the missing answer and leaves out the reason "Forgotten" that staff
    // typed.
    expect((await patient("GET", "/api/portal/notifications")).body).toEqual(
      isTold
        ? [
            expect.objectContaining({
              subject: "booking_declined",
              body: "The clinic didn't answer your request in time: Tuesday 4 March · 11:00",
              bodyAr: "لم تردّ العيادة في الوقت المناسب على طلب موعدك: الثلاثاء، ٤ آذار · ١١:٠٠",
              readAt: null,
            }),
          ]
        : [],
    );
    expect(readOutbox(platform)).toEqual([]);
  },
);

test("a decision that is no longer possible is refused with its reason", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  // Holds 10 March 08:00 with the fixture's usual clinician. The first case collides with it,
  // while the second names another clinician and passes.
  putBooking(platform, tomorrow);
  // Approve checks in a fixed order: canceled, answered before, past, taken. So a no_show gets 200
  // although its time is occupied. Decline doesn't look at the clock, which is why the same 07:59
  // slot gives 410 for one step and 200 for the other.
  for (const [step, row, status, reason] of [
    ["approve", request, 409, "slot_taken"],
    ["approve", { ...request, assignedClinicianId: seats.secure.id }, 200, undefined],
    ["approve", { ...request, status: "canceled" }, 409, "already_declined"],
    ["approve", { ...request, status: "canceled", canceledByPatient: true }, 422, "taken_back"],
    // Approved before by a request whose answer was lost.
    ["approve", { ...request, status: "no_show" }, 200, undefined],
    ["approve", { ...request, slotStart: "2025-03-09T07:59:00.000Z" }, 410, "past"],
    ["decline", { ...request, slotStart: "2025-03-09T07:59:00.000Z" }, 200, undefined],
    [
      "decline",
      { ...request, status: "booked", confirmedAt: "2025-03-08T08:00:00.000Z" },
      409,
      "already_approved",
    ],
    // Confirmed at once by the web site, and not yet looked at by the staff.
    ["decline", { ...request, status: "booked" }, 200, undefined],
  ] as const) {
    const answer = await reception("POST", path(putBooking(platform, row), step));
    // Step and row stand on both sides so that a failure shows which case it was.
    expect([step, row, answer.status, answer.body.reason]).toEqual([step, row, status, reason]);
  }
  const id = putBooking(platform, request);
  // The second owner belongs to another clinic and gets 404, not 403, though the request could
  // still be approved by its own clinic.
  expect((await as("secondOwner")("POST", path(id, "approve"), {})).status).toBe(404);
});

test("a request that staff have moved to the evening can be approved, unless all dentists have bookings then", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const shared = { ...request, assignedClinicianId: null, shared: true };
  const approve = async () => {
    const id = putBooking(platform, shared);
    // 18:30 UTC is 21:30 for the clinic, after the default closing time of 21:00. The move leaves
    // a prevSlotStart, and approve then neither asks for atAnyHour nor counts the hour itself as
    // taken.
    await reception("PATCH", `/api/staff/reservations/${id}`, { slotStart: "2025-03-10T18:30:00.000Z" });
    return (await reception("POST", path(id, "approve"))).status;
  };
  // The clinic has three.
  expect([await approve(), await approve(), await approve(), await approve()]).toEqual([200, 200, 200, 409]);
});

test("a request is accepted for a time when the dentist isn't at work only by somebody who knows it", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  // 23:00 by the clinic's clocks, two hours after the default closing time.
  const night = { ...request, slotStart: "2025-03-10T20:00:00.000Z" };
  const approve = async (id: string, body: object) => {
    const { status, body: answer } = await reception("POST", path(id, "approve"), body);
    return [status, answer.reason];
  };
  // Once with a named dentist, once shared among the dentists. The second still fits at the same
  // hour because only one of them is busy by then.
  for (const assignedClinicianId of [seats.dentist.id, null]) {
    const id = putBooking(platform, { ...night, assignedClinicianId, shared: !assignedClinicianId });
    // Pages that don't know this reason take a 409 for a time that somebody else has.
    expect(await approve(id, {})).toEqual([422, "not_at_work"]);
    // The refusal left the request waiting, so the same id can be sent again with the flag.
    expect(await approve(id, { atAnyHour: true })).toEqual([200, undefined]);
  }
  // It is taken by now, and that can't be helped.
  const id = putBooking(platform, { ...night, assignedClinicianId: seats.dentist.id });
  // Approve asks isTaken before it looks at the working hours, so the flag can't override a
  // collision.
  expect(await approve(id, { atAnyHour: true })).toEqual([409, "slot_taken"]);
  // An archive may bring a visit of centuries. Nobody waits until each of its days was looked at.
  const endless = putBooking(platform, { ...request, slotMinutes: 3e9 });
  expect(await approve(endless, {})).toEqual([409, "slot_taken"]);
});

test("editors choose whether bookings from the web site wait for approval", async () => {
  const { as } = openClinic();
  const mode = "/api/staff/booking-mode";
  // Nothing is stored yet, and the missing value reads as "instant".
  expect((await as("dentist")("GET", mode)).body).toEqual({ mode: "instant" });
  expect((await as("dentist")("PATCH", mode, { mode: "request" })).status).toBe(403);
  // The value must match a known mode exactly, capitals included.
  expect((await as("reception")("PATCH", mode, { mode: "Request" })).status).toBe(400);
  expect((await as("reception")("PATCH", mode, { mode: "request" })).body).toEqual({ mode: "request" });
  expect((await as("dentist")("GET", mode)).body).toEqual({ mode: "request" });
  expect((await as("secondOwner")("GET", mode)).body).toEqual({ mode: "instant" });
});
