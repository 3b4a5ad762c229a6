/*
 * Fixes the clock and checks that an alert's day is a word for today and yesterday, and a date
 * otherwise, even for tomorrow.
 */
import { afterEach, expect, test, vi } from "vitest";
import { notifWhen } from "./notif-when.ts";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.each([
  ["en", "2025-03-09T21:05:00", { day: "Today", isRecent: true, time: "9:05 PM" }],
  ["ar", "2025-03-08T00:30:00", { day: "أمس", isRecent: true, time: "12:30 ص" }],
  ["en", "2025-03-07T23:59:00", { day: "07/03/2025", isRecent: false, time: "11:59 PM" }],
  ["ar", "2025-03-10T09:00:00", { day: "10/03/2025", isRecent: false, time: "9:00 ص" }],
  ["en", "", { day: "", isRecent: false, time: "" }],
])("in %s, an alert of %s reads %j on 9 March", (lang, iso, expected) => {
  vi.useFakeTimers({ now: new Date("2025-03-09T11:00:00") });
  expect(notifWhen(lang, iso)).toEqual(expected);
});

// Clocks in Berlin go forward on 30 March 2025, so both alerts are less than 24 hours old (23:00
// and 23:20), yet one and two calendar days back.
test("a day of 23 hours is still called yesterday", () => {
  vi.stubEnv("TZ", "Europe/Berlin");
  vi.useFakeTimers({ now: new Date("2025-03-31T00:10:00") });
  expect(notifWhen("en", "2025-03-30T00:10:00+01:00").day).toBe("Yesterday");
  expect(notifWhen("en", "2025-03-29T23:50:00+01:00").day).toBe("29/03/2025");
});
