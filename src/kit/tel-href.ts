import { phoneDigits, phoneKey } from "../data/tables/phones.ts";

/** The link that calls a number, which may be written in any way. Null when it is too short. */
export function telHref(phone: string | null | undefined): string | null {
  const digits = phoneDigits(phone);
  if (digits.length < 4) return null;
  // Copied numbers may have an invisible direction mark before the plus.
  const isInternational = /^[^\p{Nd}]*\+/u.test(phone ?? "");
  const typed = `${isInternational ? "+" : ""}${digits}`;
  // No phone connects "7701234567" or "+96407701234567".
  const mobile = /^964(7\d{9})$/.exec(phoneKey(phone) ?? "")?.[1];
  const isDialed = !mobile || [`0${mobile}`, `+964${mobile}`, `00964${mobile}`].includes(typed);
  return `tel:${isDialed ? typed : `+964${mobile}`}`;
}
