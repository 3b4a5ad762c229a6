/*
 * Checks the days, hours and lengths that booking forms offer, and the instant that is stored for
 * a choice. Each test starts with the same frozen clock and a device zone other than the clinic's,
 * so an answer taken from the device's day would be wrong. Some tests then move the clock with
 * `setNow`.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  bookingSlotMinutes,
  DURATION_MINUTES,
  dayOptions,
  durationOptions,
  fmtSlotDuration,
  hourOptions,
  providerRefusesService,
  slotISO,
  slotISOFromQuarter,
} from "./booking-slots.ts";

const BAGHDAD = "Asia/Baghdad";
const setNow = (iso: string) => vi.setSystemTime(Date.parse(iso));

// The device is in London: its Friday evening is the clinic's Saturday.
beforeEach(() => {
  vi.stubEnv("TZ", "Europe/London");
  // This is 22:30 on Friday in London and 00:30 on Saturday in Baghdad. Only `Date` is faked;
  // timers run as usual.
  vi.useFakeTimers({ now: Date.parse("2025-06-13T21:30:00Z"), toFake: ["Date"] });
});
afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

test("the offered days begin with today at the clinic", () => {
  const english = dayOptions(false, BAGHDAD);
  expect(english).toHaveLength(14);
  expect(english.slice(0, 3)).toEqual([
    { v: 0, label: "Today" },
    { v: 1, label: "Tomorrow" },
    { v: 2, label: "Mon 16/6" },
  ]);
  expect(dayOptions(true, BAGHDAD)[2]).toEqual({ v: 2, label: "الاثنين 16/6" });

  // Thirteen days after 20 June is 3 July, so the last choice lies in the next month.
  setNow("2025-06-20T09:00:00Z");
  expect(dayOptions(false, BAGHDAD)[13]).toEqual({ v: 13, label: "Thu 3/7" });
});

test("a slot is stored with the hour in the clinic's time zone", () => {
  expect(slotISO(0, 14, undefined, BAGHDAD)).toBe("2025-06-14T11:00:00.000Z");
  // Hour 24 rolls over to 00:00 on 15 June in Baghdad, which is 21:00 UTC on the 14th.
  expect(slotISO(0, 24, 0, BAGHDAD)).toBe("2025-06-14T21:00:00.000Z");
  expect(slotISOFromQuarter(17, "09:45", BAGHDAD)).toBe("2025-07-01T06:45:00.000Z");
  // Without a match, hour and minute are NaN, and formatting the invalid date throws.
  expect(() => slotISOFromQuarter(0, "", BAGHDAD)).toThrow(RangeError);
});

test("a slot keeps its hour when the clocks change between now and then", () => {
  setNow("2025-10-25T12:00:00Z");
  // The two slots are 25 hours apart, because London goes back to UTC in that night.
  expect([0, 1].map((offset) => slotISO(offset, 14, 30, "Europe/London"))).toEqual([
    "2025-10-25T13:30:00.000Z",
    "2025-10-26T14:30:00.000Z",
  ]);
});

test("the offered hours are from noon to midnight", () => {
  const english = hourOptions(false);
  expect(english.map(({ v }) => v)).toEqual([12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24]);
  expect([english[0], english[1], english[12]].map((choice) => choice?.label)).toEqual([
    "12:00 PM",
    "1:00 PM",
    "12:00 AM",
  ]);
  expect(hourOptions(true)[12]?.label).toBe("12:00 ص");
  expect(hourOptions(true, 9)[0]).toEqual({ v: 9, label: "9:00 ص" });
  // Whoever comes at night must not be booked for the midnight after.
  const midnights = [0, 1, 6].flatMap((first) => hourOptions(false, first)).filter(({ v }) => v % 24 === 0);
  const after = "12:00 AM (next day)";
  // A list from 0 has two midnights, and only its last is marked. One from 6 has no night hours,
  // so its label stays plain.
  expect(midnights.map(({ label }) => label)).toEqual(["12:00 AM", after, after, "12:00 AM"]);
});

test("lengths are multiples of a quarter of an hour", () => {
  // Text isn't read as a number, so "30" gives 15. 200 is more than 13 quarters and becomes 14, or
  // 210 minutes.
  expect([0, -30, "30", Number.NaN, 15, 16, 200].map(bookingSlotMinutes)).toEqual([
    15, 15, 15, 15, 15, 30, 210,
  ]);
  expect([45, 120, 135].map((minutes) => fmtSlotDuration(minutes, false))).toEqual([
    "45 min",
    "2 hr",
    "2 hr 15 min",
  ]);
  expect(fmtSlotDuration(75, true)).toBe("1 س 15 د");
  expect(durationOptions(false).map(({ v }) => v)).toEqual(DURATION_MINUTES);
  // The choices have labels of their own, which in English must agree with `fmtSlotDuration`. In
  // Arabic they differ on purpose: 75 minutes is in words here and in figures above.
  expect(durationOptions(false).map(({ label }) => label)).toEqual(
    DURATION_MINUTES.map((minutes) => fmtSlotDuration(minutes, false)),
  );
  expect(durationOptions(true)[4]).toEqual({ v: 75, label: "ساعة وربع" });
});

test.each([
  ["hani", "crown", true],
  ["hani", "filling", false],
  ["hani", "", false],
  ["noor", "crown", false],
  ["unlisted", "crown", false],
  [null, "crown", false],
])("%s refuses %j: %s", (staffProfileId, serviceId, refuses) => {
  // Only a list that lacks the service refuses it; noor has no list.
  const providers = [{ staffProfileId: "hani", serviceIds: ["filling"] }, { staffProfileId: "noor" }];
  expect(providerRefusesService(providers, staffProfileId, serviceId)).toBe(refuses);
});
