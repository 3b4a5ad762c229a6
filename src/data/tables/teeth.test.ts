/*
 * Pins down tooth numbering, dentition by age, the links between primary and permanent teeth, the
 * order of surfaces and the names of conditions. Many rows sit at the ends of a quadrant or an age
 * range, where a shift by one would show.
 */
import { expect, test } from "vitest";
import {
  dentitionForAge,
  permanentCounterpart,
  primaryCounterpart,
  sortSurfaces,
  toothConditionLabel,
  toothLabel,
} from "./teeth.ts";

// Universal runs back along the lower arch: 38 follows the sixteen upper teeth as 17, and 48 ends
// the row as 32. 99 is in no arch and comes back unchanged.
test.each([
  ["18", "1", "8┘"],
  ["21", "9", "└1"],
  ["38", "17", "┌8"],
  ["41", "25", "1┐"],
  ["48", "32", "8┐"],
  ["55", "A", "E┘"],
  ["61", "F", "└A"],
  ["75", "K", "┌E"],
  ["81", "P", "A┐"],
  ["85", "T", "E┐"],
  ["99", "99", "99"],
])("tooth %s is %s in Universal and %s in Palmer", (tooth, universal, palmer) => {
  expect(toothLabel(tooth, "universal")).toBe(universal);
  expect(toothLabel(tooth, "palmer")).toBe(palmer);
  expect(toothLabel(tooth, "fdi")).toBe(tooth);
});

// Both 6 and 12 still belong to "mixed". NaN fails every comparison and so ends as "permanent",
// like a missing age.
test.each([
  [0, "primary"],
  [5.9, "primary"],
  [6, "mixed"],
  [12, "mixed"],
  [12.5, "permanent"],
  [-1, "permanent"],
  [Number.NaN, "permanent"],
  [null, "permanent"],
])("at the age of %s the teeth are %s", (age, dentition) => {
  expect(dentitionForAge(age)).toBe(dentition);
});

test("a primary tooth and its permanent successor are linked, and molars have no primary tooth", () => {
  expect([permanentCounterpart("55"), primaryCounterpart("15")]).toEqual(["15", "55"]);
  expect([permanentCounterpart("71"), primaryCounterpart("31")]).toEqual(["31", "71"]);
  expect([permanentCounterpart("16"), primaryCounterpart("16")]).toEqual([null, null]);
});

// The result is filtered from the fixed list of surfaces, not from the input, so the second M and
// the unknown X vanish.
test("surfaces are written once each and always in the same order", () => {
  expect(sortSurfaces(["L", "M", "X", "M", "O"])).toEqual(["M", "O", "L"]);
});

test("a condition that this version does not know still shows", () => {
  expect(toothConditionLabel("caries", true)).toBe("نخر");
  expect(toothConditionLabel("hypoplasia", true)).toBe("حالة غير معروفة: hypoplasia");
  expect(toothConditionLabel("hypoplasia", false)).toBe("Unknown condition: hypoplasia");
});
