/*
 * Checks the arithmetic of fitting, zooming and limiting on plain numbers. VIEWPORT is the room
 * there is, while FULL is the fitted size of a picture that fills it, from which the limits
 * follow. Points count from the middle.
 */
import { expect, test } from "vitest";
import { FITTED, fitInto, inReach, type View, zoomAt, zoomByDoubleTap, zoomByWheel } from "./pan-zoom.ts";

const VIEWPORT = { width: 400, height: 300 };
const FULL = { width: 400, height: 300 };

test("a picture is fitted into the viewport, also when it is smaller", () => {
  expect(fitInto({ width: 4000, height: 2000 }, VIEWPORT)).toEqual({ width: 400, height: 200 });
  expect(fitInto({ width: 40, height: 60 }, VIEWPORT)).toEqual({ width: 200, height: 300 });
});

test("what lies under the pointer stays there while the picture is zoomed", () => {
  const point = { x: 90, y: -40 };
  // Solves the placing formula for the picture's own point: here (90 - 30) / 2 = 30 and (-40 - 10)
  // / 2 = -25.
  const under = ({ scale, x, y }: View) => [(point.x - x) / scale, (point.y - y) / scale];
  const before = { scale: 2, x: 30, y: 10 };
  for (const after of [zoomAt(before, 3, point, FULL), zoomByWheel(before, -1, point, FULL)]) {
    expect(after.scale).toBeGreaterThan(2);
    expect(under(after)).toEqual(under(before).map((value) => expect.closeTo(value)));
  }
  const tapped = zoomByDoubleTap(FITTED, point, FULL);
  expect(tapped).toEqual({ scale: 2.5, x: -135, y: 60 });
  expect(zoomByDoubleTap(tapped, point, FULL)).toEqual(FITTED);
});

test("a picture can be pushed a quarter beyond its edge and zoomed eight times, not further", () => {
  expect(inReach({ scale: 1, x: 500, y: -500 }, FULL)).toEqual({ scale: 1, x: 100, y: -75 });
  // The limit at scale 8 is (3200 - 400) / 2 + 400 / 4 = 1500.
  expect(inReach({ scale: 20, x: -9999, y: 0 }, FULL)).toEqual({ scale: 8, x: -1500, y: 0 });
  const closest = { scale: 8, x: 5, y: 5 };
  // At a limit the very same object comes back.
  expect(zoomByWheel(closest, -1, { x: 50, y: 50 }, FULL)).toBe(closest);
  expect(zoomByWheel(FITTED, 1, { x: 50, y: 50 }, FULL)).toBe(FITTED);
});
