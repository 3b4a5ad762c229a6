import { expect, test } from "vitest";
import { texts as ar } from "./ar.ts";
import { texts as en } from "./en.ts";

const keys = Object.keys(en) as (keyof typeof en)[];
const isArabic = (text: string) => /\p{Script=Arabic}/u.test(text);

test("every text is one line of plain text, with the same placeholders in both languages", () => {
  const placeholders = (text: string) => text.match(/\{\w+\}/g);
  for (const key of keys) {
    for (const text of [en[key], ar[key]]) expect(text, key).toMatch(/^(?! )[^\n<>'"]+(?<! )$/);
    expect(placeholders(ar[key]), key).toEqual(placeholders(en[key]));
    expect(isArabic(en[key]), key).toBe(false);
  }
});

test("Arabic texts count with Arabic digits; only phone numbers keep the others", () => {
  const phoneNumber = /\+964[ \d•]*|\b0\d*/g;
  const counts = keys.filter((key) => /\d/.test(ar[key].replace(phoneNumber, "")));
  expect(counts).toEqual([]);
});
