/*
 * Arabic reasons why a booking request can't be accepted. Most also say what to do next: decline
 * it, or ask the patient for a new one.
 */
import type { refusals as English } from "../en/refusals.ts";

export const refusals: typeof English = {
  resSlotTaken: "حُجز هذا الوقت لمريض آخر — ارفض الطلب ليختار المريض وقتاً جديداً",
  resSlotPast: "مضى هذا الوقت — ارفض الطلب ليختار المريض وقتاً جديداً",
  resAlreadyDeclined: "سبق رفض هذا الطلب ولا يمكن قبوله — اطلب من المريض إرسال طلب جديد",
  resRequestGone: "لم يعد هذا الطلب مفتوحاً",
  resModeRefused: "التغيير متاح لمالك العيادة أو الاستقبال فقط",
};
