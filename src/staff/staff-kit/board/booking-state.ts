// What a row says about a booking: its status as a word and a colour, anything out of the ordinary, and which doctor
// sees the patient for what.

import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey, StaffMember } from "../../../data/records/session.ts";
import { bookingReason } from "../../../data/tables/booking-reason.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { isArrivedStatus, isPendingRequest } from "../../../data/tables/reservation-status.ts";

type Status = Reservation["status"];

const COLORS: Record<Status, string> = {
  requested: "var(--accent-deep, var(--accent))",
  booked: "var(--info)",
  arrived: "var(--ok)",
  completed: "var(--ok-deep, var(--ok))",
  canceled: "var(--ink-soft)",
  no_show: "var(--warn)",
};

const LABELS: Record<Exclude<Status, "requested">, { en: string; ar: string }> = {
  booked: { en: "Booked", ar: "محجوز" },
  arrived: { en: "Arrived", ar: "وصل" },
  completed: { en: "Finished", ar: "انتهت" },
  canceled: { en: "Canceled", ar: "ملغى" },
  no_show: { en: "No-show", ar: "متغيّب" },
};

/** For text and border. An unknown status looks booked. */
export const statusColor = (status: Status): string => COLORS[status] ?? COLORS.booked;

export function statusLabel(status: Status, isAr: boolean, t: { resRequestedChip: string }): string {
  if (isPendingRequest(status)) return t.resRequestedChip;
  const label = LABELS[status as keyof typeof LABELS] ?? LABELS.booked;
  return isAr ? label.ar : label.en;
}

/** "unresolved": the time has passed, and nobody has recorded whether the patient came. */
export type BoardException = "canceled" | "no_show" | "unresolved" | "rescheduled";

export function boardException(
  { status, slotStart, prevSlotStart }: Reservation,
  { isToday, now }: { isToday: boolean; now: number },
): BoardException | null {
  if (status === "canceled" || status === "no_show") return status;
  if (status === "booked" && !isToday && Date.parse(slotStart) < now) return "unresolved";
  return prevSlotStart && !isArrivedStatus(status) ? "rescheduled" : null;
}

const EXCEPTION_LABELS: Record<BoardException, { en: string; ar: string }> = {
  canceled: { en: "Canceled", ar: "ملغى" },
  rescheduled: { en: "Rescheduled", ar: "مُعاد جدولته" },
  unresolved: { en: "Unrecorded", ar: "متأخر" },
  no_show: { en: "No-show", ar: "لم يحضر" },
};

export const exceptionLabel = (kind: BoardException, isAr: boolean): string =>
  EXCEPTION_LABELS[kind][isAr ? "ar" : "en"];

/** Somebody has to ask why the patient didn't come, or record whether they came. The others are settled. */
export const needsSomebody = (kind: BoardException): boolean => kind === "no_show" || kind === "unresolved";

export const exceptionColor = (kind: BoardException): string =>
  needsSomebody(kind) ? "var(--danger)" : "var(--ink-soft)";

/** Nobody used the time. Such an exception is shown instead of the status, any other one beside it. */
export const exceptionVoidsSlot = (kind: BoardException): boolean =>
  kind === "canceled" || kind === "no_show";

/** Whoever rows can name. */
export type NamedStaff = StaffMember & { hasLeft?: true };

/**
 * `doctor` is empty while the staff aren't known: a clinic has at least one. Whoever has left is named too, except where the
 * patient is still expected, or here today, and needs another doctor.
 */
export function rowSecondary(
  booking: Reservation,
  staff: NamedStaff[],
  isAr: boolean,
  t: { sharedPool: string; resUnassigned: string },
  today: DayKey,
): { doctor: string; service: string } {
  const { shared, assignedClinicianId, status, dayKey } = booking;
  const isHere = status === "arrived" && dayKey === today;
  const needsDoctor = status === "requested" || status === "booked" || isHere;
  const doctor = staff.find(({ id, hasLeft }) => id === assignedClinicianId && !(hasLeft && needsDoctor));
  const isUnknown = assignedClinicianId && staff.length === 0;
  const name = inLanguage(doctor?.fullName, doctor?.fullNameAr, isAr) || (isUnknown ? "" : t.resUnassigned);
  return { doctor: shared ? t.sharedPool : name, service: bookingReason(booking, isAr) };
}
