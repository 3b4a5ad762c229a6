/*
 * Sends each typed text through `typedPercent` and the shown result through `readPercent`, the
 * order in which the card uses them.
 */
import { expect, test } from "vitest";
import { readPercent, typedPercent } from "./percent.ts";

test.each([
  ["12.5", "12.5", 12.5],
  ["١٢٫٥", "12.5", 12.5],
  ["۱۲,۵", "12.5", 12.5],
  ["٧٬٥", "7.5", 7.5],
  ["١٥ ٪", "15", 15],
  ["", "", 0],
  ["100", "100", 100],
  ["100.01", "100.01", null],
  [".", ".", null],
  ["1.2.3", "1.2.3", null],
])("%j is shown as %j and read as %j", (typed, shown, percent) => {
  expect(typedPercent(typed)).toBe(shown);
  expect(readPercent(shown)).toBe(percent);
});
