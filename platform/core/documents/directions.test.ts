/*
 * Checks bidi levels of numbers within Arabic text: even levels run left to right, odd ones right
 * to left.
 */
import { expect, test } from "vitest";
import { asLine, directionsOf } from "./directions.ts";

test("a phone number in Arabic text runs from left to right as a whole, a list of teeth doesn't", () => {
  const levelsOf = (number: string) => {
    const text = asLine(`السن ${number} يسار`);
    // Four letters and a space come first, so the number starts at 5.
    return new Set(directionsOf(text).levels.slice(5, 5 + number.length));
  };
  expect(levelsOf("0770 123 4567")).toEqual(new Set([2]));
  expect(levelsOf("16 17 18")).toEqual(new Set([1, 2]));
});
