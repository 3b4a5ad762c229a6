/*
 * These tests check the merged English and Arabic texts as a whole, since the types can't show a
 * duplicate key, stray markup, a wrong digit or a lost placeholder. They take the key list from
 * the English side. The second test proves that the Arabic side and the source files have that
 * same list, and the later loops rely on it.
 */
import { expect, test } from "vitest";
import { AGREED_KEYS } from "./agreed-keys-fixture.ts";
import { PORTAL_STR } from "./every-text.ts";

const { en, ar } = PORTAL_STR;
const keys = Object.keys(en) as (keyof typeof en)[];
const isArabic = (text: string) => /\p{Script=Arabic}/u.test(text);

test("no text is renamed or deleted that others count on, such as a clinic's own web site", () => {
  expect(AGREED_KEYS.filter((key) => !(key in en))).toEqual([]);
});

test("both languages have the same texts, and none stands in two files", () => {
  expect(Object.keys(ar).toSorted()).toEqual(keys.toSorted());
  const files = import.meta.glob<Record<string, object>>(["./en.ts", "./elsewhere/en/*.ts"], { eager: true });
  // The list keeps duplicates: a key written in two files appears twice here but once in `keys`,
  // where the later spread had overwritten the earlier. So the comparison fails.
  const written = Object.values(files).flatMap((file) => Object.values(file).flatMap(Object.keys));
  expect(written.toSorted()).toEqual(keys.toSorted());
});

test("every text is one line of plain text, with the same placeholders in both languages", () => {
  const placeholders = (text: string) => text.match(/\{\w+\}/g);
  for (const key of keys) {
    for (const text of [en[key], ar[key]]) expect(text, key).toMatch(/^(?! )[^\n<>'"]+(?<! )$/);
    expect(placeholders(ar[key]), key).toEqual(placeholders(en[key]));
    expect(isArabic(en[key]), key).toBe(false);
  }
});

test("Arabic texts count with Arabic digits; only phone numbers keep the others", () => {
  // A leading zero marks a local number, so "0770" is removed. In "10" no word boundary comes
  // before the zero, so it stays and is reported.
  const phoneNumber = /\+964[ \d•]*|\b0\d*/g;
  const counts = keys.filter((key) => /\d/.test(ar[key].replace(phoneNumber, "")));
  expect(counts).toEqual([]);
});

test("a country code in an Arabic sentence keeps its plus sign on the left", () => {
  const withCode = keys.filter((key) => isArabic(ar[key]) && ar[key].includes("+964"));
  // Without this, an empty list would let the loop below pass unchecked.
  expect(withCode).toContain("sPhoneNoteIntl");
  for (const key of withCode) expect(ar[key]).toContain("\u200e+964");
});

test.each([en, ar])("the words that are set off stand in their titles", (texts) => {
  expect(texts.heroDefaultTitle).toContain(texts.heroKeyword);
  expect(texts.homeClosingTitle).toContain(texts.homeClosingKeyword);
});
