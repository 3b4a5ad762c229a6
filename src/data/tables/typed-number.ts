// Numbers as people type them: with Latin, Arabic or Persian digits, and with their own marks between thousands and before
// decimals.
import { latinDigits } from "./latin-digits.ts";
import { MAX_UNIT_PRICE } from "./price-list-limits.ts";

/** With the digits 0 to 9, and "," for both Arabic marks that look like it: people type one for the other. */
const latinMarks = (text: string): string => latinDigits(text).replace(/[،٬]/g, ",");

/**
 * The number as `Number()` reads it; null when the text is none. "," groups thousands when exactly three digits follow,
 * otherwise it begins the decimals. `groups` are all marks for which that holds.
 */
function plainNumber(text: string, groups = ","): string | null {
  const typed = latinMarks(text)
    .replace(/[\s'’]/g, "")
    .replace("−", "-");
  const grouped = new RegExp(`^-?[1-9]\\d{0,2}([${groups}]\\d{3})+(?!\\d)`);
  const plain = typed.replace(grouped, (digits) => digits.replace(/[^\d-]/g, "")).replace(/[,٫]/g, ".");
  return /^-?(\d+\.?\d*|\.\d+)$/.test(plain) ? plain : null;
}

/** The clinic takes no more, in thousands of dinars. Up to this size, sums are exact. */
export const MAX_PRICE = 1e9;

/** A price in thousands of dinars. Nothing typed is 0, and null is a text that is no price. */
export function readPrice(text: string): number | null {
  if (text.trim() === "") return 0;
  const price = Number(plainNumber(text) ?? Number.NaN);
  return Math.abs(price) <= MAX_PRICE ? price : null;
}

/**
 * Whether to ask if a price in thousands was meant: who types 25000 for a filling means dinars, and would bill 25
 * million.
 */
export const isDoubtfulPrice = (price: number): boolean => Math.abs(price) >= 5000;

/** The same for whole dinars: who types 25 may mean 25,000, as with prices. `ofIqd`: it may be all of this, but no more. */
export const isDoubtfulAmount = (amountIqd: number, ofIqd = Number.POSITIVE_INFINITY): boolean =>
  amountIqd > 0 && amountIqd < Math.min(1000, ofIqd);

/** An amount in whole dinars; null when nothing, part of a dinar or no number was typed. Here "150.000" is 150000. */
export function readAmount(text: string): number | null {
  const plain = plainNumber(text, ",.٫") ?? "";
  const amount = Number(plain);
  return /^\d+$/.test(plain) && Number.isSafeInteger(amount) ? amount : null;
}

/**
 * Both numbers that a text like "1.500" may mean, or null. With a price people see what it was taken for. A quantity is
 * typed at a shelf, and 1500 gloves are as likely as one and a half boxes.
 */
export function bothQuantities(text: string): [whole: number, decimal: number] | null {
  const [, before, after] = /^([1-9]\d{0,2})[.,،٫](\d{3})$/.exec(latinDigits(text).trim()) ?? [];
  return before && after ? [Number(before + after), Number(`${before}.${after}`)] : null;
}

/**
 * How much there is of something, also with decimals. Nothing typed is 0, and null is a text that is no quantity, or that
 * can be read as two.
 */
export function readQuantity(text: string): number | null {
  if (bothQuantities(text)) return null;
  const quantity = readPrice(text);
  return quantity !== null && quantity >= 0 ? quantity : null;
}

/** Words with their dots, such as "د.ع", and all other signs that are no part of a number. */
const NO_NUMBER = /\p{L}[\p{L}.]*|[^\d.,٫]/gu;

/**
 * For fields that hold whole numbers, such as a price in dinars: the number in what was typed or pasted, as `Number()` reads
 * it. Up to two decimals stay, because 25.5 without its mark would be 255: whoever saves the field has to refuse them.
 * Three digits after a mark are thousands. What makes the number too large, or no number, is not taken.
 */
export function typedDigits(text: string, before: string): string {
  const typed = latinMarks(text)
    .replace(NO_NUMBER, "")
    .replace(/[.,٫](?=\d{3})/g, "")
    .replace(/[,٫]/g, ".");
  return /^\d*(\.\d{0,2})?$/.test(typed) && !(Number(typed) > MAX_UNIT_PRICE) ? typed : before;
}
