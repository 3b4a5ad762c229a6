/*
 * Pins which range of bookings is read for a calendar month: first worked dates in Baghdad, then
 * 25 months in a zone with clock changes. Both tests freeze the clock, because the range depends
 * on today.
 */
import { afterEach, expect, test, vi } from "vitest";
import { clockInTz } from "./clinic-days.ts";
import { reservationsWindow } from "./reservations-window.ts";

afterEach(() => vi.useRealTimers());

// In the first row it is still Friday in Baghdad: the week began 25 January, the month's first
// week 28 December. Minus 7 days gives 21 December; 25 January plus 21 and 7 days gives 22
// February.
test.each([
  // 31 January 2025 is a Friday, the last day of its week; 1 February is a Saturday. The clinic is three hours ahead.
  ["2025-01-31T20:30Z", 0, "2024-12-21", "2025-02-22"],
  ["2025-01-31T20:30Z", 1, "2025-01-18", "2025-03-22"],
  ["2025-01-31T21:00Z", 0, "2025-01-25", "2025-03-22"],
  ["2025-02-02T08:00Z", 12, "2025-01-25", "2026-03-21"],
  ["2025-02-02T08:00Z", -13, "2023-12-23", "2025-03-01"],
])("at %s, month %i is read from %s to %s", (now, offset, from, to) => {
  vi.useFakeTimers({ now: new Date(now) });
  const midnight = (day: string) => new Date(`${day}T00:00:00+03:00`).toISOString();
  expect(reservationsWindow(offset, "Asia/Baghdad")).toEqual({ from: midnight(from), to: midnight(to) });
});

test("it begins and ends at midnight on a Saturday also where the clocks change in between", () => {
  vi.useFakeTimers({ now: new Date("2025-03-31T12:00:00Z") });
  for (let offset = -12; offset <= 12; offset++) {
    for (const instant of Object.values(reservationsWindow(offset, "Europe/Berlin"))) {
      const clock = clockInTz(instant, "Europe/Berlin");
      expect([clock.getUTCDay(), clock.getUTCHours(), clock.getUTCMinutes()]).toEqual([6, 0, 0]);
    }
  }
});
