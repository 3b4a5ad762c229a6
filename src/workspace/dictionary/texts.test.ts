/*
 * Guards what the types cannot see in the two dictionaries: order, duplicates, empty texts,
 * placeholders and the wording around numbers.
 */
import { expect, test } from "vitest";
import { texts as ar } from "./ar.ts";
import { texts as en } from "./en.ts";

test("both languages have the same texts at the same places", () => {
  // Arrays are compared in order, so a moved key fails too.
  expect(Object.keys(ar)).toEqual(Object.keys(en));
});

test("no text is defined twice", () => {
  const files = import.meta.glob<Record<string, object>>("./en/*.ts", { eager: true });
  // Takes the keys of every object that the part files export, before any spreading can merge
  // them.
  const keys = Object.values(files).flatMap((file) => Object.values(file).flatMap(Object.keys));
  // A key in two files occurs twice on the left but once on the right. Both sides are sorted
  // because files and spreads come in different orders.
  expect(keys.toSorted()).toEqual(Object.keys(en).toSorted());
});

test("no text is empty, and its placeholder stands in both languages", () => {
  // Gives null for a text without placeholders, so two such texts match.
  const placeholders = (text: unknown) => String(text).match(/\{\w+\}/g);
  for (const [key, text] of Object.entries(en)) {
    const arabic = ar[key as keyof typeof ar];
    // Functions have no fixed text to check; the table below tries some of them.
    if (typeof text === "function" || typeof arabic === "function") continue;
    expect(text.trim(), key).not.toBe("");
    expect(arabic.trim(), key).not.toBe("");
    expect(placeholders(arabic), key).toEqual(placeholders(text));
  }
});

// Arabic words 1, 2, 10 and 11 differently, hence these counts.
test.each([
  [en.homeDayTotal(0), "0 bookings", ar.homeDayTotal(0), "0 مواعيد"],
  [en.homeDayTotal(1), "1 booking", ar.homeDayTotal(1), "موعد واحد"],
  [en.homeDayTotal(2), "2 bookings", ar.homeDayTotal(2), "موعدان"],
  [en.homeDayTotal(10), "10 bookings", ar.homeDayTotal(10), "10 مواعيد"],
  [en.homeDayTotal(11), "11 bookings", ar.homeDayTotal(11), "11 موعداً"],
  [en.homeDayArrived(1), "1 arrived", ar.homeDayArrived(1), "وصل واحد"],
  [en.homeDayArrived(4), "4 arrived", ar.homeDayArrived(4), "وصل 4"],
  [
    en.homeAlertsWindowLede(12, 12),
    "12 items needing attention",
    ar.homeAlertsWindowLede(12, 12),
    "12 عنصراً تستدعي الانتباه",
  ],
  [
    en.homeAlertsWindowLede(12, 15),
    "12 rows · 15 notifications",
    ar.homeAlertsWindowLede(12, 15),
    "12 صفاً · 15 عنصراً",
  ],
  [
    en.toothBulkPartial(2, 3, "16"),
    "2 of 3 saved — failed: 16",
    ar.toothBulkPartial(2, 3, "16"),
    "2 من 3 حُفظت — فشل: 16",
  ],
])("a text built around a number reads %s", (english, wantedEnglish, arabic, wantedArabic) => {
  expect(english).toBe(wantedEnglish);
  expect(arabic).toBe(wantedArabic);
});
