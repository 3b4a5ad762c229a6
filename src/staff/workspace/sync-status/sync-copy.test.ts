/*
 * Checks the counted Arabic phrases of the panel and the chip at numbers where the grammar
 * changes. Whole phrases are compared, so a wrong plural form shows up, and so does one that is no
 * longer passed to `counted`.
 */
import { expect, test } from "vitest";
import { PANEL_COPY } from "./panel-copy.ts";
import { SYNC_COPY } from "./sync-copy.ts";

test.each([
  ["secondsAgo", "منذ ثانية", "منذ ثانيتين", "منذ 3 ثوانٍ", "منذ 11 ثانية"],
  ["minutesAgo", "منذ دقيقة", "منذ دقيقتين", "منذ 3 دقائق", "منذ 11 دقيقة"],
  ["hoursAgo", "منذ ساعة", "منذ ساعتين", "منذ 3 ساعات", "منذ 11 ساعة"],
  ["daysAgo", "منذ يوم", "منذ يومين", "منذ 3 أيام", "منذ 11 يوماً"],
] as const)("%s counts in Arabic", (key, ...phrases) => {
  // The order matters: a row's phrases stand for 1, 2, 3 and 11.
  expect([1, 2, 3, 11].map((n) => PANEL_COPY.ar[key](n))).toEqual(phrases);
});

test("a moment ago is now", () => {
  expect(PANEL_COPY.ar.secondsAgo(0)).toBe("الآن");
});

// 100 is here because it takes `other`, whereas 11 takes `many`.
test.each([
  [1, "تغيير واحد محفوظ على هذا الجهاز وسيُرسل", "1 يحتاج انتباهك"],
  [2, "تغييران محفوظان على هذا الجهاز وسيُرسلان", "2 يحتاجان انتباهك"],
  [3, "3 تغييرات محفوظة على هذا الجهاز وستُرسل", "3 تحتاج انتباهك"],
  [11, "11 تغييراً محفوظاً على هذا الجهاز وسيُرسل", "11 تحتاج انتباهك"],
  [100, "100 تغيير محفوظ على هذا الجهاز وسيُرسل", "100 تحتاج انتباهك"],
])("%i unsent changes agree with their verbs", (n, saved, attention) => {
  // The ending is the same for all numbers, so the rows hold only what changes.
  expect(PANEL_COPY.ar.savedHere(n)).toBe(`${saved} عند عودة الاتصال والتطبيق مفتوح.`);
  expect(SYNC_COPY.ar.needAttention(n)).toBe(attention);
});
