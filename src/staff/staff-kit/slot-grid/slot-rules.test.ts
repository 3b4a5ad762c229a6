import { expect, test } from "vitest";
import { slotGrid } from "./slot-grid-fixture.ts";
import { afterHours, freeByHour, timeAfterKey } from "./slot-rules.ts";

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

test("evening times after hours don't stand below those of the night", () => {
  const hours = afterHours(slotGrid("00:00+ 05:45+ 06:00+ 20:30 20:45+ 21:00+"));
  expect(hours.map(({ quarters }) => quarters.map(({ t }) => t))).toEqual([["06:00"], ["20:45"], ["21:00"]]);
});
