/*
 * Checks the contrast report and the sliders found for a given colour, both against fixed numbers.
 */
import { expect, test } from "vitest";
import { THEME_LAB_DEFAULTS } from "./lab-colours.ts";
import { labContrastReport, paramsFromHex } from "./lab-controls.ts";

test("the report measures the pairs that people look at", () => {
  const report = labContrastReport(THEME_LAB_DEFAULTS);
  // The order of the rows counts, as the minimums below follow it.
  expect(report.map((row) => row.ratio)).toEqual([
    12.89, 13.5, 7.88, 4.55, 6.02, 15.6, 14.9, 4.62, 3.01, 3.32,
  ]);
  expect(report.map((row) => row.min)).toEqual([4.5, 4.5, 4.5, 4.5, 4.5, 4.5, 4.5, 4.5, 3, 3]);
  expect(report.every((row) => row.pass)).toBe(true);
  expect(labContrastReport({ contrast: 100 })[0]?.ratio).toBe(16.13);
  // Secondary text stops at its floor of 4.6.
  expect(labContrastReport({ contrast: 0 })[2]?.ratio).toBe(4.63);
});

test.each([
  ["#0B7A52", { hue: 161, richness: 39 }],
  ["#ff0000", { hue: 29, richness: 100 }],
  ["red", {}],
])("the sliders stand at %s's own hue and richness", (colour, changed) => {
  expect(paramsFromHex(colour)).toEqual({ ...THEME_LAB_DEFAULTS, ...changed });
  // Only hue and richness come from the colour; the other sliders keep what was passed.
  expect(paramsFromHex(colour, { ...THEME_LAB_DEFAULTS, depth: 7 }).depth).toBe(7);
});
