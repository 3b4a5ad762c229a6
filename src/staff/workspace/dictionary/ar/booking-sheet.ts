/*
 * Arabic words for booking. Only the type of the English object is imported, so the English
 * strings don't load along with these.
 */
import type { bookingSheet as English } from "../en/booking-sheet.ts";

/**
 * `newBooking` and `quickAdd` read the same here, though English tells them apart.
 */
export const bookingSheet: typeof English = {
  linkChartCta: "إنشاء الملف من هذا الحجز وربطه",
  linkChartBusy: "جارٍ الإنشاء…",

  arrivedHint: "عند تأكيد الوصول، يُضاف المريض تلقائياً إلى لوحة الطبيب المُسند.",
  autoLinked: "تم الربط بملف موجود.",
  book: "حجز",
  intent: "نوع الزيارة",
  month: "الشهر",
  newBooking: "حجز جديد",
  quickAdd: "حجز جديد",
  reservations: "الحجوزات",
  returningSearch: "مريض سابق؟ ابحث بالاسم أو الهاتف…",
  threeWeek: "3 أسابيع",
};
