/*
 * Checks the number work behind the charts without rendering anything. Plain numbers go in, and
 * axis ticks, path commands, gradient stops or date labels come out, written in full as the
 * expected result. The exact strings hold the rounding too, two decimals for the revenue line and
 * one for the small line, so a change of format fails here even where the shape stays the same.
 */
import { expect, test } from "vitest";
import { dayLabel, monthLabel } from "./date-labels.ts";
import { niceCeiling, ticksOf } from "./nice-ceiling.ts";
import { revenueLines } from "./revenue-lines.ts";
import { ringOf } from "./ring.ts";
import { sparkPaths } from "./spark-paths.ts";

// The best day times 1.06 is rounded up to a nice step: 47 gives 49.82, in tens 4.982, so step 5
// and a ceiling of 50. 95 gives 100.7, which passes 100 and lands on 1.2 hundreds, 120. Without
// revenue above zero the axis ends at 4.
test.each([
  [[], 4, [0, 1, 2, 3, 4]],
  [[0, -3], 4, [0, 1, 2, 3, 4]],
  [[12, 47, 0], 50, [0, 12.5, 25, 37.5, 50]],
  [[100], 120, [0, 30, 60, 90, 120]],
  [[95], 120, [0, 30, 60, 90, 120]],
  [[940], 1000, [0, 250, 500, 750, 1000]],
  [[0.25], 0.3, [0, 0.075, 0.15, 0.225, 0.3]],
])("the axis for days of %j ends at %d", (revenues, ceiling, ticks) => {
  expect(niceCeiling(revenues)).toBe(ceiling);
  expect(ticksOf(ceiling).map(({ value }) => value)).toEqual(ticks);
});

/**
 * Without `segs` the days carry no `seg` at all, which `revenueLines` takes as 0, so they form one
 * run. The key has room for nine days.
 */
const days = (revenues: number[], segs: number[] = []) =>
  revenues.map((revenue, index) => ({
    key: `2025-01-0${index + 1}`,
    revenue,
    ...(segs.length ? { seg: segs[index] } : {}),
  }));

// The ceiling is 100, so a day's height is 100 minus its revenue. In the steep rise the middle
// point's controls lie 90 / 6 = 15 above and below it: 85 stands, while 115 is held at 100.
test.each([
  ["no day", days([]), []],
  ["one day", days([60]), ["M50.00 40.00"]],
  [
    "a rise and a fall",
    days([0, 50, 0]),
    ["M0.00 100.00 C8.33 91.67, 33.33 50.00, 50.00 50.00 C66.67 50.00, 91.67 91.67, 100.00 100.00"],
  ],
  [
    "a steep rise that doesn't dip below the baseline",
    days([0, 0, 90]),
    ["M0.00 100.00 C8.33 100.00, 33.33 100.00, 50.00 100.00 C66.67 85.00, 91.67 25.00, 100.00 10.00"],
  ],
  [
    "months with a gap between them",
    days([0, 50, 50, 100], [0, 0, 1, 1]),
    [
      "M0.00 100.00 C5.56 91.67, 27.78 58.33, 33.33 50.00",
      "M66.67 50.00 C72.22 41.67, 94.44 8.33, 100.00 0.00",
    ],
  ],
])("the line of %s", (_, given, lines) => {
  expect(revenueLines(given, 100).map(({ line }) => line)).toEqual(lines);
});

test("the area of a line goes down to the baseline", () => {
  const [, second] = revenueLines(days([0, 50, 50, 100], [0, 0, 1, 1]), 100);
  expect(second?.area).toBe(`${second?.line} L100.00 100 L66.67 100 Z`);
});

// Values spread over the heights 23 (lowest) to 3 (highest). Equal values have no span, so 1
// stands in for it and the line lies flat at 23.
test.each([
  [[0, 5, 10], "M0 23 L50 13 L100 3"],
  [[7, 7, 7, 7], "M0 23 L33.3 23 L66.7 23 L100 23"],
  [[8], "M100 23"],
  [[], "M0 23 L100 23"],
  [undefined, "M0 23 L100 23"],
])("the small line of %j", (spark, line) => {
  expect(sparkPaths(spark)).toEqual({ line, area: `${line} L100 26 L0 26 Z` });
});

test("each colour of the ring begins where the one before it ends", () => {
  const shares = (...pcts: number[]) =>
    pcts.map((pct, index) => ({ pct, color: ["red", "green", "blue"][index] ?? "" }));
  // The ends add up: 25, then 25 + 62.5 = 87.5, then 100.
  expect(ringOf(shares(25, 62.5, 12.5))).toBe("conic-gradient(red 0% 25%, green 25% 87.5%, blue 87.5% 100%)");
  expect(ringOf(shares(0, 0, 0))).toBe("none");
});

test("months and days in both languages", () => {
  const labels = (lang: "ar" | "en") => [monthLabel(lang, "2025-03"), dayLabel(lang, "2025-03-09")];
  expect(labels("en")).toEqual(["Mar", "Mar 9"]);
  expect(labels("ar")).toEqual(["مارس", "9 مارس"]);
  // Text that is no month or no full day comes back as it was given.
  expect([monthLabel("en", "spring"), dayLabel("ar", "2025-03")]).toEqual(["spring", "2025-03"]);
});
