/*
 * Checks the calculation of a popover's place with a window, popover and anchor of fixed size, in
 * pixels.
 */
import { expect, test } from "vitest";
import { placePopover } from "./place-popover.ts";

const view = { width: 1000, height: 600 };
const size = { width: 300, height: 200 };
const at = (left: number, top: number) => ({ left, top, right: left + 100, bottom: top + 40 });

// The two middle rows are one pixel apart. An anchor at 352 ends at 392, and 392 + 8 + 200 is
// exactly the window's 600. From 353 it would reach 601, so the top becomes 353 - 8 - 200 = 145.
test.each([
  ["under the start of its anchor", at(200, 100), false, { left: 200, top: 148 }],
  ["under the right edge in Arabic", at(500, 100), true, { left: 300, top: 148 }],
  ["under it where it just fits", at(200, 352), false, { left: 200, top: 400 }],
  ["above it where it doesn't", at(200, 353), false, { left: 200, top: 145 }],
  ["inside the window's right edge", at(880, 100), false, { left: 692, top: 148 }],
  ["inside its left edge", at(20, 100), true, { left: 8, top: 148 }],
])("a popover stands %s", (_where, anchor, isRtl, place) => {
  expect(placePopover(anchor, size, view, isRtl)).toEqual(place);
});

test("in a window too low for it, it starts at the top", () => {
  // Above the anchor it would start at 100 - 8 - 200 = -108, which is raised to the gap of 8.
  expect(placePopover(at(200, 100), size, { width: 1000, height: 250 }, false).top).toBe(8);
});
