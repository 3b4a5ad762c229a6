// The days of a report as lines in a drawing that is 100 wide and 100 high. Where months were left out, the line breaks.
import type { AnalyticsReport } from "../../../data/records/analytics.ts";
import { areaBelow, type Point, smoothPath } from "./smooth-path.ts";

export type Days = AnalyticsReport["dailyPoints"];

export const placeOf = (days: Days, index: number, ceiling: number): Point => ({
  x: days.length > 1 ? (index / (days.length - 1)) * 100 : 50,
  y: (1 - (days[index]?.revenue ?? 0) / ceiling) * 100,
});

export function revenueLines(days: Days, ceiling: number): { line: string; area: string }[] {
  const runs: Point[][] = [];
  days.forEach(({ seg = 0 }, index) => {
    if (index === 0 || seg !== (days[index - 1]?.seg ?? 0)) runs.push([]);
    runs.at(-1)?.push(placeOf(days, index, ceiling));
  });
  return runs.map((points) => {
    const line = smoothPath(points);
    return { line, area: areaBelow(line, points) };
  });
}
