// Why a visit can't be booked yet, and the element (`at`) where the person can change that.
import { SCHEDULE_UNREAD } from "../../../staff-kit/slot-grid/SlotNotes.tsx";

/**
 * Two selectors in one, for a start time from the clinic's schedule and one from outside its
 * hours. `:enabled` leaves out times that can't be pressed.
 */
const FREE_TIME = "[data-add-visit-quarter]:enabled, [data-add-visit-outside-quarter]:enabled";

/**
 * The keys are the faults that the form's `findFault` returns, apart from "loading", which has a
 * text of its own. The entry is read by `[lang]`, so each needs both languages.
 */
export const VISIT_FAULTS = {
  unread: {
    at: "[data-add-visit-unreachable]",
    ...SCHEDULE_UNREAD,
  },
  noTimes: {
    at: "[data-add-visit-day]",
    en: "No start fits this duration — shorten the visit, pick another day, or open “Outside working hours”.",
    ar: "لا توجد أوقات تتّسع لهذه المدة — قصّر المدة، أو اختر يوماً آخر، أو افتح «خارج ساعات الدوام».",
  },
  noPick: {
    at: FREE_TIME,
    en: "Pick a time from the schedule to book the visit.",
    ar: "اختر وقتاً من الجدول لإتمام الحجز.",
  },
  taken: {
    at: FREE_TIME,
    en: "This time is already taken — pick another",
    ar: "هذا الموعد محجوز — اختر وقتاً آخر",
  },
};

/**
 * Follows the keys above, so a fault without an entry here doesn't compile.
 */
export type VisitFault = keyof typeof VISIT_FAULTS;
