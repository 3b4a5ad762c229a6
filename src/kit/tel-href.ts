import { phoneDigits } from "../data/tables/phones.ts";

/** The link that calls a number as somebody has typed it; null when it is too short to be called. */
export function telHref(phone: string | null | undefined): string | null {
  const digits = phoneDigits(phone);
  if (digits.length < 4) return null;
  // Copied numbers may have an invisible mark of their direction before the plus.
  const isInternational = /^[^\p{Nd}]*\+/u.test(phone ?? "");
  return `tel:${isInternational ? "+" : ""}${digits}`;
}
