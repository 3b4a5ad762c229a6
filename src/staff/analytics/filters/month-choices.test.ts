/*
 * Fixes today at 31 March, because stepping back from day 31 could skip a month: 31 February would
 * roll over into March. 23 months before March 2026 is April 2024.
 */
import { expect, test } from "vitest";
import { monthChoices } from "./month-choices.ts";

test("two years of months end with this one, also on the last day of a long month", () => {
  const choices = monthChoices("en", new Date(2026, 2, 31));
  expect(choices.slice(0, 4)).toEqual([
    { key: "2026-03", label: "March 2026" },
    { key: "2026-02", label: "February 2026" },
    { key: "2026-01", label: "January 2026" },
    { key: "2025-12", label: "December 2025" },
  ]);
  expect(choices).toHaveLength(24);
  expect(choices.at(-1)?.key).toBe("2024-04");
});
