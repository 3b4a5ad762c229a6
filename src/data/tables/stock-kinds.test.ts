/*
 * Checks that an item without a kind counts as a disposable for the filters and the labels alike,
 * and that "all" lists it too.
 */
import { expect, test } from "vitest";
import { kindFilterLabel, kindLabel, matchesKindFilter } from "./stock-kinds.ts";

test.each([
  [{ kind: "device" }, ["all", "device"]],
  [{ kind: "disposable" }, ["all", "disposable"]],
  [{ kind: null }, ["all", "disposable"]],
  [{}, ["all", "disposable"]],
] as const)("%j is listed by the filters %j", (item, filters) => {
  // In the same order as the expected lists, because filter keeps this array's order and toEqual
  // compares by position.
  const all = ["all", "disposable", "device"] as const;
  expect(all.filter((filter) => matchesKindFilter(item, filter))).toEqual(filters);
});

test("an item without a kind is called a disposable", () => {
  expect([kindLabel("device", false), kindLabel(null, false), kindLabel(undefined, true)]).toEqual([
    "Device",
    "Disposable",
    "مستهلك",
  ]);
  expect([kindFilterLabel("all", true), kindFilterLabel("device", false)]).toEqual(["الكل", "Devices"]);
});
