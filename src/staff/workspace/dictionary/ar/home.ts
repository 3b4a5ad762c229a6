/*
 * Arabic texts of the home screen. Fixed phrases are strings, and those with a count, name or time
 * are functions. Counts mostly go through `counted`, because the Arabic noun changes with the
 * number. The three counters above the object are shared by the title line of the alerts window.
 */
import { counted } from "../../../../data/tables/counted.ts";
import type { home as English } from "../en/home.ts";
import { workspace } from "./workspace.ts";

/**
 * In Arabic, "few" covers numbers such as 3 to 10 and "many" such as 11 to 99. The forms for one
 * and two have no `{n}`, since the word itself tells the number.
 */
const itemsNeedingAttention = counted("ar", {
  one: "عنصر واحد يستدعي الانتباه",
  two: "عنصران يستدعيان الانتباه",
  few: "{n} عناصر تستدعي الانتباه",
  many: "{n} عنصراً تستدعي الانتباه",
  other: "{n} عنصر يستدعي الانتباه",
});
const rowCount = counted("ar", {
  one: "صف واحد",
  two: "صفّان",
  few: "{n} صفوف",
  many: "{n} صفاً",
  other: "{n} صف",
});
const itemCount = counted("ar", {
  one: "عنصر واحد",
  two: "عنصران",
  few: "{n} عناصر",
  many: "{n} عنصراً",
  other: "{n} عنصر",
});

export const home: typeof English = {
  home: "الرئيسية",
  homeHighlightsEyebrow: "الملاحظات البارزة",
  homeRequestsWaiting: workspace.navResWaiting,
  homeRequestsOpen: "مراجعة",
  homeComingUp: "المواعيد القادمة",
  homeNoneArrived: "لم يصل أحد بعد.",
  homeAllClear: "لا شيء يستدعي الانتباه.",
  homeNoUpcoming: "لا مواعيد قادمة.",
  homeTodayWord: "اليوم",
  homeDayTotal: counted("ar", {
    one: "موعد واحد",
    two: "موعدان",
    few: "{n} مواعيد",
    many: "{n} موعداً",
    other: "{n} موعد",
  }),
  // Only 1 is written as a word; 0 gives the verb followed by the digit 0.
  homeDayArrived: (n) => (n === 1 ? "وصل واحد" : `وصل ${n}`),
  homeNextUp: "التالي",
  homeDetailInBoard: "التفاصيل في لوحة اليوم",
  homeDetailInDayList: "التفاصيل في قائمة اليوم",
  homeShowAlerts: "إظهار التنبيهات",
  homeHideAlerts: "إخفاء التنبيهات",
  homeSeeAllAlerts: (n) => `عرض الكل (${n})`,
  homeAlertRepeat: counted("ar", {
    one: "مكرر مرة واحدة",
    two: "مكرر مرتين",
    few: "مكرر {n} مرات",
    other: "مكرر {n} مرة",
  }),
  homeAlertsWindowTitle: "كل التنبيهات",
  // When no row stands for several notifications, one number is enough: (5, 5) uses the "few" form
  // of `itemsNeedingAttention`. With (3, 12) both are told, three rows in the "few" form and
  // twelve items in the "many" form.
  homeAlertsWindowLede: (rows, notifications) =>
    rows === notifications ? itemsNeedingAttention(rows) : `${rowCount(rows)} · ${itemCount(notifications)}`,
  homeOpenSource: "فتح",
  homeOpenChat: "فتح المحادثة",
  homeOpenBooking: "فتح الحجز",
  homeNoSource: "لا توجد شاشة مرتبطة — تُقرأ هنا.",
  homeCompleted: "انتهت",
  homeNoneCompleted: "لم تنتهِ أي زيارة بعد.",
  homeFinishVisit: "إنهاء الزيارة",
  homeFinishVisitOf: (name) => `إنهاء زيارة ${name}`,
  homeFinishOffline: "إنهاء الزيارة يحتاج اتصالاً. أعد المحاولة بعد عودة الاتصال.",
  homeFinishFailed: "تعذّر إنهاء الزيارة.",
  homeCanceledBox: "تم الإلغاء",
  homePostponedBox: "تم التأجيل",
  homeNoCancellations: "لا إلغاءات اليوم.",
  homeNoPostponements: "لا تأجيلات اليوم.",
  // The time goes in as it is given, here and in the three `homeMoved…` texts, so the caller
  // formats it.
  homeCanceledAt: (time) => `أُلغي ${time}`,
  homeMovedFrom: (time) => `كان ${time}`,
  homeMovedTo: (time) => `صار ${time}`,
  homeMovedOn: (time) => `أُجّل ${time}`,
  homeNoStamp: "الوقت غير مسجَّل",
  homeCancelReason: "السبب",
  homePostponedPartial: "عرض جزئي — تعذّرت قراءة التأجيلات القديمة.",
  resNoChartCta: "اختيار الملف أو إنشاؤه",
};
