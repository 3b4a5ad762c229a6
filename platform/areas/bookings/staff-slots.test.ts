/*
 * Checks the grid of start times that staff get for a day, a visit length and perhaps one dentist.
 * `openSlots` sets the clinic's hours and time zone, then `grid` asks the route as the
 * receptionist and `starts` flattens the answer into short strings. Bookings are stored in UTC,
 * but the grid speaks in the clinic's local time, so 07:00 in a booking is 10:00 in Baghdad.
 */
import { expect, test } from "vitest";
import type { BookingHours, StaffSlotGrid } from "../../../src/data/records/bookings.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { writeClinicValue } from "../../core/clinic-values.ts";
import { putBooking, putColleague } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";

const clinicId = clinics.nakhla.id;
const doctor = `clinician=${seats.dentist.id}`;

/** Sundays and Mondays from ten to one, and on Tuesdays a single hour; the other days are closed. */
const clinicHours = {
  days: {
    sun: { open: "10:00", close: "13:00" },
    mon: { open: "10:00", close: "13:00" },
    tue: { open: "10:00", close: "11:00" },
  },
} as BookingHours;

/** It is Sunday, eleven o'clock, unless told otherwise. */
function openSlots({ hours = clinicHours as BookingHours | null, zone = "Asia/Baghdad", startAt = "" } = {}) {
  const clinic = openClinic(startAt ? { startAt } : {});
  const { platform } = clinic;
  // With null, nothing is stored, and the grid falls back on the default hours.
  if (hours) writeClinicValue(platform, clinicId, "bookingHours", hours);
  platform.store.update("clinics", clinicId, { timezone: zone });
  const grid = async (query: string): Promise<StaffSlotGrid> => {
    const { status, body } = await clinic.as("reception")("GET", `/api/staff/slots?${query}`);
    // The query is compared along with the status, so that a failure names the request.
    expect([query, status]).toEqual([query, 200]);
    return body;
  };
  /** "11:15", "11:30 taken", "11:45 requested" */
  const starts = async (query: string) =>
    (await grid(query)).hours.flatMap(({ quarters }) =>
      quarters.map(({ t, taken, requested }) =>
        [t, taken && "taken", requested && "requested"].filter(Boolean).join(" "),
      ),
    );
  return { ...clinic, grid, starts };
}

test("start times are in the future and leave time for the visit within the day's hours", async () => {
  const { platform, grid } = openSlots();
  const afternoon = { open: "16:00", close: "17:00" };
  putColleague(platform, { availability: { days: { sun: null, mon: afternoon, wed: afternoon } } });
  platform.store.update("seats", seats.owner.id, { archivedAt: platform.clock.iso() });
  // A start must be later than now and the visit must end by closing time. At 11:00, a visit of 30
  // minutes can start from 11:15 to 12:30, and one of 90 until 11:30. One of 120 would end at
  // 13:15 at the earliest, so no start is left, yet the day stays "published". The dentist's own
  // hours replace the clinic's, also where they close a day that the clinic is open.
  const cases: [query: string, source: string, teamFilter: string | null, first?: string, last?: string][] = [
    ["dayOffset=0&minutes=30", "published", null, "11:15", "12:30"],
    ["dayOffset=0&minutes=90", "published", null, "11:15", "11:30"],
    ["dayOffset=1&minutes=30", "published", null, "10:00", "12:30"],
    ["dayOffset=7&minutes=30", "published", null, "10:00", "12:30"],
    ["dayOffset=3&minutes=30", "closed", null],
    // The visit is too long for the day, or for what is left of it. A shorter one can still be booked.
    ["dayOffset=2&minutes=75", "published", null],
    ["dayOffset=0&minutes=120", "published", null],
    [`dayOffset=0&minutes=30&${doctor}`, "closed", "doctor"],
    [`dayOffset=1&minutes=30&${doctor}`, "published", "doctor", "16:00", "16:30"],
    // The clinic is closed, but the doctor works.
    [`dayOffset=3&minutes=30&${doctor}`, "published", "doctor", "16:00", "16:30"],
    // A dentist without own hours has the clinic's. People who treat nobody have no schedule.
    [`dayOffset=1&minutes=30&clinician=${seats.secure.id}`, "published", "doctor", "10:00", "12:30"],
    [`dayOffset=1&minutes=30&clinician=${seats.reception.id}`, "published", null, "10:00", "12:30"],
    // A colleague will see the patients of a dentist who has left.
    [`dayOffset=3&minutes=30&clinician=${seats.owner.id}`, "closed", null],
  ];
  for (const [query, source, teamFilter, first, last] of cases) {
    const answer = await grid(query);
    const quarters = answer.hours.flatMap((hour) => hour.quarters);
    // Without starts, both times are undefined, which matches the cases that leave out `first` and
    // `last`.
    expect([query, answer.source, answer.teamFilter, quarters[0]?.t, quarters.at(-1)?.t]).toEqual([
      query,
      source,
      teamFilter,
      first,
      last,
    ]);
  }

  // Today is closed after its last possible start. The same weekday next week is not.
  platform.clock.set(Date.parse("2025-03-09T09:45:00.000Z"));
  // It is 12:45 at the clinic. Even the shortest visit would have to start right now to end by
  // 13:00, so the day counts as closed, not just as too short.
  expect(await grid("dayOffset=0&minutes=15")).toMatchObject({ source: "closed", hours: [] });
  expect(await grid("dayOffset=7&minutes=15")).toMatchObject({ source: "published" });
});

test("a clinic without hours is open from nine to nine, and says so", async () => {
  const { grid, starts } = openSlots({ hours: null });
  expect(await grid("dayOffset=1&minutes=15")).toMatchObject({ source: "default" });
  const tomorrow = await starts("dayOffset=1&minutes=15");
  // Twelve hours of four quarters make 48 starts, and the last visit ends at 21:00.
  expect([tomorrow.length, tomorrow[0], tomorrow.at(-1)]).toEqual([48, "09:00", "20:45"]);
});

test("start times are grouped by hour, and say where a booking or a waiting request is", async () => {
  const { platform, grid, starts } = openSlots();
  const put = (time: string, row = {}) =>
    putBooking(platform, { slotStart: `2025-03-10T${time}:00.000Z`, ...row });
  put("07:00", { slotMinutes: 60 });
  put("08:30", { status: "requested" });
  put("09:00", { status: "requested", assignedClinicianId: seats.secure.id });
  // This is 10:30 at the clinic, within the booked hour. The dentist's grid shows it as taken and
  // not as requested.
  put("07:30", { status: "requested" });
  const { hours } = await grid(`dayOffset=1&minutes=30&${doctor}`);
  const free = { taken: false, requested: false, outside: false };
  const [taken, requested] = [
    { ...free, taken: true },
    { ...free, requested: true },
  ];
  // An hour is taken when all its quarters are, as from 10:00. Requests leave it open, and the one
  // at 12:00 is missing here because it is for another dentist.
  expect(hours).toEqual([
    {
      key: "2025-03-10T10",
      time: "10:00",
      taken: true,
      quarters: ["10:00", "10:15", "10:30", "10:45"].map((t) => ({ t, ...taken })),
    },
    {
      key: "2025-03-10T11",
      time: "11:00",
      taken: false,
      quarters: [
        { t: "11:00", ...free },
        { t: "11:15", ...free },
        { t: "11:30", ...requested },
        { t: "11:45", ...requested },
      ],
    },
    {
      key: "2025-03-10T12",
      time: "12:00",
      taken: false,
      quarters: ["12:00", "12:15", "12:30"].map((t) => ({ t, ...free })),
    },
  ]);
  // For the whole clinic every request counts, and another dentist is free for the visit.
  expect(await starts("dayOffset=1&minutes=60")).toEqual([
    "10:00",
    "10:15",
    "10:30 requested",
    "10:45 requested",
    "11:00",
    "11:15",
    "11:30 requested",
    "11:45 requested",
    "12:00 requested",
  ]);
});

test("the day's other start times are listed as outside the hours, and taken times stay taken", async () => {
  const { platform, grid, starts } = openSlots();
  // From half past eleven at night until half past midnight.
  putBooking(platform, { slotStart: "2025-03-09T20:30:00.000Z", slotMinutes: 60 });
  const today = await starts(`dayOffset=0&minutes=60&outside=1&${doctor}`);
  // A visit of an hour fits the opening hours until 12:00, so the starts outside them begin at
  // 12:15.
  expect(today.slice(0, 4)).toEqual(["12:15", "12:30", "12:45", "13:00"]);
  // The whole visit counts, not just its start: from 22:30 it ends as the booking begins, but from
  // 22:45 it would overlap by a quarter.
  expect(today.slice(-6)).toEqual([
    "22:30",
    "22:45 taken",
    "23:00 taken",
    "23:15 taken",
    "23:30 taken",
    "23:45 taken",
  ]);
  const tomorrow = await starts(`dayOffset=1&minutes=60&outside=1&${doctor}`);
  expect(tomorrow.slice(0, 3)).toEqual(["00:00 taken", "00:15 taken", "00:30"]);
  // A day has 96 quarters. The nine from 10:00 to 12:00 are within the hours and left out.
  expect(tomorrow).toHaveLength(96 - 9);
  // On a closed day, all starts are outside the hours.
  const closed = await grid("dayOffset=3&minutes=60&outside=1");
  const quarters = closed.hours.flatMap((hour) => hour.quarters);
  expect([closed.source, quarters.length, quarters.every(({ outside }) => outside)]).toEqual([
    "closed",
    96,
    true,
  ]);
});

test("days and times are in the clinic's time zone, and a clock change neither loses nor doubles a start time", async () => {
  const night = { open: "00:00", close: "03:00" };
  const hours = { days: { sun: night } } as BookingHours;
  // In London, clocks go forward from one to two at night in spring, and back from two to one in autumn.
  const spring = openSlots({ hours, zone: "Europe/London", startAt: "2025-03-29T23:30:00.000Z" });
  // The hour from one to two doesn't exist, so these opening hours last only two real hours. A
  // visit from 00:45 ends at 02:45 on the clock.
  expect(await spring.starts("dayOffset=1&minutes=60")).toEqual([
    ...["00:00", "00:15", "00:30", "00:45"],
    "02:00",
  ]);
  // The day has 23 hours, so 92 quarters, less the five starts above.
  expect(await spring.starts("dayOffset=1&minutes=60&outside=1")).toHaveLength(92 - 5);
  const autumn = openSlots({ hours, zone: "Europe/London", startAt: "2025-10-25T22:30:00.000Z" });
  // The hour from one to two comes twice, so the clinic is open for four real hours. A visit of
  // three can start in the first of them, until 01:00.
  expect(await autumn.starts("dayOffset=1&minutes=180")).toEqual([
    ...["00:00", "00:15", "00:30", "00:45"],
    "01:00",
  ]);
  const all = await autumn.starts("dayOffset=1&minutes=15&outside=1");
  // The day lasts 25 hours, but a repeated clock time is offered once. That leaves 96 distinct
  // times, less the twelve within the hours.
  expect([all.length, new Set(all).size]).toEqual([96 - 12, 96 - 12]);
  // It is already Sunday in Baghdad.
  const baghdad = openSlots({ startAt: "2025-03-08T22:00:00.000Z" });
  expect(await baghdad.grid("dayOffset=0&minutes=15")).toMatchObject({
    hours: [{ key: "2025-03-09T10" }, {}, {}],
  });
});

test("the grid names the services of the dentists on the public site", async () => {
  const { platform, grid } = openSlots();
  putColleague(platform, { serviceIds: ["s1"] });
  putColleague(platform, { staffId: seats.secure.id, sortOrder: 2 });
  putColleague(platform, { staffId: null, sortOrder: 3 });
  putColleague(platform, { staffId: seats.owner.id, published: false });
  // Only published colleagues with a seat are listed, in their sort order. Null stays null when no
  // services are set, which is different from an empty list.
  expect((await grid("dayOffset=1&minutes=15")).providers).toEqual([
    { staffProfileId: seats.dentist.id, serviceIds: ["s1"] },
    { staffProfileId: seats.secure.id, serviceIds: null },
  ]);
});

test("an invalid day, length or dentist is refused", async () => {
  const { as, ask } = openSlots();
  // Values just past a limit show where it lies: 14 minutes are refused, while 15 pass in the
  // tests above. The empty day matters because JavaScript converts an empty string to 0, which
  // would mean today.
  for (const wrong of [
    "minutes=30",
    "dayOffset=0",
    "dayOffset=&minutes=30",
    "dayOffset=-1&minutes=30",
    "dayOffset=14&minutes=30",
    "dayOffset=1.5&minutes=30",
    "dayOffset=0&minutes=14",
    "dayOffset=0&minutes=481",
    "dayOffset=0&minutes=long",
    "dayOffset=0&minutes=30&outside=yes",
    "dayOffset=0&minutes=30&clinician=nobody",
    `dayOffset=0&minutes=30&clinician=${seats.secondOwner.id}`,
  ]) {
    expect([wrong, (await as("dentist")("GET", `/api/staff/slots?${wrong}`)).status]).toEqual([wrong, 400]);
  }
  // The query itself is valid, so the refusal is due to the missing sign-in alone.
  expect((await ask("GET", "/api/staff/slots?dayOffset=0&minutes=30")).status).toBe(401);
});
