/*
 * Follows typed text through `asSiteLink` and then asks `isSiteLink` about the result. Text that
 * can't become a link comes back unchanged and must then be refused.
 */
import { expect, test } from "vitest";
import { asSiteLink, isSiteLink } from "./site-link.ts";

test.each([
  ["", "", true],
  ["https://maps.example/a?q=1", "https://maps.example/a?q=1", true],
  [" social.example/clinic ", "https://social.example/clinic", true],
  ["http://social.example", "https://social.example", true],
  ["موقع.example/عيادة", "https://موقع.example/عيادة", true],
  ["social.example/@clinic", "https://social.example/@clinic", true],
  ["@clinic", "@clinic", false],
  ["@clinic.baghdad", "@clinic.baghdad", false],
  ["0770 123 4567", "0770 123 4567", false],
  ["07701234567", "07701234567", false],
  ["info@clinic.example", "info@clinic.example", false],
  ["javascript:alert(1)", "javascript:alert(1)", false],
  ["ftp://files.example", "ftp://files.example", false],
])("%j becomes %j", (typed, stored, isLink) => {
  expect(asSiteLink(typed)).toBe(stored);
  expect(isSiteLink(stored)).toBe(isLink);
});

test("only addresses with https are links", () => {
  expect(["http://social.example", "social.example", " "].filter(isSiteLink)).toEqual([]);
});
