/*
 * Checks timeAgo in both languages against a fixed now, mostly at the edges where the unit
 * changes.
 */
import { expect, test } from "vitest";
import { timeAgo } from "./time-ago.ts";

const now = Date.parse("2026-03-09T08:00:00.000Z");

// Parts of a unit are dropped: 59 seconds are still "just now", and two and a half days are 2d.
test.each([
  // the server's clock may be ahead
  ["2026-03-09T08:00:30.000Z", "just now", "الآن"],
  ["2026-03-09T07:59:01.000Z", "just now", "الآن"],
  ["2026-03-09T07:59:00.000Z", "1m ago", "قبل 1 د"],
  ["2026-03-09T07:00:01.000Z", "59m ago", "قبل 59 د"],
  ["2026-03-09T07:00:00.000Z", "1h ago", "قبل 1 س"],
  ["2026-03-08T08:00:01.000Z", "23h ago", "قبل 23 س"],
  ["2026-03-06T20:00:00.000Z", "2d ago", "قبل 2 ي"],
])("%s is %s", (at, en, ar) => {
  expect([timeAgo(at, now, "en"), timeAgo(at, now, "ar")]).toEqual([en, ar]);
});
