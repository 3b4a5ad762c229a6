/*
 * Feeds typed text with Latin, Arabic and Persian digits to the readers of prices, amounts and
 * quantities, and to typedDigits, which filters a field while it is filled. The readers differ on
 * purpose over the same text: "1,500" groups thousands in a price, but as a quantity it gives null
 * and is left to bothQuantities.
 */
import { expect, test } from "vitest";
import {
  bothQuantities,
  isDoubtfulAmount,
  isDoubtfulPrice,
  readAmount,
  readPrice,
  readQuantity,
  typedDigits,
} from "./typed-number.ts";

// A comma groups thousands only before exactly three digits and after a number that doesn't begin
// with 0: "1,250" is 1250, "0,500" is 0.5. A full stop never groups in a price, so "7.125" keeps
// its decimals. "1,25,000" would end up with two points and is refused.
test.each([
  ["25", 25],
  ["7.5", 7.5],
  ["7,5", 7.5],
  ["٧٫٥", 7.5],
  ["٢٥٠", 250],
  ["۲۵", 25],
  [" 1.50 ", 1.5],
  ["1,250", 1250],
  ["١٬٢٥٠٫٥", 1250.5],
  ["٦٠،٠٠٠", 60_000],
  ["٧،٥", 7.5],
  ["٧٬٥", 7.5],
  ["7.125", 7.125],
  ["0,500", 0.5],
  [".5", 0.5],
  ["-10", -10],
  ["", 0],
  ["abc", null],
  ["12k", null],
  ["1,25,000", null],
  ["1e3", null],
  ["-", null],
  [".", null],
  ["2500000000", null],
])("the price %j is read as %j", (text, price) => {
  expect(readPrice(text)).toBe(price);
});

// For whole dinars "." and "٫" group as well, so "40.000" is 40000. The last row is all digits but
// beyond the safe integers, hence null.
test.each([
  ["40000", 40_000],
  ["٤٠٬٠٠٠", 40_000],
  ["۴۰٬۰۰۰", 40_000],
  ["40,000", 40_000],
  ["40.000", 40_000],
  ["٤٠٫٠٠٠", 40_000],
  ["٦٠،٠٠٠", 60_000],
  ["1'000 000", 1_000_000],
  ["0", 0],
  ["", null],
  ["12.5", null],
  ["40,00", null],
  ["-5", null],
  ["abc", null],
  ["12345678901234567", null],
])("the amount %j is read as %j", (text, amount) => {
  expect(readAmount(text)).toBe(amount);
});

// "1,500,000" has a second group and "0.500" begins with 0, so neither can be read in two ways.
test.each([
  ["٢٫٥", 2.5],
  ["", 0],
  ["-1", null],
  ["two", null],
  ["1.500", null],
  ["1,500", null],
  ["١٫٥٠٠", null],
  ["١،٥٠٠", null],
  ["١٬٥٠٠", 1500],
  ["٢،٥", 2.5],
  ["0.500", 0.5],
  ["1,500,000", 1_500_000],
])("the quantity %j is read as %j", (text, quantity) => {
  expect(readQuantity(text)).toBe(quantity);
});

test.each(["1,500", "١٫٥٠٠", "١،٥٠٠"])("the quantity %j is asked about, because it may mean two", (text) => {
  expect(bothQuantities(text)).toEqual([1500, 1.5]);
});

test.each([
  [4999.9, false],
  [5000, true],
  [-25_000, true],
])("whether a price of %d thousand is asked about: %s", (price, isAsked) => {
  expect(isDoubtfulPrice(price)).toBe(isAsked);
});

// The amount must lie below both 1000 and what is owed, so 500 of 500 passes unasked.
test.each([
  [25, 25_000, true],
  [999, 25_000, true],
  [1000, 25_000, false],
  [500, 500, false],
  [0, 25_000, false],
])("whether %d dinars of %d are asked about: %s", (amount, owed, isAsked) => {
  expect(isDoubtfulAmount(amount, owed)).toBe(isAsked);
});

test.each([
  ["25.5", "25.5"],
  ["٢٥،٥", "25.5"],
  ["٢٥٬٥", "25.5"],
  ["7.5 الف", "7.5"],
  [".5", ".5"],
  ["25.500", "25500"],
  ["1,500,000.00", "1500000.00"],
  ["25.5.", "25.5"],
  ["10000000000", "1000000000"],
])("a field for whole numbers, into which somebody types %j, holds %j", (text, held) => {
  // Each sign is added to what the field already holds, as in real typing: "25.50" stays until the
  // next 0 makes three digits after the mark, and the field then holds "25500".
  expect([...text].reduce((before, sign) => typedDigits(before + sign, before), "")).toBe(held);
});

test.each([
  ["IQD 2,500.00 ", "2500.00"],
  ["٢٥٬٥٠٠ د.ع.", "25500"],
  ["7.5 الف", "7.5"],
  ["1.2.3", "before"],
])("a field for whole numbers, into which somebody pastes %j, holds %j", (text, held) => {
  expect(typedDigits(text, "before")).toBe(held);
});
