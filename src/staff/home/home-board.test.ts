/*
 * Checks how bookings are spread over the home's lists, its strip of seven days and its two
 * reading windows. Most tests build bookings in UTC and read them in Baghdad, three hours ahead,
 * so that those near midnight show which day a booking is counted on. The clock is passed in as
 * NOW, except in the last test, which fakes Date because homeWindows takes no time.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { Reservation } from "../../data/records/bookings.ts";
import { buildHomeBoard, homeWindows } from "./home-board.ts";
import { weekDays } from "./week-days.ts";

// The time zone and the clock are global, so a test that changes them would otherwise affect those
// after it.
afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

const ZONE = "Asia/Baghdad";
const DAY = "2025-03-10";
/**
 * Noon in Baghdad. A booking at 09:00 UTC starts exactly now and isn't late yet; one at 08:59 is.
 */
const NOW = Date.parse("2025-03-10T09:00:00Z");

/** A booking of that day. The time is in UTC. */
const at = (time: string, given: Partial<Reservation> = {}, day = DAY) =>
  ({
    id: `${given.status ?? "booked"} ${time}`,
    status: "booked",
    slotStart: `${day}T${time}:00.000Z`,
    ...given,
  }) as Reservation;

/** The ids in each list of a day. */
function idsOf(bookings: Reservation[], { day = DAY, isToday = true, tail = [] as Reservation[] } = {}) {
  // dayTotal is a number, so it is taken out before the lists are mapped to ids. Empty lists are
  // dropped, which lets toEqual also prove that a list the test doesn't name is empty.
  const { dayTotal, ...lists } = buildHomeBoard(bookings, ZONE, day, isToday, NOW, tail);
  const named = Object.entries(lists).map(([list, rows]) => [list, rows.map(({ id }) => id)]);
  return { dayTotal, ...Object.fromEntries(named.filter(([, ids]) => ids?.length)) };
}

test("the day's bookings are sorted into the lists by their status and time", () => {
  const bookings = [
    at("11:00"),
    at("09:00"),
    at("08:59"),
    ...(["arrived", "completed", "canceled", "no_show", "requested"] as const).flatMap((status) => [
      at("10:00", { status }),
      at("07:00", { status }),
    ]),
    at("21:00"), // already tomorrow in the clinic
    at("21:00", { id: "named day", dayKey: DAY }),
  ];
  // Fourteen are three plain bookings, two for each of the five other statuses, and the one whose
  // dayKey names this day. The requested ones appear in no list but still count. No-shows keep the
  // order they came in, 10:00 before 07:00, while the other lists here are sorted by start.
  const day = {
    arrived: ["arrived 07:00", "arrived 10:00"],
    completed: ["completed 07:00", "completed 10:00"],
    canceled: ["canceled 07:00", "canceled 10:00"],
    noShows: ["no_show 10:00", "no_show 07:00"],
    dayTotal: 14,
  };
  expect(idsOf(bookings)).toEqual({
    ...day,
    comingUp: ["booked 09:00", "booked 11:00", "named day"],
    overdue: ["booked 08:59"],
  });
  // On a day other than today nothing is overdue, so 08:59 moves to the coming ones.
  expect(idsOf(bookings, { isToday: false })).toEqual({
    ...day,
    comingUp: ["booked 08:59", "booked 09:00", "booked 11:00", "named day"],
  });
});

test("a rescheduled booking is listed once on its old day and once on its new one", () => {
  const moved = (id: string, to: string, given: Partial<Reservation> = {}) =>
    at("10:00", { id, prevSlotStart: "2025-03-10T08:00:00.000Z", ...given }, to);
  const bookings = [
    moved("away", "2025-03-12"),
    moved("within", DAY),
    moved("canceled", DAY, { status: "canceled" }),
    moved("into", DAY, { prevSlotStart: "2025-03-01T08:00:00.000Z" }),
    moved("far", "2025-04-30"),
  ];
  // "far" is in both inputs with different new days. They are merged by id, and the later entry,
  // from the tail, replaces the earlier one.
  const tail = [moved("far", "2025-05-20"), moved("farther", "2025-06-20")];
  expect(idsOf(bookings, { tail })).toMatchObject({
    postponed: ["within", "into", "away", "far", "farther"],
  });
  // Only "away" has its new time on 12 March; the others neither start on that day nor left it.
  expect(idsOf(bookings, { tail, day: "2025-03-12" })).toMatchObject({ postponed: ["away"] });
});

test.each([
  ["2025-03-27", "27 28 29 30 31 1 2", "5 6 0 1 2 3 4"],
  ["2025-10-24", "24 25 26 27 28 29 30", "6 0 1 2 3 4 5"],
])("the seven days from %s on are complete, even when the clocks change", (today, days, weekdays) => {
  // In Berlin 30 March 2025 has 23 hours and 26 October has 25. Steps of 24 hours from local
  // midnight would stay on 26 October twice, so the days must be counted by the calendar.
  vi.stubEnv("TZ", "Europe/Berlin");
  const week = weekDays([], "Europe/Berlin", today, () => "known");
  expect(week.map(({ dayOfMonth }) => dayOfMonth).join(" ")).toBe(days);
  expect(week.map(({ weekday }) => weekday).join(" ")).toBe(weekdays);
});

test("a day has the number of all its bookings, and whether somebody came", () => {
  // 21:00 UTC is midnight in Baghdad, so the last two bookings belong to tomorrow. The canceled
  // one still counts for today but is no arrival; the completed one is.
  const bookings = [at("10:00", { status: "canceled" }), at("21:00"), at("21:30", { status: "completed" })];
  const [today, tomorrow, next] = weekDays(bookings, ZONE, DAY, () => "known");
  expect(today).toMatchObject({ count: 1, hasArrivals: false });
  expect(tomorrow).toMatchObject({ count: 2, hasArrivals: true });
  expect(next).toMatchObject({ count: 0, hasArrivals: false });
});

test("moved bookings are read for the ninety days after those that the home shows", () => {
  // Only Date is faked, so timers go on as usual.
  vi.useFakeTimers({ now: new Date("2025-03-10T12:00:00Z"), toFake: ["Date"] });
  const { main, tail } = homeWindows("Europe/Berlin");
  // Midnight on 19 April in Berlin's summer time. Ninety days later is midnight on 18 July, and
  // the tail starts exactly where the main window ends, so no booking falls between them.
  expect(main.to).toBe("2025-04-18T22:00:00.000Z");
  expect(tail).toEqual({ from: main.to, to: "2025-07-17T22:00:00.000Z" });
});
