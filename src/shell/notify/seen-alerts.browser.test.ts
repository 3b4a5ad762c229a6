import { beforeEach, expect, test, vi } from "vitest";
import { appIsAway, readSeenIds, selectNewForNotify, writeSeenIds } from "./seen-alerts.ts";

const items = (...ids: string[]) => ids.map((id) => ({ id }));

beforeEach(() => localStorage.clear());

test("a first poll raises nothing, and later ones only what came since", () => {
  const first = selectNewForNotify(items("b", "a"), readSeenIds("dentist"));
  expect(first.fresh).toEqual([]);
  writeSeenIds(first.latch, "dentist");
  expect(readSeenIds("reception")).toBeNull();

  const next = selectNewForNotify(items("d", "c", "b"), readSeenIds("dentist"));
  expect(next).toEqual({ fresh: items("d", "c"), latch: ["d", "c", "b", "a"] });
  // An empty list that was seen is no first poll.
  writeSeenIds([], "reception");
  expect(selectNewForNotify(items("a"), readSeenIds("reception")).fresh).toEqual(items("a"));
});

test("400 ids are kept, the newest ones", () => {
  const many = items(...Array.from({ length: 450 }, (_, at) => `n${at}`));
  const { latch } = selectNewForNotify(many, ["old"]);
  expect([latch.length, latch[0], latch.at(-1)]).toEqual([400, "n0", "n399"]);
});

test.each([
  [false, true, false],
  [false, false, true],
  [true, true, true],
])("hidden %j and in focus %j: away is %j", (hidden, focus, away) => {
  vi.spyOn(document, "hidden", "get").mockReturnValue(hidden);
  vi.spyOn(document, "hasFocus").mockReturnValue(focus);
  expect(appIsAway()).toBe(away);
  vi.restoreAllMocks();
});
