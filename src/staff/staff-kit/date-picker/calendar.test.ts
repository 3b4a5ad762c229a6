/*
 * Checks the wording of `dayLabel` and `monthLabel` in both languages; a text that is no day gives
 * an empty label instead of throwing.
 */
import { expect, test } from "vitest";
import { dayLabel, monthLabel } from "./calendar.ts";

test("days and months are shown in the words of the language, with Latin digits", () => {
  expect(dayLabel("2026-03-14", "en")).toBe("Sat, 14 Mar 2026");
  expect(dayLabel("2026-03-14", "ar")).toMatch(/السبت.*14.*مارس.*2026/);
  expect(dayLabel("soon", "en")).toBe("");
  expect(monthLabel("2026-03", "en")).toBe("March 2026");
  expect(monthLabel("2026-03", "ar")).toMatch(/^مارس 2026$/);
});
