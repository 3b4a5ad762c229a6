import { latinDigits } from "./latin-digits.ts";

/**
 * The booking code that was typed, as it is stored: "BK-7NM4QX". Its last six letters and digits count, so it may come
 * without "BK-", with another line or blanks in it, or as patients send it, with words before it.
 */
export const bookingRefIn = (typed: string): string =>
  `BK-${latinDigits(typed)
    .toUpperCase()
    .replace(/[^0-9A-Z]/g, "")
    .slice(-6)}`;
