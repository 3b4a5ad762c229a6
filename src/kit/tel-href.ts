import { latinDigits } from "../data/tables/latin-digits.ts";

/** The link that calls a number, which may be written in any way. Null when it is too short. */
export function telHref(phone: string | null | undefined): string | null {
  const digits = latinDigits(phone ?? "").replace(/\D/g, "");
  if (digits.length < 4) return null;
  // Copied numbers may have an invisible direction mark before the plus.
  const isInternational = /^[^\p{Nd}]*\+/u.test(phone ?? "");
  return `tel:${isInternational ? "+" : ""}${digits}`;
}
