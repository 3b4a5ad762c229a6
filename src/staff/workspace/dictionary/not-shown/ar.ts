/*
 * Gives the Arabic wording, as plain strings without placeholders, for the texts that wait unused
 * in the English table beside it.
 */
import type { notShown as English } from "./en.ts";

/**
 * The type is taken from the English object, so a key that is missing or extra here fails the type
 * check. The order of the keys counts too: the test of the texts compares both lists position by
 * position.
 */
export const notShown: typeof English = {
  newRecord: "ملف جديد",
  invHeading: "فواتير العيادة",
  anHeadline: "أداء العيادة",
  finQueueTitle: "مرضى للفوترة",
  dsKicker: "الحساب",
  settingsTitle: "الإعدادات",
  webKicker: "موقع العيادة",
  webLede: "كل ما يراه الزائر على موقعك — عدّله من هنا.",

  resNoChartNow: "الحجز غير مرتبط بملف. اختر ملف المريض أو أنشئه الآن.",
  rxDoorNoChartHint:
    "سُجّل هذا الوصول من بيانات الحجز فقط، فلا يوجد ملف مريض للطباعة منه. أنشئ الملف من هذا الحجز واربطه — وستُفتح الزيارة على لوحة الطبيب في الوقت نفسه.",

  wvLede: "صفحات موقعك كما يراها الزائر.",
  wvHome: "الرئيسية",
  wvServices: "الخدمات",
  wvAbout: "عن العيادة",
  wvContact: "تواصل معنا",
  wvOpen: "فتح",

  chatSelectThread: "اختر محادثة لفتحها.",
  printChoose: "طباعة",
  anStorageOf: "من أصل",
  saCancel: "إلغاء",
  saToastRestoreNone: "لا توجد جلسة خاصة بك للعودة إليها.",
  webTabPreview: "عرض الموقع",
  webTabRoles: "الصلاحيات",
  wcSeats: "مقاعد الطاقم",
};
