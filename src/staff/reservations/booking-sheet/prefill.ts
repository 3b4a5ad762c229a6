import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey } from "../../../data/records/session.ts";
import { DEFAULT_VISIT_MINUTES, DURATION_MINUTES } from "../../../data/tables/booking-slots.ts";
import { SLOT_AT_FIRST, type SlotChoice } from "../../staff-kit/slot-grid/slot-offer.ts";

/** What the booking sheet is filled in with when it is opened for somebody, such as a patient who missed a visit. */
export type QuickAddPrefill = Partial<
  Pick<
    Reservation,
    | "patientId"
    | "name"
    | "nameAr"
    | "fileName"
    | "fileNameAr"
    | "mobilePhone"
    | "sex"
    | "chiefComplaint"
    | "slotMinutes"
    | "assignedClinicianId"
    | "shared"
    | "visitIntent"
    | "serviceId"
    | "rebookedFromId"
    | "rebookedFromSlot"
    | "note"
    | "perhapsOf"
  >
>;

/** What somebody fills in. */
export type QuickAddForm = Pick<
  Reservation,
  "patientId" | "name" | "nameAr" | "mobilePhone" | "sex" | "chiefComplaint" | "visitIntent"
> & {
  day: DayKey;
  slot: SlotChoice;
  /** The length of the earlier booking when it can't be chosen any more. */
  minutesAsked: number | null;
};

export function formOf(prefill: QuickAddPrefill, day: DayKey): QuickAddForm {
  const minutes = snapSlotMinutes(prefill.slotMinutes);
  const isSnapped = Number.isFinite(prefill.slotMinutes) && prefill.slotMinutes !== minutes;
  return {
    day,
    patientId: prefill.patientId ?? null,
    name: prefill.name ?? "",
    nameAr: prefill.nameAr ?? "",
    mobilePhone: prefill.mobilePhone ?? "",
    sex: prefill.sex ?? "female",
    chiefComplaint: prefill.chiefComplaint ?? "",
    visitIntent: prefill.visitIntent ?? (prefill.rebookedFromId ? "follow_up" : "new_patient"),
    slot: {
      ...SLOT_AT_FIRST,
      minutes,
      clinicianId: prefill.shared ? "" : prefill.assignedClinicianId || null,
    },
    minutesAsked: isSnapped ? (prefill.slotMinutes ?? null) : null,
  };
}

/** The nearest length that can be chosen, the longer one of two. */
export function snapSlotMinutes(minutes: unknown): number {
  if (typeof minutes !== "number" || !Number.isFinite(minutes)) return DEFAULT_VISIT_MINUTES;
  const distance = (length: number) => Math.abs(length - minutes);
  return DURATION_MINUTES.reduce((best, length) => (distance(length) <= distance(best) ? length : best));
}

/** Whether there is something in it that nobody wants to type again. */
export const hasTyped = (form: QuickAddForm, untouched: QuickAddForm): boolean =>
  (["patientId", "name", "mobilePhone", "chiefComplaint"] as const).some(
    (field) => form[field] !== untouched[field],
  );
