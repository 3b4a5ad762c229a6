/*
 * Holds the Arabic and the English texts against each other, so that neither language can gain,
 * lose or misplace one alone. It gathers the texts twice: merged into one object per language,
 * from which single texts are called by key, and as flat lists read from the folders, which also
 * reach texts that no screen imports. The first tests compare those lists as a whole. The tables
 * after them call the texts that take numbers and compare the finished sentences.
 */
import { expect, test } from "vitest";
import { dataSecurity as dataSecurityAr } from "./ar/data-security.ts";
import { operatorConsole as operatorConsoleAr } from "./ar/operator-console.ts";
import { texts as frameAr } from "./ar.ts";
import { texts as screensAr } from "./ar-screens.ts";
import { dataSecurity } from "./en/data-security.ts";
import { operatorConsole } from "./en/operator-console.ts";
import { texts as frame } from "./en.ts";
import { texts as screens } from "./en-screens.ts";

/**
 * In a spread the later object wins without a word when two hold the same key. The tests for equal
 * keys and for duplicates guard against that.
 */
const ar = { ...frameAr, ...screensAr, ...dataSecurityAr, ...operatorConsoleAr };
const en = { ...frame, ...screens, ...dataSecurity, ...operatorConsole };

/**
 * From a file's path to its exports, and from an export's name to its texts. Each export of a
 * dictionary file is therefore read as a subject.
 */
type Subjects = Record<string, Record<string, object>>;

/** Every text of every subject, also of those that only one screen imports, or none. */
const entries = (files: Subjects) =>
  Object.values(files).flatMap((file) => Object.values(file).flatMap((subject) => Object.entries(subject)));
/**
 * Vite resolves these patterns while it transforms the file, so they must be written out as
 * literals and can't be built from a language passed in. With `eager` the modules are there at
 * once, without a promise for each.
 */
const allEnglish = entries(import.meta.glob(["./en/*.ts", "./not-shown/en.ts"], { eager: true }));
const allArabic = entries(import.meta.glob(["./ar/*.ts", "./not-shown/ar.ts"], { eager: true }));
const keys = (texts: [string, unknown][]) => texts.map(([key]) => key);

test("both languages have the same texts at the same places", () => {
  // Arrays are compared in order, so a text that was moved in one language only fails here as
  // well.
  expect(keys(allArabic)).toEqual(keys(allEnglish));
  // The lists above don't tell which texts load with the frame and which with the screens, so each
  // of the two sets is compared by itself.
  expect(Object.keys(frameAr)).toEqual(Object.keys(frame));
  expect(Object.keys(screensAr)).toEqual(Object.keys(screens));
});

test("no text is defined twice", () => {
  // A key that stands in two files appears twice on the left and once on the right. Checking
  // English is enough, as the Arabic keys have to equal these.
  expect(keys(allEnglish).toSorted()).toEqual([...new Set(keys(allEnglish))].toSorted());
});

test("no text is empty, and its placeholder stands in both languages", () => {
  // Without a placeholder `match` gives null, and null equals null, so plain texts pass. With
  // several, their order counts too.
  const placeholders = (text: unknown) => String(text).match(/\{\w+\}/g);
  const arabicOf = new Map(allArabic);
  for (const [key, text] of allEnglish) {
    const arabic = arabicOf.get(key);
    // Counted texts are functions and are called with numbers further down; only pairs of strings
    // are compared here.
    if (typeof text !== "string" || typeof arabic !== "string") continue;
    expect(text.trim(), key).not.toBe("");
    expect(arabic.trim(), key).not.toBe("");
    expect(placeholders(arabic), key).toEqual(placeholders(text));
  }
});

// The Arabic for 1, 2, 3, 11 and 100, the English for 1 and 3.
test.each([
  [
    "homeRequestsWaiting",
    "طلب حجز واحد بانتظار الموافقة | طلبا حجز بانتظار الموافقة | 3 طلبات حجز بانتظار الموافقة | 11 طلب حجز بانتظار الموافقة | 100 طلب حجز بانتظار الموافقة",
    "1 booking request waiting for approval | 3 booking requests waiting for approval",
  ],
  [
    "navResWaiting",
    "طلب حجز واحد بانتظار الموافقة | طلبا حجز بانتظار الموافقة | 3 طلبات حجز بانتظار الموافقة | 11 طلب حجز بانتظار الموافقة | 100 طلب حجز بانتظار الموافقة",
    "1 booking request waiting | 3 booking requests waiting",
  ],
  ["homeDayTotal", "موعد واحد | موعدان | 3 مواعيد | 11 موعداً | 100 موعد", "1 booking | 3 bookings"],
  ["homeDayArrived", "وصل واحد | وصل 2 | وصل 3 | وصل 11 | وصل 100", "1 arrived | 3 arrived"],
  [
    "homeAlertRepeat",
    "مكرر مرة واحدة | مكرر مرتين | مكرر 3 مرات | مكرر 11 مرة | مكرر 100 مرة",
    "Repeated once | Repeated 3 times",
  ],
  [
    "pfSectionInUse",
    "فلتر واحد سينتقل إلى «أخرى» | فلتران سينتقلان إلى «أخرى» | 3 فلاتر ستنتقل إلى «أخرى» | 11 فلتراً سينتقل إلى «أخرى» | 100 فلتر سينتقل إلى «أخرى»",
    "1 filter moves to “Other” | 3 filters move to “Other”",
  ],
  ["filterMore", "+1 آخر | +2 آخران | +3 أخرى | +11 أخرى | +100 أخرى", "+1 more | +3 more"],
  [
    "toothSelected",
    "سن واحد محدد | سنّان محددان | 3 أسنان محددة | 11 سناً محدداً | 100 سن محدد",
    "1 selected | 3 selected",
  ],
  [
    "invInvoicesWord",
    "فاتورة واحدة | فاتورتان | 3 فواتير | 11 فاتورة | 100 فاتورة",
    "1 invoice | 3 invoices",
  ],
  ["invPatientsWord", "مريض واحد | مريضان | 3 مرضى | 11 مريضاً | 100 مريض", "1 patient | 3 patients"],
  ["invLinesWord", "بند واحد | بندان | 3 بنود | 11 بنداً | 100 بند", "1 line | 3 lines"],
  ["saStaffWord", "موظف واحد | موظفان | 3 موظفين | 11 موظفاً | 100 موظف", "1 staff member | 3 staff"],
  ["saPatientsWord", "مريض واحد | مريضان | 3 مرضى | 11 مريضاً | 100 مريض", "1 patient | 3 patients"],
  [
    "dsArchRetries",
    "إعادة محاولة واحدة | إعادتا محاولة | 3 إعادات محاولة | 11 إعادة محاولة | 100 إعادة محاولة",
    "1 retry | 3 retries",
  ],
  [
    "dsArchRefused",
    "واحد رُفض وأُعيد جلبه | اثنان رُفضا وأُعيد جلبهما | 3 رُفضت وأُعيد جلبها | 11 رُفضت وأُعيد جلبها | 100 رُفضت وأُعيد جلبها",
    "1 rejected and re-fetched | 3 rejected and re-fetched",
  ],
  [
    "notifySentMany",
    "وصل التنبيه إلى مريض واحد | وصل التنبيه إلى مريضين | وصل التنبيه إلى 3 مرضى | وصل التنبيه إلى 11 مريضاً | وصل التنبيه إلى 100 مريض",
    "Alert sent to 1 patient | Alert sent to 3 patients",
  ],
  ["dsRkRecords", "سجل واحد | سجلان | 3 سجلات | 11 سجلاً | 100 سجل", "1 record | 3 records"],
  ["dsRkFiles", "ملف واحد | ملفان | 3 ملفات | 11 ملفاً | 100 ملف", "1 file | 3 files"],
] as const)("%s reads right for any number", (key, arabic, english) => {
  // Arabic has a plural form of its own for each of these: one, two, few (3), many (11) and other
  // (100).
  expect([1, 2, 3, 11, 100].map((n) => ar[key](n)).join(" | ")).toBe(arabic);
  expect([1, 3].map((n) => en[key](n)).join(" | ")).toBe(english);
});

// Equal numbers give one phrase, as 3 and 3 give "3 items needing attention". Different ones are
// both named, each with its own plural: 1 and 2 give "1 row · 2 notifications".
test.each([
  [1, 1, "عنصر واحد يستدعي الانتباه", "1 item needing attention"],
  [2, 2, "عنصران يستدعيان الانتباه", "2 items needing attention"],
  [3, 3, "3 عناصر تستدعي الانتباه", "3 items needing attention"],
  [12, 12, "12 عنصراً تستدعي الانتباه", "12 items needing attention"],
  [1, 2, "صف واحد · عنصران", "1 row · 2 notifications"],
  [12, 15, "12 صفاً · 15 عنصراً", "12 rows · 15 notifications"],
])("%i rows for %i notifications are told from each other", (rows, notifications, arabic, english) => {
  expect(ar.homeAlertsWindowLede(rows, notifications)).toBe(arabic);
  expect(en.homeAlertsWindowLede(rows, notifications)).toBe(english);
});

// The total stays 5 while the saved number changes, because the Arabic verb follows the saved
// number.
test.each([
  [1, "1 من 5 حُفظ — فشل: 16", "1 of 5 saved — failed: 16"],
  [2, "2 من 5 حُفظا — فشل: 16", "2 of 5 saved — failed: 16"],
  [3, "3 من 5 حُفظت — فشل: 16", "3 of 5 saved — failed: 16"],
])("%i saved teeth of 5 are told", (saved, arabic, english) => {
  expect(ar.toothBulkPartial(saved, 5, "16")).toBe(arabic);
  expect(en.toothBulkPartial(saved, 5, "16")).toBe(english);
});
