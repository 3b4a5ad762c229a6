import { expect, test } from "vitest";
import { isDoubtfulAmount, isDoubtfulPrice, readAmount, readPrice, readQuantity } from "./typed-number.ts";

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

test.each([
  ["40000", 40_000],
  ["٤٠٬٠٠٠", 40_000],
  ["۴۰٬۰۰۰", 40_000],
  ["40,000", 40_000],
  ["40.000", 40_000],
  ["٤٠٫٠٠٠", 40_000],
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

test.each([
  ["٢٫٥", 2.5],
  ["", 0],
  ["-1", null],
  ["two", null],
  ["1.500", null],
  ["1,500", null],
  ["١٫٥٠٠", null],
  ["0.500", 0.5],
  ["1,500,000", 1_500_000],
])("the quantity %j is read as %j", (text, quantity) => {
  expect(readQuantity(text)).toBe(quantity);
});

test.each([
  [4999.9, false],
  [5000, true],
  [-25_000, true],
])("whether a price of %d thousand is asked about: %s", (price, isAsked) => {
  expect(isDoubtfulPrice(price)).toBe(isAsked);
});

test.each([
  [25, 25_000, true],
  [999, 25_000, true],
  [1000, 25_000, false],
  [500, 500, false],
  [0, 25_000, false],
])("whether %d dinars of %d are asked about: %s", (amount, owed, isAsked) => {
  expect(isDoubtfulAmount(amount, owed)).toBe(isAsked);
});
