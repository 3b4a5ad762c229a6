// Phone numbers, typed by staff and patients in Latin or Arabic digits, with or without the country code.
import { latinDigits } from "./latin-digits.ts";

export type ParsedPhone =
  /** `canonical`: digits only, with the country code and no plus. */
  | { ok: true; canonical: string; kind: "iq-local" | "international" }
  | { ok: false; reason: "empty" | "not_a_number" | "too_short" | "too_long" | "bad_local" };

function asText(value: unknown): string {
  try {
    return String(value ?? "");
  } catch {
    return "";
  }
}

/** The digits as 0 to 9, and nothing else. */
export function phoneDigits(value: unknown): string {
  return latinDigits(asText(value)).replace(/[^0-9]/g, "");
}

/** Whether something typed is a phone number, and which. */
export function parsePhone(value: unknown): ParsedPhone {
  const text = asText(value).trim();
  if (!text) return { ok: false, reason: "empty" };
  const digits = phoneDigits(text);
  if (!digits) return { ok: false, reason: "not_a_number" };
  if (text.startsWith("+")) return parseInternational(digits);
  if (digits.startsWith("00")) return parseInternational(digits.slice(2));
  const mobile = /^0?(7\d{9})$/.exec(digits)?.[1];
  if (mobile) return { ok: true, canonical: `964${mobile}`, kind: "iq-local" };
  if (!digits.startsWith("0")) return parseInternational(digits);
  if (digits.length !== 11) return { ok: false, reason: digits.length < 11 ? "too_short" : "too_long" };
  return { ok: false, reason: "bad_local" };
}

function parseInternational(digits: string): ParsedPhone {
  if (!digits) return { ok: false, reason: "not_a_number" };
  // Many leave the 0 of the local number after the country code.
  const mobile = /^9640?(7\d*)$/.exec(digits)?.[1];
  const [shortest, longest] = mobile ? [10, 10] : [8, 15];
  const { length } = mobile ?? digits;
  if (length < shortest) return { ok: false, reason: "too_short" };
  if (length > longest) return { ok: false, reason: "too_long" };
  return { ok: true, canonical: mobile ? `964${mobile}` : digits, kind: "international" };
}

/** "+964 770 123 4567". Anything but a phone number is shown as it was typed. */
export function formatPhoneDisplay(value: unknown): string {
  const phone = parsePhone(value);
  if (!phone.ok) return asText(value);
  const { canonical } = phone;
  const iraqi = /^(964)(\d{3})(\d{3})(\d{4})$/.exec(canonical);
  if (iraqi) return `+${iraqi.slice(1).join(" ")}`;
  const countryLength = Math.max(1, canonical.length - 10);
  const groups = canonical.slice(countryLength).match(/\d{1,3}/g) ?? [];
  return `+${[canonical.slice(0, countryLength), ...groups].join(" ")}`;
}

/**
 * The form in which the platform compares stored numbers; null matches nothing. Numbers are stored as they were typed,
 * so this accepts more than `parsePhone`: "+0770…" is a local number here, and of several numbers the first counts. The
 * platform stores it beside the number, and `platform/areas/patients/phone-keys.ts` renews it when this rule has changed.
 */
export function phoneKey(value: unknown): string | null {
  const digits = phoneDigits(numberIn(asText(value))).replace(/^00/, "");
  const mobile = /^(?:9640?|0)?(7\d{9})$/.exec(digits)?.[1];
  if (mobile) return `964${mobile}`;
  return digits.length >= 8 ? digits : null;
}

/** The piece of a text that `phoneKey` compares, as it was typed. Null if there is none, or no complete one among several. */
function numberIn(text: string): string | null {
  const digits = phoneDigits(text).replace(/^00/, "");
  if (digits.length > 15) return firstMobileIn(text);
  const all = /[+(]{0,2}\d(?:.*\d)?/s.exec(latinDigits(text));
  return all && text.slice(all.index, all.index + all[0].length);
}

/** The text with another number in place of the one that counts. A second one stays, unless it is the new one. */
export function withNumber(text: string, number: string): string {
  const former = numberIn(text) ?? text;
  const both = text.replace(former, () => number);
  const [key, second] = [phoneKey(number), phoneKey(text.replace(former, ""))];
  return phoneKey(both) === key && second !== key ? both : number;
}

/** Whether the number that counts is the same in two lines. */
export const isSamePhone = (one: string, other: string): boolean =>
  one === other || (phoneKey(one) !== null && phoneKey(one) === phoneKey(other));

/** A line that has the phone of `former`, once that has become `present`. What only this line has stays. */
export function followPhone(line: string, former: string, present: string): string {
  if (line === former) return present;
  const isSame = isSamePhone(former, present);
  const [own, before, after] = [line, former, present].map(besideNumber);
  // Somebody has only written the number in another way.
  if (isSame && before === after) return line;
  if (own === before) return present;
  const number = numberIn(present);
  return number && !isSame ? withNumber(line, number) : line;
}

/** The letters and digits that stand beside the number that counts. */
const besideNumber = (line: string): string =>
  latinDigits(line.replace(numberIn(line) ?? "", "")).replace(/[^\p{L}\d]+/gu, "");

/** Forms take no longer text. An archive may have one, and looking for numbers in that would hold up the platform at every start. */
const LONGEST_TEXT = 100;

/** What stands between two numbers, and not within one. */
const BETWEEN = /[^\d\s().\p{Pd}\p{Cf}]+|\s\p{Pd}+\s/gu;

/** For "07701112233 - 07801112233", in which digits have marks within a number and others between two numbers. */
function firstMobileIn(text: string): string | null {
  const marked = latinDigits(text.slice(0, LONGEST_TEXT)).replace(BETWEEN, (marks) =>
    "/".repeat(marks.length),
  );
  for (const { 0: part, index } of marked.matchAll(/[^/]+/g)) {
    const groups = [...part.matchAll(/\d+/g)];
    for (const start of groups.keys()) {
      // In "+44 07911 123456" the 0 stands after a country code, which has two to five digits with its "00".
      const before = groups.slice(0, start).flat().join("").length;
      if (before >= 2 && before <= 5) continue;
      let digits = "";
      for (const group of groups.slice(start)) {
        digits += group[0];
        if (!/^(?:0|(?:00)?9640?)7\d{9}$/.test(digits)) continue;
        const begin = text.slice(0, index + (groups[start]?.index ?? 0)).replace(/[+(]{1,2}$/, "").length;
        return text.slice(begin, index + group.index + group[0].length);
      }
    }
  }
  return null;
}
