/*
 * Checks which notifications in a polled list deserve an alert, how the known ids are kept for
 * each person, and when the app counts as away.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { appIsAway, readSeenIds, selectNewForNotify, writeSeenIds } from "./seen-alerts.ts";

const items = (...ids: string[]) => ids.map((id) => ({ id }));

beforeEach(() => localStorage.clear());

test("the first poll raises no alert, and later polls only those for new notifications", () => {
  const first = selectNewForNotify(items("b", "a"), readSeenIds("dentist"));
  expect(first.fresh).toEqual([]);
  writeSeenIds(first.latch, "dentist");
  expect(readSeenIds("reception")).toBeNull();

  // Only "b" was known, so "d" and "c" are new. The latch puts the polled ids first and keeps "a",
  // although this poll no longer lists it.
  const next = selectNewForNotify(items("d", "c", "b"), readSeenIds("dentist"));
  expect(next).toEqual({ fresh: items("d", "c"), latch: ["d", "c", "b", "a"] });
  // After a first poll with an empty list, the next one is not a first poll.
  writeSeenIds([], "reception");
  // An empty stored list differs from `null`, which means that nothing was stored yet.
  expect(selectNewForNotify(items("a"), readSeenIds("reception")).fresh).toEqual(items("a"));
});

test("the newest 400 ids are kept", () => {
  // With "old" there are 451 ids, and the cut drops those at the end.
  const many = items(...Array.from({ length: 450 }, (_, at) => `n${at}`));
  const { latch } = selectNewForNotify(many, ["old"]);
  expect([latch.length, latch[0], latch.at(-1)]).toEqual([400, "n0", "n399"]);
});

test.each([
  [false, true, false],
  [false, false, true],
  [true, true, true],
])("page hidden: %j, in focus: %j → nobody looks at it: %j", (hidden, focus, away) => {
  vi.spyOn(document, "hidden", "get").mockReturnValue(hidden);
  vi.spyOn(document, "hasFocus").mockReturnValue(focus);
  expect(appIsAway()).toBe(away);
  vi.restoreAllMocks();
});
