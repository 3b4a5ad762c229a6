/*
 * Checks which typed prices `readPrice` turns into numbers and which into null.
 */
import { expect, test } from "vitest";
import { readPrice } from "./read-price.ts";

// "25,000" becomes 25.000, but "1,250,000" gets two points and is refused.
test.each([
  ["25", 25],
  ["7.5", 7.5],
  ["7,5", 7.5],
  ["٧٫٥", 7.5],
  ["٢٥٠", 250],
  ["۲۵", 25],
  [" 1.50 ", 1.5],
  ["25,000", 25],
  [".5", 0.5],
  ["-10", -10],
  ["", 0],
  ["abc", null],
  ["12k", null],
  ["1,250,000", null],
  ["1e3", null],
  ["-", null],
  [".", null],
  ["2500000000", null],
])("the price %j is read as %j", (text, price) => {
  expect(readPrice(text)).toBe(price);
});
