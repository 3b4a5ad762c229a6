/*
 * Checks the conversions between instants and what a clinic's clocks show, in both directions.
 * Instants become days and texts for a given zone, and `localInputToISO` turns a typed time back
 * into an instant, also around changes of the clocks.
 */
import { afterEach, expect, test, vi } from "vitest";
import {
  dayKeyInTz,
  fmtDateTimeInTz,
  localInputToISO,
  toDateTimeInputInTz,
  todayKeyInTz,
} from "./clinic-days.ts";

const BAGHDAD = "Asia/Baghdad";

afterEach(() => vi.useRealTimers());

test("day and time are in the clinic's time zone", () => {
  // In Baghdad, three hours ahead, it is 01:30 on the next day.
  vi.useFakeTimers({ now: Date.parse("2025-03-08T22:30:00Z"), toFake: ["Date"] });
  expect(todayKeyInTz(BAGHDAD)).toBe("2025-03-09");
  expect(dayKeyInTz("2025-03-08T22:30:00Z", "UTC")).toBe("2025-03-08");
  expect(fmtDateTimeInTz("2025-03-09T11:05:00Z", BAGHDAD)).toBe("09/03/2025 · 14:05");
  // Midnight has to be "00:00" of the new day, not "24:00".
  expect(toDateTimeInputInTz(Date.parse("2025-03-08T21:00:00Z"), BAGHDAD)).toBe("2025-03-09T00:00");
});

test("an invalid time is an empty text but never a day; an unknown zone is an error", () => {
  expect([fmtDateTimeInTz("soon", BAGHDAD), toDateTimeInputInTz("soon", BAGHDAD)]).toEqual(["", ""]);
  // Day keys are compared as text, where an empty one would pass for an early day, so this throws.
  expect(() => dayKeyInTz("soon", BAGHDAD)).toThrow(RangeError);
  expect(() => localInputToISO("2025-03-09T14:05", "Asia/Nowhere")).toThrow(RangeError);
});

// Month 13 with hour 24 becomes 2 January 2026, 00:00 in Baghdad, or 21:00 UTC the day before. In
// London 01:30 is skipped on 30 March, and the answer shows as 02:30 there.
test.each([
  ["2025-03-09T14:05", BAGHDAD, "2025-03-09T11:05:00.000Z"],
  ["2025-01-01T01:00", BAGHDAD, "2024-12-31T22:00:00.000Z"],
  // fields out of range roll over
  ["2025-02-30T14:05", BAGHDAD, "2025-03-02T11:05:00.000Z"],
  ["2025-13-01T24:00", BAGHDAD, "2026-01-01T21:00:00.000Z"],
  // hours around a change of the clocks, behind and ahead of UTC
  ["2025-03-09T01:30", "America/New_York", "2025-03-09T06:30:00.000Z"],
  ["2025-03-09T03:30", "America/New_York", "2025-03-09T07:30:00.000Z"],
  ["2025-11-02T02:30", "America/New_York", "2025-11-02T07:30:00.000Z"],
  ["2025-10-05T01:30", "Australia/Sydney", "2025-10-04T15:30:00.000Z"],
  ["2025-10-05T03:30", "Australia/Sydney", "2025-10-04T16:30:00.000Z"],
  ["2025-04-06T04:30", "Australia/Sydney", "2025-04-05T18:30:00.000Z"],
  // skipped: an hour later; shown twice: the first time
  ["2025-03-30T01:30", "Europe/London", "2025-03-30T01:30:00.000Z"],
  ["2025-10-26T01:30", "Europe/London", "2025-10-26T00:30:00.000Z"],
  ["2025-03-09 14:05", BAGHDAD, null],
  ["2025-3-9T14:05", BAGHDAD, null],
  ["2025-03-09T14:05:00", BAGHDAD, null],
  ["", BAGHDAD, null],
])("%j typed in %s is %s", (text, zone, iso) => {
  expect(localInputToISO(text, zone)).toBe(iso);
});
