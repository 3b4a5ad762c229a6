/*
 * Checks the lists of the appointment book and the steps that a booking offers, on bookings with
 * fixed UTC times. Where a zone or the present moment matters, the test passes it in. Several
 * tests share `rows`, so a booking added there changes the expected days, counts and prescriptions
 * together. Lists are compared as ids joined in order, which tests the order along with the
 * content.
 */
import { expect, test } from "vitest";
import type { Reservation } from "../../data/records/bookings.ts";
import {
  type BookingEntry,
  bookingsOfDay,
  countByDay,
  groupFamilyBookings,
  isRequest,
  isUnreviewed,
  prescriptionList,
  withRequests,
} from "./book-lists.ts";
import { stepsFor } from "./edit/booking-steps.ts";

/**
 * Three hours ahead of UTC all year, so a `clock` of 21:00 or later falls on the next day.
 */
const BAGHDAD = "Asia/Baghdad";

/**
 * `given` is spread last and so replaces the defaults. The cast hides the fields that are left
 * out: code that reads one of them gets undefined.
 */
const booking = (id: string, clock: string, given: Partial<Reservation> = {}) =>
  ({
    id,
    slotStart: `2026-03-09T${clock}:00.000Z`,
    status: "booked",
    confirmedAt: null,
    ...given,
  }) as Reservation;

/**
 * `late` stands first though it is the last of its day, so a list left unsorted would fail.
 */
const rows = [
  booking("late", "15:00"),
  booking("canceled", "09:00", { status: "canceled" }),
  booking("asked", "08:00", { status: "requested", channel: "website" }),
  booking("arrived", "14:00", { status: "arrived" }),
  // Half past midnight in Baghdad, on the next day.
  booking("night", "21:30"),
  booking("same time", "09:00", { status: "no_show" }),
  booking("web", "10:00", { channel: "website" }),
  booking("seen", "10:30", { channel: "website", confirmedAt: "2026-03-08T10:00:00.000Z" }),
];
const asked = (id: string) => booking(id, "08:00", { status: "requested" });
const ids = (list: Reservation[]) => list.map(({ id }) => id).join(", ");
const today = bookingsOfDay(rows, "2026-03-09", BAGHDAD);

test.each([
  ["the day by its time, without requests", today, "canceled, same time, web, seen, arrived, late"],
  ["the clinic's day, wherever the device is", bookingsOfDay(rows, "2026-03-10", BAGHDAD), "night"],
  ["for prescriptions, who is here first", prescriptionList(today), "arrived, same time, web, seen, late"],
  ["requests", rows.filter(isRequest), "asked"],
  ["what nobody has looked at", rows.filter(isUnreviewed), "web"],
])("%s", (_name, list, expected) => {
  expect(ids(list)).toBe(expected);
});

// An empty list and undefined differ: with [] the request `this week` counts as answered and is
// dropped, with undefined the bookings come back as they are. In the third case `late` is booked
// in one list and requested in the other, and the booked one stays.
test.each([
  ["whatever their day", [asked("next year")], "late, next year"],
  ["without those that were answered since the bookings were read", [], "late"],
  ["without those that were booked since they were read themselves", [asked("late")], "late"],
  ["and while they aren't known, those of these weeks", undefined, "late, this week"],
])("the book has the requests that wait, %s", (_name, requests, expected) => {
  expect(ids(withRequests([booking("late", "15:00"), asked("this week")], requests))).toBe(expected);
});

// Six of the eight rows count for the 9th: `asked` is a request and `night` belongs to the 10th,
// while the canceled booking and the no-show do count.
test("each day has its number of bookings, and shows when somebody has arrived", () => {
  expect([...countByDay(rows, BAGHDAD)]).toEqual([
    ["2026-03-09", { count: 6, hasArrived: true }],
    ["2026-03-10", { count: 1, hasArrived: false }],
  ]);
});

test("a family stands together where its first member would, in its own order", () => {
  const member = (id: string, groupSeq?: number) => booking(id, "09:00", { groupId: "family", groupSeq });
  const shown = (entry: BookingEntry) =>
    entry.kind === "single" ? entry.item.id : entry.members.map(({ id }) => id);
  const list = [
    booking("a", "08:00"),
    member("son", 2),
    booking("b", "09:00"),
    member("z"),
    member("c"),
    member("mum", 1),
  ];
  // `c` and `z` have no `groupSeq` and count as 0, so they come before `mum` with 1 and `son` with
  // 2, and their ids decide between them. The family stands second because `son` was second in the
  // list.
  expect(groupFamilyBookings(list).map(shown)).toEqual(["a", ["c", "z", "mum", "son"], "b"]);
  expect(groupFamilyBookings([member("alone")]).map(shown)).toEqual([["alone"]]);
});

test.each([
  ["requested", "reschedule reassign contact file cancel"],
  ["booked", "reschedule reassign contact file noShow cancel"],
  ["arrived", "reschedule reassign contact file cancel"],
  ["completed", "reassign contact file cancel"],
  ["no_show", "reschedule reassign contact file cancel"],
  ["canceled", "contact"],
] as const)("what can be done with a %s booking whose time has passed", (status, steps) => {
  const past = booking("a", "09:00", { status });
  // The visit starts at 09:00 UTC. One minute after, a booked visit offers `noShow`; one minute
  // before, no status does.
  expect(stepsFor(past, Date.parse("2026-03-09T09:01:00Z")).join(" ")).toBe(steps);
  expect(stepsFor(past, Date.parse("2026-03-09T08:59:00Z"))).not.toContain("noShow");
});
