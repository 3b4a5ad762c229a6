// Why the clinic refuses a write that may wait on the device. The appointment book says it at once, the sync panel when
// the write had waited.
import { refusalReasonOf } from "../../data/api/booking-decisions.ts";
import type { LaneWrite } from "../../data/offline/writes/replay-lanes.ts";
import { statusOf } from "../../data/requests/request-errors.ts";
import { refusals as arRefusals } from "./dictionary/ar/refusals.ts";
import { refusals as enRefusals } from "./dictionary/en/refusals.ts";

const fromDictionary = (t: typeof enRefusals) => ({
  taken: t.resSlotTaken,
  past: t.resSlotPast,
  declined: t.resAlreadyDeclined,
  closed: t.resRequestGone,
  forbidden: t.resModeRefused,
});

const en = {
  ...fromDictionary(enRefusals),
  notAtWork:
    "By the booking hours, the dentist isn’t at work then — if they will see the patient all the same, press “Accept” again on the request",
  takenBack: "The patient has already canceled this themselves",
  approved: "This request was already approved — you can cancel the booking in the list of its day",
  notBooked: "This booking was canceled or changed in the meantime, so no arrival was recorded",
  noReader: "The message reached nobody — perhaps the colleague no longer works at the clinic",
  gone: "The record that this belongs to is no longer there",
  changed: "A colleague has changed this in the meantime — open the patient’s file to see what it says now",
};

const ar: typeof en = {
  ...fromDictionary(arRefusals),
  notAtWork:
    "ليس لدى الطبيب دوام في هذا الوقت — إذا كان سيستقبل المريض رغم ذلك، فاضغط «قبول» على الطلب مرة أخرى",
  takenBack: "سبق أن ألغى المريض هذا الموعد بنفسه",
  approved: "سبق قبول هذا الطلب — يمكنك إلغاء الحجز من قائمة يومه",
  notBooked: "أُلغي هذا الحجز أو تغيّر في هذه الأثناء، فلم يُسجَّل الوصول",
  noReader: "لم تصل الرسالة إلى أحد — ربما لم يعد الزميل يعمل في العيادة",
  gone: "السجل الذي يتبع له هذا التغيير لم يعد موجوداً",
  changed: "عدّل أحد زملائك هذه البيانات في هذه الأثناء — افتح ملف المريض لترى ما فيه الآن",
};

export const WHY_REFUSED = { en, ar };

export type Refusal = keyof typeof en;

/** By the clinic's own word for the reason or, when it gives none, by the status. */
type Reasons = Readonly<Record<string, Refusal | undefined>>;

const ANY_WRITE: Reasons = { 404: "gone" };

const DECISION: Reasons = {
  already_declined: "declined",
  taken_back: "takenBack",
  not_at_work: "notAtWork",
  already_approved: "approved",
  403: "forbidden",
  404: "closed",
  409: "closed",
  410: "past",
};

const REASONS: { readonly [Op in LaneWrite | "updatePatient"]?: Reasons } = {
  updatePatient: { ...ANY_WRITE, 409: "changed" },
  "booking:approve": { ...DECISION, 409: "taken" },
  "booking:decline": DECISION,
  "arrival:markArrived": { ...ANY_WRITE, 409: "notBooked" },
  "chat:addComms": { ...ANY_WRITE, 400: "noReader" },
};

/** `op` is the write's name in the queue. Null when only the clinic knows why. */
export function refusalOf(op: string, error: unknown): Refusal | null {
  const reasons = REASONS[op as LaneWrite] ?? ANY_WRITE;
  return reasons[refusalReasonOf(error) ?? ""] ?? reasons[statusOf(error) ?? ""] ?? null;
}
