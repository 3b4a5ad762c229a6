/*
 * Runs numbers through one English and two Arabic phrase tables, picking samples on both sides of
 * each change of plural form.
 */
import { expect, test } from "vitest";
import { counted } from "./counted.ts";

const english = counted("en", { one: "1 file", other: "{n} files" });
const arabic = counted("ar", {
  one: "ملف واحد",
  two: "ملفان",
  few: "{n} ملفات",
  many: "{n} ملفاً",
  other: "{n} ملف",
});

// 101 and 103 end differently: the last two digits 01 give the general form, while 03 gives the
// same form as 3.
test.each([
  [0, "0 files", "0 ملفات"],
  [1, "1 file", "ملف واحد"],
  [2, "2 files", "ملفان"],
  [3, "3 files", "3 ملفات"],
  [10, "10 files", "10 ملفات"],
  [11, "11 files", "11 ملفاً"],
  [99, "99 files", "99 ملفاً"],
  [100, "100 files", "100 ملف"],
  [101, "101 files", "101 ملف"],
  [103, "103 files", "103 ملفات"],
])("%i reads %s and %s", (n, inEnglish, inArabic) => {
  expect(english(n)).toBe(inEnglish);
  expect(arabic(n)).toBe(inArabic);
});

test("0 may have its own words, and 11 may read like 100", () => {
  // Without `many`, 11 finds no form of its own and falls back to `other`.
  const ago = counted("ar", {
    zero: "الآن",
    one: "منذ ساعة",
    two: "منذ ساعتين",
    few: "منذ {n} ساعات",
    other: "منذ {n} ساعة",
  });
  expect([0, 3, 11, 100].map(ago)).toEqual(["الآن", "منذ 3 ساعات", "منذ 11 ساعة", "منذ 100 ساعة"]);
});
