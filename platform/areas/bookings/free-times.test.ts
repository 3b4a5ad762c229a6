/*
 * Tests when a visit can be booked: whether a time is taken, whose hours apply on a day, and which
 * starts a day offers. Each test opens its own clinic, writes bookings, hours and team members
 * into its store, and asks again after each change, so the order within a test matters. Bookings
 * are written in UTC, while opening hours follow Baghdad's clocks, three hours ahead.
 */
import { expect, test } from "vitest";
import type { BookingHours } from "../../../src/data/records/bookings.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { writeClinicValue } from "../../core/clinic-values.ts";
import { putBooking, putColleague } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { hoursOn, isTaken, publishedHours, startsOfDay } from "./free-times.ts";

const clinicId = clinics.nakhla.id;
/**
 * This day is a Monday, the weekday whose hours the tests below set. 08:00 here is 11:00 at the
 * clinic, inside the default hours of nine to nine.
 */
const at = (time: string) => `2025-03-10T${time}:00.000Z`;

test("a time is taken for a dentist by their own bookings, and for any dentist when all are busy", () => {
  const { platform } = openClinic();
  const isBusy = (clinicianId: string | null, time = "08:00", minutes = 30, excluded?: string) =>
    isTaken(platform, clinicId, at(time), { minutes, clinicianId, excluded });
  const put = (assignedClinicianId: string | null, status = "booked") =>
    putBooking(platform, { slotStart: at("08:00"), assignedClinicianId, status });

  for (const status of ["requested", "canceled", "no_show"]) put(seats.dentist.id, status);
  expect(isBusy(seats.dentist.id)).toBe(false);
  put(seats.dentist.id, "arrived");
  expect(isBusy(seats.dentist.id)).toBe(true);
  // Visits that only touch don't clash: 30 minutes from 07:30 end at 08:00, just when the booking
  // begins. With 45 minutes they end at 08:15 and overlap.
  expect(isBusy(seats.dentist.id, "07:30")).toBe(false);
  expect(isBusy(seats.dentist.id, "07:30", 45)).toBe(true);
  expect(isBusy(seats.dentist.id, "08:15", 15)).toBe(true);
  expect(isBusy(seats.dentist.id, "08:30")).toBe(false);
  expect(isBusy(seats.secure.id)).toBe(false);

  // Of three dentists, one is busy and one will take the booking without a clinician. The owner is left.
  expect(isBusy(null)).toBe(false);
  const pool = put(null);
  expect(isBusy(null)).toBe(false);
  put(seats.owner.id, "completed");
  // All three are needed now. Two have bookings of their own, as a completed visit still takes its
  // time, and the one for anybody falls to the third. Leaving that one out, as when it is moved,
  // frees the third again.
  expect(isBusy(null)).toBe(true);
  expect(isBusy(null, "08:00", 30, pool)).toBe(false);
  expect(isBusy(null, "08:30")).toBe(false);
});

test("another dentist has to see the patients of one who has left", () => {
  const { platform } = openClinic();
  const { dentist, secure, owner } = seats;
  const isBusy = (clinicianId: string | null) =>
    isTaken(platform, clinicId, at("08:00"), { minutes: 30, clinicianId });
  for (const { id } of [dentist, owner])
    putBooking(platform, { slotStart: at("08:00"), assignedClinicianId: id });
  expect([isBusy(null), isBusy(secure.id)]).toEqual([false, false]);
  // Own hours without an open day can be told from the clinic's null. So the last expectation
  // shows that the row of somebody who has left is passed over.
  putColleague(platform, { availability: { days: {} } });
  expect(publishedHours(platform, clinicId, dentist.id)).toEqual({ days: {} });

  platform.store.update("seats", dentist.id, { archivedAt: platform.clock.iso() });
  // The leaver's booking now counts as one for anybody. The owner is busy, so it needs the last
  // dentist, and nobody remains. Asking for the leaver is like asking for anybody.
  expect([isBusy(null), isBusy(dentist.id), isBusy(secure.id)]).toEqual([true, true, true]);
  expect(publishedHours(platform, clinicId, dentist.id)).toBeNull();
});

const { dentist: rand, secure: omar } = seats;
const any = null;
const implant = { serviceId: "implant" };

/** Dr. Rand and Dr. Omar are at work, and only Dr. Rand makes implants. The third dentist is away. */
test.each<
  [string, isTaken: boolean, wish: object, ...booked: [time: string, who: string | null, row?: object][]]
>([
  ["any dentist, with one booked for any", false, {}, ["08:00", any]],
  ["any dentist, with two booked for any", true, {}, ["08:00", any], ["08:00", any]],
  ["a dentist whom the others need", true, { clinicianId: rand.id }, ["08:00", any], ["08:00", any]],
  ["a dentist whom nobody needs", false, { clinicianId: rand.id }, ["08:00", any]],
  // One of them sees all the short visits.
  ["a long visit", false, { minutes: 90 }, ["08:00", any], ["08:30", any], ["09:00", any]],
  [
    "a long visit, with nobody free for all of it",
    true,
    { minutes: 60 },
    ["08:00", rand.id],
    ["08:30", omar.id],
  ],
  // What is booked for any dentist before or after it has to go to the other one.
  ["a visit between others", false, { minutes: 60 }, ["07:45", any], ["08:15", rand.id], ["08:45", any]],
  [
    "a visit for which others have no room",
    true,
    { minutes: 60 },
    ["07:45", any],
    ["08:15", rand.id],
    ["07:30", rand.id],
  ],
  ["an implant", false, implant, ["08:00", any]],
  ["an implant, without its dentist", true, implant, ["08:00", rand.id]],
  ["the dentist of an implant", true, { clinicianId: rand.id }, ["08:00", any, implant]],
  // Staff have booked two implants at once. The second patient has nobody, and keeps nobody busy.
  ["any dentist, beside two implants", false, {}, ["08:00", any, implant], ["08:00", any, implant]],
])("a time is free while nobody else loses their dentist: %s", (_, taken, wish, ...booked) => {
  const { platform } = openClinic();
  // Hours without an open day take the owner out of every case. Omar's list of services lacks
  // implants, which leaves those to Rand.
  putColleague(platform, { staffId: seats.owner.id, availability: { days: {} } });
  putColleague(platform, { staffId: omar.id, serviceIds: ["check-up"] });
  for (const [time, assignedClinicianId, row] of booked) {
    putBooking(platform, { slotStart: at(time), assignedClinicianId, ...row });
  }
  // The wish comes last, so it can replace the length or the dentist. Where others have no room,
  // Rand is busy until 08:00 and again from 08:15, so Omar has to take the visit at 07:45. He is
  // not free at 08:00, and Rand can't stay for the whole hour.
  expect(isTaken(platform, clinicId, at("08:00"), { minutes: 30, clinicianId: null, ...wish })).toBe(taken);
});

test("a time is free for any dentist only while one of them works", () => {
  const { platform } = openClinic();
  const isBusy = (time: string, atAnyHour?: boolean) =>
    isTaken(platform, clinicId, at(time), { minutes: 30, clinicianId: null, atAnyHour });
  const hours = (monday: { open: string; close: string } | null) =>
    ({ days: { mon: monday } }) as BookingHours;
  // In Baghdad it is three hours later.
  writeClinicValue(platform, clinicId, "bookingHours", hours({ open: "10:00", close: "18:00" }));
  // Ten to six is 07:00 to 15:00 in UTC. 14:30 ends exactly at closing time and is free; 14:45
  // would end at 15:15.
  expect([isBusy("06:45"), isBusy("07:00"), isBusy("14:30"), isBusy("14:45")]).toEqual([
    true,
    false,
    false,
    true,
  ]);

  // Two are away, and the third comes in the afternoon.
  for (const staffId of [seats.owner.id, seats.secure.id])
    putColleague(platform, { staffId, availability: hours(null) });
  const teamId = putColleague(platform, { availability: hours({ open: "16:00", close: "20:00" }) });
  // Only the afternoon dentist's hours count now, 13:00 to 17:00 in UTC. The other two don't fall
  // back to the clinic's hours, because their null means a closed Monday.
  expect([isBusy("12:45"), isBusy("13:00"), isBusy("16:30"), isBusy("16:45")]).toEqual([
    true,
    false,
    false,
    true,
  ]);
  putBooking(platform, { slotStart: at("13:00") });
  expect([isBusy("13:00"), isBusy("13:30")]).toEqual([true, false]);

  // Staff have put somebody at the end of the day. The one who is there stays longer.
  putBooking(platform, { slotStart: at("16:45"), assignedClinicianId: null });
  // The booking at 16:45 runs past 17:00, so nobody works for all of it. It goes to the one whose
  // hours it touches, and so blocks the visit from 16:30 to 17:00 but not the one before.
  expect([isBusy("16:00"), isBusy("16:30")]).toEqual([false, true]);

  // With the last one away too, nobody works on Monday. `atAnyHour` looks past the hours, and at
  // 13:30 the visit from 13:00 is over.
  platform.store.update("siteTeam", teamId, { availability: hours(null) });
  expect([isBusy("08:00"), isBusy("13:30"), isBusy("13:30", true)]).toEqual([true, true, false]);
});

test("a day's hours are the dentist's own, else the clinic's, else nine to nine", () => {
  const { platform } = openClinic();
  const hours = (clinicianId: string | null, day = "2025-03-10") =>
    hoursOn(day, publishedHours(platform, clinicId, clinicianId));
  expect(hours(seats.dentist.id)).toEqual({ opens: 540, closes: 1260 });

  const days = (open: string, close: string) =>
    ({ days: { mon: { open, close }, tue: null } }) as BookingHours;
  writeClinicValue(platform, clinicId, "bookingHours", days("12:00", "24:00"));
  const teamId = putColleague(platform, { availability: days("16:30", "20:00") });
  expect(hours(null)).toEqual({ opens: 720, closes: 1440 });
  expect(hours(seats.secure.id)).toEqual({ opens: 720, closes: 1440 });
  expect(hours(seats.dentist.id)).toEqual({ opens: 990, closes: 1200 });
  // A Tuesday, which is null in the dentist's own hours. Closed must stay null and not become the
  // default hours, which are for clinics that have published none.
  expect(hours(seats.dentist.id, "2025-03-11")).toBeNull();

  // Without a place on the public site, the dentist's own hours don't count: no screen shows them.
  platform.store.update("siteTeam", teamId, { published: false });
  expect(hours(seats.dentist.id)).toEqual({ opens: 720, closes: 1440 });
});

test("start times are in the future, leave time for the whole visit, and say whether they are taken", () => {
  const { platform } = openClinic();
  // Half past twelve in Baghdad; the test's clock stands at eleven.
  putBooking(platform, { slotStart: "2025-03-09T09:30:00.000Z", slotMinutes: 15 });
  const wish = { minutes: 45, clinicianId: seats.dentist.id };
  // 665 is 11:05, so the first full quarter is 675, 11:15. Closing is 810, 13:30, which makes
  // 12:45 the last start for 45 minutes. The booking lasts from 12:30 to 12:45: a visit at 11:45
  // ends just as it begins, but one at 12:00 runs into it.
  const starts = startsOfDay(platform, clinicId, "2025-03-09", { opens: 665, closes: 810 }, 15, wish);
  expect(starts.map(({ time, taken }) => (taken ? `${time} taken` : time))).toEqual([
    "11:15",
    "11:30",
    "11:45",
    "12:00 taken",
    "12:15 taken",
    "12:30 taken",
    "12:45",
  ]);
  expect(starts[0]?.start).toBe("2025-03-09T08:15:00.000Z");
});
