/*
 * Checks which dentist a patient was last with, who is billed, and whom a prescription names. Both
 * tables feed small visits and bookings to the functions with one fixed time, one staff list and
 * one time zone, so the results don't depend on the day on which the tests run. The first table
 * puts the last dentist and the billed one side by side, because they differ in several cases. The
 * second asks about each patient twice, once for a dentist who is signed in and once for
 * reception.
 */
import { expect, test } from "vitest";
import type { Reservation } from "../../data/records/bookings.ts";
import type { Visit } from "../../data/records/patients.ts";
import type { StaffMember } from "../../data/records/session.ts";
import { dentistToBill, lastDentistOf, prescriberOf } from "./last-dentist.ts";

/**
 * This is 15:00 in Baghdad, so “today” is 9 March there. The distance to a booking is measured
 * from this moment too.
 */
const now = Date.parse("2026-03-09T12:00:00.000Z");

/**
 * 07:00 UTC is 10:00 in Baghdad, so the day stays the same in both zones.
 */
const visit = (clinicianId: string, day: string, fields: Partial<Visit> = {}) =>
  ({ clinicianId, visitDate: `${day}T07:00:00.000Z`, ...fields }) as Visit;
/**
 * A null dentist is a booking with any dentist. The time matters only where two bookings of one
 * day compete.
 */
const booking = (
  status: Reservation["status"],
  assignedClinicianId: string | null,
  day: string,
  time = "07:00",
) => ({ status, assignedClinicianId, slotStart: `${day}T${time}:00.000Z` }) as Reservation;

/**
 * “gone” is used below but missing here, which is what makes them somebody who has left. Only
 * “desk” is a receptionist.
 */
const staff = [
  ...["owner", "first", "noor", "omar", "me"].map((id) => ({ id, role: "clinician" })),
  { id: "desk", role: "receptionist" },
] as StaffMember[];

const january = visit("omar", "2026-01-05");

// The last two columns are the last dentist and the billed one. For example, omar saw the patient
// yesterday, and today's open bookings are noor at 13:00 and first at 18:00. From 12:00 noor is
// one hour away and first six, and the canceled booking at 12:00 doesn't count, so the bill is
// noor's while the last dentist stays omar.
test.each<[string, Visit[], Reservation[], string | null | undefined, string | undefined]>([
  ["nobody", [], [], undefined, undefined],
  [
    "the dentist of the latest visit, whatever is booked, was missed or canceled",
    [visit("noor", "2026-02-01"), january],
    [
      booking("booked", "first", "2026-03-16"),
      booking("canceled", "first", "2026-03-08"),
      booking("no_show", "first", "2026-03-07"),
    ],
    "noor",
    "noor",
  ],
  [
    "the latest by its date, not by when it was written",
    [visit("noor", "2025-12-01", { createdAt: "2026-03-01T07:00:00.000Z" }), january],
    [],
    "omar",
    "omar",
  ],
  ["nobody from a day that is still to come", [visit("noor", "2026-03-10"), january], [], "omar", "omar"],
  ["no receptionist", [visit("desk", "2026-03-09"), january], [], "omar", "omar"],
  [
    "whom the patient was referred to",
    [visit("first", "2026-03-09"), january],
    [booking("arrived", "noor", "2026-03-09")],
    "noor",
    "noor",
  ],
  [
    "an unknown one after a visit that was booked with any dentist, whose bill is the owner's",
    [visit("owner", "2026-03-09"), january],
    [booking("completed", null, "2026-03-09"), booking("booked", "noor", "2026-03-16")],
    null,
    "owner",
  ],
  [
    "the dentist who is signed in and has added a visit of their own after the booked one",
    [visit("me", "2026-03-09"), visit("noor", "2026-03-09"), january],
    [booking("arrived", "noor", "2026-03-09")],
    "me",
    "me",
  ],
  [
    "somebody who has left, and is now booked with a colleague",
    [visit("gone", "2026-02-01")],
    [booking("booked", "noor", "2026-03-16")],
    "gone",
    "noor",
  ],
  [
    "somebody else than the dentist of today, who is the nearest of those that they are booked with",
    [visit("omar", "2026-03-08")],
    [
      booking("booked", "first", "2026-03-10"),
      booking("booked", "first", "2026-03-09", "18:00"),
      booking("booked", "noor", "2026-03-09", "13:00"),
      booking("canceled", "first", "2026-03-09", "12:00"),
    ],
    "omar",
    "noor",
  ],
  [
    "the dentist who has seen them today, though they are booked with another one for later",
    [visit("omar", "2026-03-09")],
    [booking("booked", "noor", "2026-03-09", "18:00")],
    "omar",
    "omar",
  ],
  [
    "the same before the clinic has the arrival that waits on this device",
    [],
    [booking("arrived", "omar", "2026-03-09"), booking("booked", "noor", "2026-03-09", "13:00")],
    "omar",
    "omar",
  ],
  [
    "somebody whom nobody has to follow when any dentist sees them today",
    [january],
    [booking("booked", null, "2026-03-09"), booking("booked", "noor", "2026-03-09", "20:00")],
    "omar",
    "omar",
  ],
  [
    "nobody before the first visit, whose bill is the nearest booking's",
    [],
    [
      booking("booked", "omar", "2026-03-16"),
      booking("booked", "noor", "2026-03-09"),
      booking("booked", null, "2026-03-09"),
      booking("canceled", "first", "2026-03-09"),
    ],
    undefined,
    "noor",
  ],
])("a patient was last with %s", (_name, visits, bookings, last, billed) => {
  const known = { visits, bookings, staff, me: "me", zone: "Asia/Baghdad" };
  // `toBe` keeps null (seen by an unknown dentist) apart from undefined (never seen).
  expect(lastDentistOf(known, now)).toBe(last);
  expect(dentistToBill(known, now)).toBe(billed);
});

const ofNoorToday = booking("arrived", "noor", "2026-03-09");

// After the bookings come the dentist of the printed booking, then the name expected for “me” and
// for “desk”. Somebody who was here in January shows the difference: “me” counts only from today
// on, finds nobody and signs, while the desk goes back to January and names omar.
test.each<[string, Visit[], Reservation[], string | null, string | undefined, string | undefined]>([
  ["walks in for the first time", [], [], null, "me", undefined],
  ["walks in, and was here in January", [january], [], null, "me", "omar"],
  [
    "walks in, and gets a bill that names the dentist of January",
    [visit("omar", "2026-03-09"), january],
    [booking("completed", "omar", "2026-01-05")],
    null,
    "me",
    "omar",
  ],
  ["is here for a colleague", [visit("noor", "2026-03-09")], [ofNoorToday], null, "noor", "noor"],
  ["has come early to a colleague", [], [booking("arrived", "noor", "2026-03-10")], null, "noor", "noor"],
  [
    "hasn't arrived at a colleague's yet",
    [],
    [booking("booked", "noor", "2026-03-09")],
    null,
    "me",
    undefined,
  ],
  ["is here for any dentist", [], [booking("arrived", null, "2026-03-09")], null, "me", undefined],
  [
    "was also treated by the dentist who is signed in",
    [visit("me", "2026-03-09"), visit("noor", "2026-03-09")],
    [ofNoorToday],
    null,
    "me",
    "noor",
  ],
  [
    "is here for somebody who has left the clinic",
    [],
    [booking("arrived", "gone", "2026-03-09")],
    null,
    "me",
    undefined,
  ],
  ["gets the paper of a booking of somebody who has left the clinic", [], [], "gone", "me", undefined],
  ["gets the paper of a colleague's booking", [visit("me", "2026-03-09")], [], "noor", "noor", "noor"],
])(
  "when a patient %s, a prescription names the right dentist",
  (_name, visits, bookings, bookedWith, byDentist, atDesk) => {
    // Only who is signed in changes between the two calls. Undefined means that the paper names
    // nobody, which happens only at the desk here.
    const named = (me: string) =>
      prescriberOf({ visits, bookings, staff, me, zone: "Asia/Baghdad" }, bookedWith, now)?.id;
    expect(named("me")).toBe(byDentist);
    expect(named("desk")).toBe(atDesk);
  },
);
