/*
 * Checks the geometry of marks without a page: plain numbers stand in for the picture's place and
 * the pointer. Strokes, arrows and circles are built as on the screen, one beginMark and then a
 * drawTo for each further point, and the finished shape is compared or given to isMeant.
 */
import { expect, test } from "vitest";
import type { MarkShape } from "../../../../../data/records/media.ts";
import { beginMark, drawTo, isMeant, labelMark, type PicturePoint, pointOn } from "./drawing.ts";

const PEN = { color: "danger", size: "m" } as const;
/**
 * A single point leaves the mark as beginMark made it, which is a tap.
 */
const draw = (kind: "freehand" | "arrow" | "ellipse", ...[first, ...rest]: PicturePoint[]): MarkShape =>
  rest.reduce(drawTo, beginMark(kind, first as PicturePoint, PEN));

test("a point of the picture is the same at any zoom, and beside the picture there is none", () => {
  const fitted = { left: 100, top: 50, width: 400, height: 200 };
  const zoomed = { left: -500, top: -250, width: 1600, height: 800 };
  // Across, (200 - 100) / 400 is 0.25, and zoomed in (-100 + 500) / 1600 is 0.25 too.
  expect(pointOn(fitted, { clientX: 200, clientY: 100 })).toEqual([0.25, 0.25]);
  expect(pointOn(zoomed, { clientX: -100, clientY: -50 })).toEqual([0.25, 0.25]);
  expect(pointOn(fitted, { clientX: 99, clientY: 100 })).toBeNull();
  // 201 / 200 is just over 1, so this lies below the picture.
  expect(pointOn(fitted, { clientX: 200, clientY: 251 })).toBeNull();
});

test("marks have the fields in which the clinic keeps them", () => {
  const ink = { color: "danger", w: 0.006 };
  // An arrow keeps its start and the last point alone; [0.9, 0.9] leaves no trace.
  expect(draw("arrow", [0.1, 0.2], [0.9, 0.9], [0.5, 0.4])).toEqual({
    ...{ kind: "arrow", ...ink },
    ...{ from: [0.1, 0.2], to: [0.5, 0.4] },
  });
  expect(draw("ellipse", [0.5, 0.5], [0.25, 0.625])).toEqual({
    ...{ kind: "ellipse", ...ink },
    ...{ cx: 0.5, cy: 0.5, rx: 0.25, ry: 0.125 },
  });
  // The space is trimmed before the text is cut, so 300 letters remain and not 299.
  expect(labelMark(` ${"x".repeat(350)}`, [0.1, 0.2], { color: "ok", size: "l" })).toEqual({
    ...{ kind: "text", color: "ok", w: 0.012 },
    ...{ x: 0.1, y: 0.2, text: "x".repeat(300), size: 0.06 },
  });
  expect(labelMark("  ", [0.1, 0.2], PEN)).toBeNull();
});

test("a stroke takes no points that lie closer than anybody sees, and ends growing after 600", () => {
  // Steps are measured from the last point kept: 0.002 is under the least step of 0.003, 0.004 is
  // taken, and 0.005 is then only 0.001 further.
  expect(draw("freehand", [0, 0], [0.002, 0], [0.004, 0], [0.005, 0]).pts).toEqual([
    [0, 0],
    [0.004, 0],
  ]);
  // The points jump between the left and right edge, so none is too close and only the limit stops
  // the stroke.
  const there = Array.from({ length: 700 }, (_, step): PicturePoint => [step % 2, 0]);
  expect(draw("freehand", ...there).pts).toHaveLength(600);
});

// Arrows and circles need 0.004. A circle is judged by its smaller radius, so 0.2 across and 0
// down is none.
test.each<[string, MarkShape, boolean]>([
  ["a tap", draw("freehand", [0.5, 0.5]), false],
  ["a short stroke", draw("freehand", [0.5, 0.5], [0.51, 0.5]), true],
  ["an arrow of nearly no length", draw("arrow", [0.5, 0.5], [0.503, 0.5]), false],
  ["a short arrow", draw("arrow", [0.5, 0.5], [0.505, 0.5]), true],
  ["a circle drawn only sideways", draw("ellipse", [0.5, 0.5], [0.7, 0.5]), false],
  ["a small circle", draw("ellipse", [0.5, 0.5], [0.51, 0.51]), true],
])("%s", (_what, mark, isOne) => expect(isMeant(mark)).toBe(isOne));
