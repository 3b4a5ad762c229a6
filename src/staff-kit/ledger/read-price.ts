import { latinDigits } from "../../data/tables/latin-digits.ts";

/** The clinic takes no more, in thousands of dinars. */
const MAX_PRICE = 1e9;

/**
 * A price as people type it, with either set of digits, and "." or "," or "٫" before the decimals. Nothing typed is 0, and
 * null is a text that is no number. In thousands of dinars "25,000" is 25, so people who write out the dinars are
 * understood too.
 */
export function readPrice(text: string): number | null {
  const typed = latinDigits(text).replace(/\s/g, "").replace(/[,٫]/g, ".").replace("−", "-");
  if (typed === "") return 0;
  const isNumber = /^-?(\d+\.?\d*|\.\d+)$/.test(typed);
  return isNumber && Math.abs(Number(typed)) <= MAX_PRICE ? Number(typed) : null;
}
