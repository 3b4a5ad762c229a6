/*
 * Checks which visit `nextVisitSoon` picks, with a fixed time and the clinic's zone passed in, so
 * the result doesn't hang on the machine's clock. The table tries one visit at a time; the last
 * test puts several against each other.
 */
import { expect, test } from "vitest";
import type { PortalVisit } from "../../data/records/portal.ts";
import { nextVisitSoon } from "./next-visit.ts";

/** 10:00 in Baghdad, while this device's clock shows 07:00. */
const NOW = Date.parse("2025-03-09T07:00:00Z");

type Given = Partial<PortalVisit> & { dateKey: string };

/**
 * Ids are the places in the list, so "0" means the first visit. `status` stands before the spread,
 * so a case can replace it.
 */
const found = (...visits: Given[]) =>
  nextVisitSoon(
    visits.map((visit, index) => ({ id: `${index}`, status: "booked", ...visit }) as PortalVisit),
    NOW,
    "Asia/Baghdad",
  )?.id;

// Both ends count: 10:00 two days later is exactly 48 hours away and found, 10:15 isn't.
test.each<[string, Given, boolean]>([
  ["begins now", { dateKey: "2025-03-09", time: "10:00" }, true],
  // By this device's clock it would still lie ahead.
  ["began a quarter of an hour ago", { dateKey: "2025-03-09", time: "9:45" }, false],
  ["begins in 48 hours", { dateKey: "2025-03-11", time: "10:00" }, true],
  ["begins in more than 48 hours", { dateKey: "2025-03-11", time: "10:15" }, false],
  ["has no time, and its noon lies ahead", { dateKey: "2025-03-09", time: "" }, true],
  ["has no time, and its noon is too far", { dateKey: "2025-03-11", time: "" }, false],
  ["is only requested", { dateKey: "2025-03-10", time: "10:00", status: "requested" }, false],
  ["was canceled", { dateKey: "2025-03-10", time: "10:00", status: "canceled" }, false],
  ["has a time that can't be read", { dateKey: "2025-03-10", time: "soon" }, false],
])("a visit that %s", (_, visit, isFound) => {
  expect(found(visit)).toBe(isFound ? "0" : undefined);
});

test("the earliest is found, and of two at the same time the first in the list", () => {
  // As text "9:00" would sort after "12:00", so this also shows that times are compared, not
  // strings.
  const [early, late] = ["9:00", "12:00"].map((time) => ({ dateKey: "2025-03-10", time }));
  expect(found(late as Given, early as Given, early as Given)).toBe("1");
});
