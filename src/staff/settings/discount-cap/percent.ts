// The discount cap as people type it.
import { latinDigits } from "../../../data/tables/latin-digits.ts";

/** What the field shows of it: digits and points. Arabic keyboards have digits and a decimal mark of their own. */
export const typedPercent = (text: string): string =>
  latinDigits(text)
    .replace(/[,٫،٬]/g, ".")
    .replace(/[^\d.]/g, "");

/** Nothing typed is 0, and null is no percentage. */
export function readPercent(text: string): number | null {
  const percent = Number(text);
  return percent >= 0 && percent <= 100 ? percent : null;
}
