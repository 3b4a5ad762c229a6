/*
 * Checks the date texts against a frozen clock and a chosen device zone, both set before each test
 * and undone after it. Some tests then replace the zone to set the device apart from the clinic or
 * to cross a change of the clocks. Expected values depend on that frozen moment, so moving it
 * changes the relative days.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { fmtDMY, fmtTime, meridiem, relDayLabel, relLabel, toDateInput, weekdayShort } from "./dates.ts";

// The device is in Baghdad, three hours ahead of UTC, where it is Sunday 9 March, 14:00.
beforeEach(() => {
  vi.stubEnv("TZ", "Asia/Baghdad");
  // Only `Date` is faked, so real timers keep running.
  vi.useFakeTimers({ now: Date.parse("2025-03-09T11:00:00Z"), toFake: ["Date"] });
});
afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

test("dates and times are in the device's time zone", () => {
  const lateSaturdayInUtc = "2025-03-08T21:30:00.000Z";
  expect(fmtDMY(lateSaturdayInUtc)).toBe("09/03/2025");
  expect(toDateInput(lateSaturdayInUtc)).toBe("2025-03-09");
  // 21:30 UTC is 00:30 on Sunday in Baghdad, and hour 0 is written as 12.
  expect(fmtTime("en", lateSaturdayInUtc)).toBe("Sun · 12:30 AM");
  expect(fmtTime("ar", "2025-03-09T06:05:00Z")).toBe("الأحد · 9:05 ص");
  expect(fmtTime("en", "2025-03-09T09:00:00Z")).toBe("Sun · 12:00 PM");
});

test("a booking shows the clinic's time, wherever the device is", () => {
  vi.stubEnv("TZ", "America/New_York");
  // New York is four hours behind UTC here, so this is 18:00 on the 9th there and 01:00 on the
  // 10th in Baghdad.
  const slot = "2025-03-09T22:00:00.000Z";
  expect([fmtTime("en", slot), fmtDMY(slot), relLabel("en", slot)]).toEqual([
    "Sun · 6:00 PM",
    "09/03/2025",
    "Today",
  ]);
  const clinic = "Asia/Baghdad";
  expect([fmtTime("en", slot, clinic), fmtDMY(slot, clinic), relLabel("en", slot, clinic)]).toEqual([
    "Mon · 1:00 AM",
    "10/03/2025",
    "Tomorrow",
  ]);
});

test.each([null, undefined, "", "soon"])("%j is not a time and shows nothing", (time) => {
  expect([
    fmtDMY(time),
    toDateInput(time),
    fmtTime("en", time),
    relDayLabel(time, false),
    relLabel("en", time),
  ]).toEqual(["", "", "", "", ""]);
});

// The first and third rows are a minute apart, at 00:00 and 23:59 in Baghdad, so the calendar day
// decides and not the hours between.
test.each([
  ["2025-03-08T21:00:00Z", "today", "اليوم", "Today"],
  ["2025-03-09T21:00:00Z", "tomorrow", "غداً", "Tomorrow"],
  ["2025-03-08T20:59:00Z", "yesterday", "أمس", "Yesterday"],
  ["2025-03-11T12:00:00Z", "in 2 days", "بعد يومين", "Tue"],
  ["2025-03-19T12:00:00Z", "in 10 days", "بعد 10 أيام", "Wed"],
  ["2025-02-26T12:00:00Z", "11 days ago", "قبل 11 يوماً", "Wed"],
  ["2025-06-17T12:00:00Z", "in 100 days", "بعد 100 يوم", "Tue"],
])("%s is %s", (time, english, arabic, label) => {
  expect([relDayLabel(time, false), relDayLabel(time, true), relLabel("en", time)]).toEqual([
    english,
    arabic,
    label,
  ]);
});

test("a day of 23 hours counts as a day", () => {
  vi.stubEnv("TZ", "America/New_York");
  // Midnight on 10 March in New York is 17 hours after the frozen moment, but its calendar day is
  // one later.
  expect(relDayLabel("2025-03-10T04:00:00Z", false)).toBe("tomorrow");
});

test("names of the weekdays and of the halves of the day", () => {
  expect([6, 0, -1].map((index) => weekdayShort("en", index))).toEqual(["Sat", "Sun", "Sat"]);
  expect([1, 2].map((index) => weekdayShort("ar", index))).toEqual(["اثنين", "ثلاثاء"]);
  expect([11, 12, 24, -1].map((hour) => meridiem("en", hour))).toEqual(["AM", "PM", "AM", "PM"]);
});
