/*
 * Covers two readings of a phone number: a strict one that tells what is wrong with typed text,
 * and a lenient one that turns stored text into a key. Display rests on the strict one and
 * replacing a number on the lenient one, so a changed rule can show up in two tables.
 */
import { expect, test } from "vitest";
import { formatPhoneDisplay, parsePhone, phoneKey, withNumber } from "./phones.ts";

// The kind tells how a number was read, not where it is from. A plus skips the local reading, so
// "+0770123456" keeps its 0 and passes with 10 digits, within 8 to 15.
test.each([
  ["07701234567", "9647701234567", "iq-local"],
  [" ٠٧٧٠ ١٢٣ ٤٥٦٧ ", "9647701234567", "iq-local"],
  ["۰۷۷۰۱۲۳۴۵۶۷", "9647701234567", "iq-local"],
  ["+964 770 123 4567", "9647701234567", "international"],
  ["00964-770-123-4567", "9647701234567", "international"],
  // With the 0 of the local number after the country code, or without either.
  ["+964 0770 123 4567", "9647701234567", "international"],
  ["009640770-1234567", "9647701234567", "international"],
  ["٩٦٤٧٧٠١٢٣٤٥٦٧", "9647701234567", "international"],
  ["96407701234567", "9647701234567", "international"],
  ["770 123 4567", "9647701234567", "iq-local"],
  // Numbers of other places.
  ["+964 1 778 1234", "96417781234", "international"],
  ["+77011234567", "77011234567", "international"],
  ["+0770123456", "0770123456", "international"],
  [447911123456, "447911123456", "international"],
])("%s is a phone number", (typed, canonical, kind) => {
  expect(parsePhone(typed)).toEqual({ ok: true, canonical, kind });
});

// After 964, a number that begins with 7 needs exactly 10 digits: "+964 770 123 456" is too short
// with 9, although its 12 in all would do for another country.
test.each([
  [null, "empty"],
  ["  ", "empty"],
  ["Huda", "not_a_number"],
  ["00", "not_a_number"],
  ["0770123456", "too_short"],
  ["077012345678", "too_long"],
  ["08701234567", "bad_local"],
  ["1234567", "too_short"],
  ["+1234567890123456", "too_long"],
  ["+964 770 123 456", "too_short"],
  ["964 0770 123 456", "too_short"],
  ["00964 770 123 45678", "too_long"],
])("%j is not a phone number: %s", (typed, reason) => {
  expect(parsePhone(typed)).toEqual({ ok: false, reason });
});

// Outside the Iraqi pattern, the last ten digits are the number and those before them the country
// code, which gets at least one digit: 12345678 splits into 1 and 2345678.
test.each([
  ["٠٧٧٠١٢٣٤٥٦٧", "+964 770 123 4567"],
  ["447911123456", "+44 791 112 345 6"],
  ["12345678", "+1 234 567 8"],
  [" Huda ", " Huda "],
  [undefined, ""],
])("%j is shown as %j", (stored, text) => {
  expect(formatPhoneDisplay(stored)).toBe(text);
});

// More than 15 digits count as several numbers, and then a mobile number needs its 0 or 964:
// 7701112233 alone has a key, two such together have none. In "066 778 0770 / 778 1234" the slash
// keeps 0770 and 7781234 from joining into a complete number.
test.each([
  ["07701234567", "9647701234567"],
  ["٠٧٧٠ ١٢٣ ٤٥٦٧", "9647701234567"],
  ["۰۷۷۰۱۲۳۴۵۶۷", "9647701234567"],
  ["+964 770 123 4567", "9647701234567"],
  ["00964 770 123 4567", "9647701234567"],
  ["+07701234567", "9647701234567"],
  ["7701234567", "9647701234567"],
  ["964 0770 123 4567", "9647701234567"],
  ["+964 0770 123 4567", "9647701234567"],
  ["00964 0770 123 4567", "9647701234567"],
  // not an Iraqi mobile number: compared as it is
  ["+964 770 123 456", "964770123456"],
  ["+77011234567", "77011234567"],
  ["066 123 4567", "0661234567"],
  // of several numbers the first Iraqi mobile number that is complete
  ["07701112233 - 07801112233", "9647701112233"],
  ["٠٧٧٠ ١١١ ٢٢٣٣ / ٠٧٨٠ ١١١ ٢٢٣٣", "9647701112233"],
  ["0770-111-2233 0780-111-2233", "9647701112233"],
  ["+964 (0)770 111 2233، 07801112233", "9647701112233"],
  ["1- 07701112233 2- 07801112233", "9647701112233"],
  ["0770111223 أو 07801112233", "9647801112233"],
  ["7781234 / 07701112233", "9647701112233"],
  ["778 1234 - 00964 770 111 2233", "9647701112233"],
  ["+44 07911 123456 / 07701112233", "9647701112233"],
  ["+44 07911 123456 / 7781234", null],
  ["0044 (0)7911 123456 - 7781234", null],
  ["066 778 0770 / 778 1234", null],
  // longer than what people can type
  [`${"1 ".repeat(50)}07701112233`, null],
  ["7701112233 7801112233", null],
  ["1234567", null],
  ["1234567890123456", null],
  ["", null],
  [null, null],
])("the platform compares %j as %j", (stored, key) => {
  expect(phoneKey(stored)).toBe(key);
});

// Only the piece that counts is replaced, along with its plus and brackets; the rest stays as
// typed. If the rest has the same key as the new number, the new number stands alone.
test.each([
  ["0770 111 2233", "07501112233"],
  ["+964 (0)770 111 2233 / 07801112233", "07501112233 / 07801112233"],
  ["٠٧٧٠-١١١-٢٢٣٣ أو ٠٧٨٠١١١٢٢٣٣", "07501112233 أو ٠٧٨٠١١١٢٢٣٣"],
  ["7781234 - (0770) 111 2233", "7781234 - 07501112233"],
  ["07701112233 (الأم)", "07501112233 (الأم)"],
  // It was the second one until now.
  ["07701112233 - +964 750 111 2233", "07501112233"],
  ["", "07501112233"],
])("with a corrected number, %j becomes %j", (typed, corrected) => {
  expect(withNumber(typed, "07501112233")).toBe(corrected);
});
