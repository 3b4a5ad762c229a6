/*
 * Runs the pure geometry functions of the symbol panel on tables of cases, without a DOM. The
 * cases follow a panel's course: first its size, then a place inside the window, then the place
 * where it opens, then the place beside a field, and last the scroll distance that makes room.
 * Expected numbers are worked out by hand from the sizes, the 8 px edge and the window, so a
 * change to those constants shows up here.
 */
import { expect, test } from "vitest";
import { fitPlace, fitSize, openingPlace, placeBeside, scrollForRoom, type View } from "./panel-bounds.ts";

const view = (width: number, height: number, top = 0): View => ({ top, width, height });
/**
 * Null in either dimension selects the default, 316 wide or 470 high, before the limits are
 * applied.
 */
const unset = { w: null, h: null };

test.each([
  ["has its own size where nobody has set one", unset, view(1000, 800), { w: 316, h: 470 }],
  ["is lower in a low window", unset, view(1000, 400), { w: 316, h: 384 }],
  ["is never smaller than its least size", { w: 10, h: 10 }, view(1000, 800), { w: 260, h: 260 }],
  ["nor bigger than its greatest", { w: 2000, h: 2000 }, view(1000, 1000), { w: 520, h: 760 }],
  ["keeps off the edges of a phone", { w: 500, h: null }, view(360, 800), { w: 344, h: 470 }],
  ["gets its width back where there is room", { w: 500, h: null }, view(516, 800), { w: 500, h: 470 }],
  ["keeps its least size in a tiny window", unset, view(250, 250), { w: 260, h: 260 }],
  ["has whole pixels", { w: 300.4, h: 300.6 }, view(1000, 800), { w: 300, h: 301 }],
])("the panel %s", (_, wished, seen, size) => {
  // Where the window and the least size conflict, the least size wins: 250 px leaves 234 between
  // the edges, yet the panel stays 260.
  expect(fitSize(wished, seen)).toEqual(size);
});

test.each([
  [{ x: -50, y: -50 }, view(1000, 800), { x: 8, y: 8 }],
  [{ x: 5000, y: 5000 }, view(1000, 800), { x: 676, y: 322 }],
  [{ x: 100, y: 100 }, view(250, 250), { x: 8, y: 8 }],
  // the keyboard has pushed the page up by 200
  [{ x: 8, y: 66 }, view(390, 544, 200), { x: 8, y: 208 }],
])("left at %o it stands in the window", (left, seen, place) => {
  // The furthest place is the window less the panel less the edge: 1000 - 316 - 8 = 676 and 800 -
  // 470 - 8 = 322. In the keyboard case the top limit is 200 + 8, so 66 becomes 208.
  expect(fitPlace(left, { w: 316, h: 470 }, seen)).toEqual(place);
});

test.each([
  ["in the middle under the header at first", null, { x: 342, y: 72 }],
  ["where it was left", { x: 20, y: 300 }, { x: 20, y: 300 }],
  ["back at the edge where it was left beyond the left one", { x: -20, y: 300 }, { x: 8, y: 300 }],
  ["in the middle where it has no room any more at the right", { x: 677, y: 300 }, { x: 342, y: 72 }],
  ["or at the bottom", { x: 20, y: 323 }, { x: 342, y: 72 }],
])("opens %s", (_, left, place) => {
  // With a header of 64 the middle is (1000 - 316) / 2 = 342 and 64 + 8 = 72. One pixel beyond 676
  // or 322 counts as no room and drops both coordinates, whereas a place too far left is only
  // moved to the edge.
  expect(openingPlace(left, { w: 316, h: 470 }, view(1000, 800), 64)).toEqual(place);
});

const box = (left: number, top: number, right: number, bottom: number) => ({ left, top, right, bottom });

test.each([
  ["where it is wanted when that is clear", box(0, 100, 300, 200), view(1000, 800), [342, 72, 316, 470]],
  ["beside a narrow field", box(300, 100, 500, 500), view(1000, 800), [508, 72, 316, 470]],
  ["below a wide one", box(16, 100, 984, 200), view(1000, 800), [342, 208, 316, 470]],
  ["above one at the end", box(16, 600, 984, 790), view(1000, 800), [342, 72, 316, 470]],
  ["lower where the whole has no room", box(16, 300, 984, 400), view(1000, 800), [342, 408, 316, 384]],
  ["nowhere when nothing is left", box(16, 120, 374, 280), view(390, 400), null],
])("it stands %s", (_, field, seen, place) => {
  // In the last case the rooms above and below are 104 high, under the least 140, and those at the
  // sides have no width, so the result is null.
  const panel = placeBeside(field, { x: 342, y: 72, w: 316, h: 470 }, seen);
  expect(panel && [panel.x, panel.y, panel.w, panel.h]).toEqual(place);
});

test.each([
  [844, 568],
  [390, 164],
  [325, 164],
])("in a window of %i px, scrolling for the panel leaves the field above it in sight", (height, bottom) => {
  // The field ends at 800, and 9999 leaves enough scrolling for the panel to go below it in all
  // three windows.
  const field = box(16, 700, 984, 800);
  // At 844 px the panel needs 260 + 16, which leaves 568. At 390 px it is cut to 210 + 16 and at
  // 325 px to 145 + 16, so both leave 164 for the field.
  expect(field.bottom - scrollForRoom(field, view(1000, height), 9999)).toBe(bottom);
});
