/*
 * Checks the pure rules on small schedules: where keys lead among free times, which after-hours
 * times are listed, and the first hour offered. Only the last needs a clock, which is faked and
 * put back after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { slotGrid } from "./slot-grid-fixture.ts";
import { afterHours, firstHour, freeByHour, timeAfterKey } from "./slot-rules.ts";

/**
 * Becomes 09:15 09:30, then 11:00 11:45, then 12:45. The hour of 10 drops out, so down from 09:30
 * reaches 11:45, which is 15 minutes off its quarter while 11:00 is 30 off.
 */
const free = freeByHour(
  slotGrid("09:00* 09:15 09:30 09:45* 10:00* 10:15* 11:00 11:15* 11:30* 11:45 12:45").hours,
);

test.each([
  ["ArrowRight", "09:15", "09:30"],
  ["ArrowRight", "09:30", "11:00"],
  ["ArrowRight", "12:45", "12:45"],
  ["ArrowLeft", "11:00", "09:30"],
  ["ArrowLeft", "09:15", "09:15"],
  ["ArrowDown", "09:15", "11:00"],
  ["ArrowDown", "09:30", "11:45"],
  ["ArrowDown", "12:45", "12:45"],
  ["ArrowUp", "12:45", "11:45"],
  ["Home", "11:45", "09:15"],
  ["End", "11:00", "12:45"],
  ["a", "11:00", undefined],
])("%s leads from %s to %s", (key, from, to) => expect(timeAfterKey(free, from, key)).toBe(to));

test("evening times after hours don't stand below those of the night, unless it is this night", () => {
  const timesOf = (isToday: boolean) =>
    afterHours(slotGrid("00:00+ 05:45+ 06:00+ 20:30 20:45+ 21:00+"), isToday).map(({ quarters }) =>
      quarters.map(({ t }) => t),
    );
  // 20:30 has no plus sign, so it is missing for either day.
  const day = [["06:00"], ["20:45"], ["21:00"]];
  expect(timesOf(false)).toEqual(day);
  expect(timesOf(true)).toEqual([["00:00"], ["05:45"], ...day]);
});

afterEach(() => vi.useRealTimers());

test.each([
  ["00:05", 0],
  ["00:50", 1],
  ["05:44", 5],
  ["05:45", 6],
  ["14:00", 6],
  ["23:50", 6],
])("at %s the first hour to choose for today is %i, and for other days 6", (time, first) => {
  // The offset is Baghdad's, so the clock there reads `time`.
  vi.useFakeTimers({ now: Date.parse(`2026-03-09T${time}+03:00`), toFake: ["Date"] });
  expect([true, false].map((isToday) => firstHour(isToday, "Asia/Baghdad"))).toEqual([first, 6]);
});
