/*
 * Feeds readable, half-readable and unreadable hours to `parseBookingHours` and `draftOf`, and
 * compares what comes out. One answer with a clinic and three doctors becomes `loaded` when the
 * module runs. The later tests share it, so they read it or spread it into copies, and never
 * change it in place. `findWrongDays` gets such copies with faulty days put in.
 */
import { describe, expect, test } from "vitest";
import type { BookingHours } from "../../../data/records/bookings.ts";
import { WEEKDAYS } from "../../../data/tables/booking-hours.ts";
import { type Days, draftOf, findWrongDays, parseBookingHours } from "./hours-draft.ts";

const day = (open: string, close: string) => ({ open, close });
/** The same hours on every day, except on the days that are named. */
const week = (hours: Days["sun"], other: Partial<Days> = {}) =>
  ({ ...Object.fromEntries(WEEKDAYS.map((key) => [key, hours])), ...other }) as Days;
const hoursOf = (value: object) => value as BookingHours;

const NINE_TO_SIX = day("09:00", "18:00");

test.each([
  ["nothing", null, null],
  ["a list", [], null],
  ["days that are a list", { days: [] }, null],
  ["no days", { days: {} }, { days: week(null), slotMinutes: null, rest: {} }],
  [
    "days of every kind",
    {
      days: {
        sun: NINE_TO_SIX,
        mon: null,
        tue: [],
        wed: "09:00",
        thu: { open: "09:00" },
        fri: { open: 9, close: 18 },
      },
    },
    { days: week(null, { sun: NINE_TO_SIX }), slotMinutes: null, rest: {} },
  ],
  [
    "a slot length and unknown keys",
    { zone: "+03", days: {}, slotMinutes: 60, breaks: [1] },
    { days: week(null), slotMinutes: 60, rest: { zone: "+03", breaks: [1] } },
  ],
  [
    "a slot length as text",
    { days: {}, slotMinutes: "30" },
    { days: week(null), slotMinutes: null, rest: {} },
  ],
  [
    "an unknown slot length",
    { days: {}, slotMinutes: 45 },
    { days: week(null), slotMinutes: null, rest: {} },
  ],
])("hours that are %s", (_, value, read) => {
  // `toEqual` passes over keys that are undefined, so the table needn't list the `lastOpen` that
  // the result also has.
  expect(parseBookingHours(value)).toEqual(read);
});

// Hours that can be read win over `legacy`, even when all days are closed. Otherwise `legacy` is
// used: an opening hour of 8.5 is no integer and falls back to 9, while a closing hour of 40 is
// cut to 23 and ends at 23:45. With no `legacy` at all, 9 and 17 give 09:00 to 18:00, as the last
// hour counts in full.
test.each([
  ["neither old nor new hours", {}, week(NINE_TO_SIX)],
  [
    "new hours beside old ones",
    { bookingHours: { days: week(null) }, legacy: { openHour: 8, closeHour: 12 } },
    week(null),
  ],
  [
    "unreadable new ones",
    { bookingHours: hoursOf({ days: [] }), legacy: { openHour: 8, closeHour: 23, closedDows: [5, 0] } },
    week(day("08:00", "23:45"), { fri: null, sun: null }),
  ],
  ["old hours that are none", { legacy: { openHour: 8.5, closeHour: 40 } }, week(day("09:00", "23:45"))],
])("a clinic with %s", (_, answer, days) => {
  const { clinic, doctors } = draftOf(answer);
  expect(clinic).toEqual({ days, slotMinutes: 15, other: {} });
  expect(doctors).toEqual([]);
});

const doctor = (teamId: string, availability: unknown) => ({
  teamId,
  nameAr: "",
  nameEn: teamId,
  availability: availability as BookingHours | null,
});
/**
 * Monday's 08:50 is the only stored time off the quarter hours. "own" is closed all week, which is
 * still readable and so isn't the same as having no hours.
 */
const loaded = draftOf({
  bookingHours: { zone: "+03", days: week(NINE_TO_SIX, { mon: day("08:50", "13:00") }), slotMinutes: 30 },
  team: [
    doctor("own", { days: week(null), room: 2, slotMinutes: 15 }),
    doctor("with", null),
    doctor("odd", []),
  ],
});

test("a doctor without readable hours follows the clinic's", () => {
  expect(loaded.doctors.map(({ follows, days }) => [follows, days])).toEqual([
    [false, week(null)],
    [true, loaded.clinic.days],
    [true, loaded.clinic.days],
  ]);
});

// 96 is 24 hours of four quarters. Index 34 is 08:30 (8 × 4 + 2), and 08:50 takes index 36, which
// moves 09:00 to 37.
test("the times to choose from are every quarter of an hour and the stored ones in between", () => {
  expect(draftOf({}).times).toHaveLength(96);
  expect(loaded.times).toHaveLength(97);
  expect(loaded.times.slice(34, 38)).toEqual(["08:30", "08:45", "08:50", "09:00"]);
});

describe("a day closes after it opens", () => {
  // Monday closes at the minute it opens, Saturday before it: both are wrong.
  const wrong = week(NINE_TO_SIX, { mon: day("09:00", "09:00"), sat: day("10:00", "09:45") });
  const owned = loaded.doctors.map((one) => ({ ...one, follows: false, days: wrong }));
  const clinic = { ...loaded.clinic, days: wrong };
  test.each([
    ["or nothing is wrong", loaded, null],
    ["in the clinic before all others", { ...loaded, clinic, doctors: owned }, [undefined, ["mon", "sat"]]],
    ["with the first doctor of several", { ...loaded, doctors: owned }, ["own", ["mon", "sat"]]],
    [
      "but hours that a doctor doesn't keep don't matter",
      { ...loaded, doctors: owned.map((one) => ({ ...one, follows: true })) },
      null,
    ],
  ])("%s", (_, draft, found) => {
    const fault = findWrongDays(draft);
    // `fault &&` lets null through for a draft without faults. The clinic's fault has a null
    // doctor, hence the undefined id in the table.
    expect(fault && [fault.doctor?.teamId, fault.days]).toEqual(found);
  });
});
