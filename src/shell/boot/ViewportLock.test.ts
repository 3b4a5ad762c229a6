/*
 * Runs the pure string function on rows of current content, first content and expected result, so
 * no document is needed.
 */
import { expect, it } from "vitest";
import { lockedContent } from "./ViewportLock.tsx";

const first = "width=device-width, initial-scale=1, viewport-fit=cover";

// The last row has both locks already, so it comes back untouched, odd spaces included, and the
// first content isn't used.
it.each([
  ["", "", `${first}, maximum-scale=1, user-scalable=no`],
  ["width=500", first, `${first}, maximum-scale=1, user-scalable=no`],
  ["width=500", "", "width=500, maximum-scale=1, user-scalable=no"],
  ["width=500, maximum-scale=5", "", "width=500, maximum-scale=1, user-scalable=no"],
  ["width=500, maximum-scale=10, user-scalable=no", "", "width=500, maximum-scale=1, user-scalable=no"],
  [" user-scalable=no ,width=500,maximum-scale=1", first, " user-scalable=no ,width=500,maximum-scale=1"],
])("the tag %j, at first %j, becomes %j", (current, begun, expected) => {
  expect(lockedContent(current, begun)).toBe(expected);
});
