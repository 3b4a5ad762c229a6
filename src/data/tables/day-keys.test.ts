/*
 * Checks the arithmetic on day and month texts where it can slip: the Saturday start of a week,
 * the ends of months and years, and days that don't exist.
 */
import { expect, test } from "vitest";
import { addDays, addMonths, isDayKey, monthGrid, sameDayIn } from "./day-keys.ts";

test.each([
  ["2026-08", "2026-08-01"], // starts on a Saturday
  ["2026-05", "2026-04-25"], // starts on a Friday
  ["2026-02", "2026-01-31"],
])("the grid of %s starts on Saturday, %s, and holds six weeks", (month, first) => {
  const days = monthGrid(month).flat();
  expect(days[0]).toBe(first);
  expect(days).toHaveLength(42);
  // A repeated day would make the set smaller than 42.
  expect(new Set(days).size).toBe(42);
  expect(days.at(-1)).toBe(addDays(first, 41));
});

test.each([
  ["2026-01", 1, "2026-02"],
  ["2026-01", -1, "2025-12"],
  ["2026-12", 13, "2028-01"],
])("%s and %i months are %s", (month, count, other) => expect(addMonths(month, count)).toBe(other));

// "2026-02-31" sorts after "2026-02-28" as text, so the last day is taken.
test.each([
  ["2026-01-31", "2026-02", "2026-02-28"],
  ["2026-01-31", "2028-02", "2028-02-29"],
  ["2026-01-09", "2026-02", "2026-02-09"],
])("the day of %s in %s is %s", (day, month, same) => expect(sameDayIn(month, day)).toBe(same));

test("a day that its month doesn't have becomes one of the next month", () => {
  expect(addDays("2026-02-30", 1)).toBe("2026-03-03");
});

test("only whole day keys are days", () => {
  // The pattern checks the form and the ranges 01–12 and 01–31, not the length of the month, so 30
  // February passes.
  expect(
    ["2026-02-30", "", "2026-13-01", "2026-00-10", "2026-1-1", "2026-01-32", "2026-01-01T10:00"].filter(
      isDayKey,
    ),
  ).toEqual(["2026-02-30"]);
});
