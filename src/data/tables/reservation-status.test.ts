/*
 * Runs six booking statuses through the three predicates to pin which ones pass, then checks how a
 * stored booking mode is read.
 */
import { expect, test } from "vitest";
import {
  holdsSlot,
  isArrivedStatus,
  isPendingRequest,
  normalizeWebsiteBookingMode,
} from "./reservation-status.ts";

test("what each status means", () => {
  const all = ["requested", "booked", "arrived", "completed", "canceled", "no_show"] as const;
  expect(all.filter(isPendingRequest)).toEqual(["requested"]);
  expect(all.filter(holdsSlot)).toEqual(["booked", "arrived", "completed", "canceled", "no_show"]);
  expect(all.filter(isArrivedStatus)).toEqual(["arrived", "completed"]);
});

test("bookings need approval only at a clinic that has chosen it", () => {
  // "other" and null match neither known mode, so both fall back to "instant".
  expect(["request", "instant", "other", null].map(normalizeWebsiteBookingMode)).toEqual([
    "request",
    "instant",
    "instant",
    "instant",
  ]);
});
