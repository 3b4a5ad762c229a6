// Who hears of a booking: the staff by an alert, the patient on their phone and in the portal, and the owner in the
// activity log.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import type { PatientAlert } from "../../../src/data/records/portal.ts";
import type { Iso } from "../../../src/data/records/session.ts";
import { ARRIVED_IN_OTHER_FILE, nameInAlert } from "../../../src/data/tables/alert-parts.ts";
import { isDayOver } from "../../../src/data/tables/cancel-news.ts";
import { dayKeyInTz, fmtDateTimeInTz, wallTime } from "../../../src/data/tables/clinic-days.ts";
import { inLanguage } from "../../../src/data/tables/in-language.ts";
import { nameOfOtherFile } from "../../../src/data/tables/name-on-file.ts";
import { formatVisitTime } from "../../../src/portal/portal-dates.ts";
import { clinicToday, clinicZone } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";
import { correctAlerts, ownerOf, raiseAlert, receptionistsOf } from "../alerts/alerts.ts";
import { listAlert, tellPatient } from "../alerts/patient-alerts.ts";
import { messagePhone } from "../messages/phone-messages.ts";
import { patientRecords, patientsWithPhone } from "../patients/patients.ts";
import { type Activity, type Actor, type Changes, journal } from "../staff/activity.ts";
import { cliniciansOf } from "./free-times.ts";
import {
  bookerOf,
  HAS_PORTAL_CARD,
  holds,
  IS_BOOKED_ANEW,
  isNamedLike,
  mayBeOf,
  patientsOf,
} from "./whose-booking.ts";

const events = {
  arrived: { type: "arrived", words: "وصل · arrived" },
  booked: { type: "new_booking", words: "موعد جديد · new booking" },
  requested: { type: "new_booking", words: "طلب موعد · booking request" },
  moved: { type: "change", words: "تغيّر الموعد · moved" },
  canceled: { type: "change", words: "أُلغي الموعد · canceled" },
  reassigned: { type: "change", words: "تغيّر طبيب الموعد · referred" },
} as const;

export type BookingEvent = keyof typeof events;

/** Otherwise the dentist would open the file of whoever booked it. */
const IN_DOUBT = "وصل، وقد يكون الحجز لشخص آخر · arrived, and may have booked for somebody else";

function textOf(platform: Platform, clinicId: string, event: BookingEvent, booking: Reservation): string {
  const what =
    event === "arrived"
      ? arrivalOf(booking)
      : [events[event].words, timeOf(platform, clinicId, booking.slotStart)];
  return [nameInAlert(booking.name, booking.nameAr), ...what].join(" · ");
}

function arrivalOf(booking: Reservation): string[] {
  if (booking.perhapsOf) return [IN_DOUBT];
  if (!nameOfOtherFile(booking, false)) return [events.arrived.words];
  return [ARRIVED_IN_OTHER_FILE, nameInAlert(booking.fileName ?? "", booking.fileNameAr ?? "")];
}

/** Since the arrival staff may have said whose the booking is. Otherwise the dentist would look for the wrong patient. */
export const correctArrival = (platform: Platform, clinicId: string, booking: Reservation): void =>
  correctAlerts(platform, "arrived", booking.id, textOf(platform, clinicId, "arrived", booking));

/**
 * Alerts the booking's clinician, and after a change also the one it had `before`. `causedBy` is the seat of the person
 * who did it, or null for the patient.
 */
export function alertStaff(
  platform: Platform,
  clinicId: string,
  causedBy: string | null,
  event: BookingEvent,
  booking: Reservation,
  before = booking,
): void {
  const { type } = events[event];
  const { assignedClinicianId } = booking;
  const today = clinicToday(platform, clinicId);
  const concernsToday = booking.dayKey === today || before.dayKey === today;
  const others = type === "change" && causedBy === null ? receptionistsOf(platform, clinicId) : [];
  if (before.assignedClinicianId && before.assignedClinicianId !== assignedClinicianId) {
    others.push(before.assignedClinicianId);
  }
  raiseAlert(platform, clinicId, causedBy, {
    type,
    body: textOf(platform, clinicId, event, booking),
    ref: booking.id,
    // The booking's clinician may have left the clinic.
    toStaffId:
      cliniciansOf(platform, clinicId).find((id) => id === assignedClinicianId) ??
      ownerOf(platform, clinicId),
    audience: audienceOf(type, booking, causedBy),
    recipients: others,
    urgent: type === "arrived" || (type === "change" && concernsToday),
  });
}

function audienceOf(type: string, { assignedClinicianId }: Reservation, causedBy: string | null) {
  if (type === "new_booking" && causedBy === null) return "everyone";
  return type === "arrived" && !assignedClinicianId ? "all_doctors" : "direct";
}

type Subject = NonNullable<PatientAlert["subject"]>;

/** `whose` and `of` name the patient if others have the same phone. */
const patientTexts: Record<
  Subject | "canceled_in_portal" | "reminder" | "unanswered",
  { ar: (whose: string) => string; en: (of: string) => string }
> = {
  booking_approved: {
    ar: (whose) => `تأكّد ${whose}`,
    en: (of) => `Your appointment${of} is confirmed`,
  },
  booking_declined: {
    ar: (whose) => `نعتذر، تعذّر تأكيد ${whose}`,
    en: (of) => `Sorry, this appointment${of} is not available`,
  },
  booking_moved: {
    ar: (whose) => `تغيّر ${whose} إلى`,
    en: (of) => `Your appointment${of} was moved to`,
  },
  booking_canceled: {
    ar: (whose) => `ألغت العيادة ${whose}`,
    en: (of) => `The clinic canceled your appointment${of}`,
  },
  canceled_in_portal: {
    ar: (whose) => `أُلغي ${whose}`,
    en: (of) => `Your appointment${of} was canceled`,
  },
  reminder: {
    ar: (whose) => `نذكّرك ب${whose}`,
    en: (of) => `A reminder of your appointment${of}`,
  },
  unanswered: {
    ar: (whose) => `لم تردّ العيادة في الوقت المناسب على طلب ${whose}`,
    en: (of) => `The clinic didn't answer your request${of} in time`,
  },
};

/** What patients are told of the booking, in Arabic and in English. */
export function wordsForPatient(
  platform: Platform,
  clinicId: string,
  subject: keyof typeof patientTexts,
  booking: Reservation,
): [arabic: string, english: string] {
  const { ar, en } = patientTexts[subject];
  const names = namesToTell(platform, clinicId, booking);
  const last = subject === "booking_moved" && booking.prevSlotStart;
  const when = (isAr: boolean) => {
    const time = visitTimeOf(platform, clinicId, booking.slotStart, isAr);
    // Otherwise people with several visits don't know which one it was. Locked screens cut the end off.
    return last
      ? `${time} (${isAr ? "كان" : "before"}: ${visitTimeOf(platform, clinicId, last, isAr)})`
      : time;
  };
  return [
    `${ar(names ? `موعد ${inLanguage(...names, true)}` : "موعدك")}: ${when(true)}`,
    `${en(names ? ` for ${inLanguage(...names, false)}` : "")}: ${when(false)}`,
  ];
}

/**
 * Strangers can type any number, and an advertisement as the name: the clinic would send it. So a name has no digits, and nothing
 * that makes a link: dots and commas, as in "د. علي", only before a blank. Kurdish keyboards write invisible joiners, and marks of
 * direction come along when a name is pasted. An empty name, as most bookings have in one of the languages, says nothing.
 */
const isLikeName = (name: string): boolean =>
  /^(?:[\p{L}\p{M}\p{Zs}\u200c-\u200f'’-]|[.,،](?=\p{Zs})){0,40}$/u.test(name);

/**
 * In English and in Arabic. Null if nobody else in the clinic has their phone: then they know whose visit it is. Null also if a
 * mother has booked for her child, and the booking still has her name: she would read it as the patient's.
 */
function namesToTell(platform: Platform, clinicId: string, booking: Reservation): [string, string] | null {
  const { patientId, perhapsOf } = booking;
  const booker = patientRecords.find(platform, clinicId, bookerOf(platform, booking));
  // Staff may have written her name in full before they say whose the booking is.
  const hasNameOf = perhapsOf ? mayBeOf : isNamedLike;
  if (booker && booker.id !== patientId && hasNameOf(booking, booker)) return null;
  const file = patientRecords.find(platform, clinicId, patientId ?? perhapsOf);
  // A father may have booked for his son.
  if (!file || !mayBeOf(booking, file)) {
    const isSafe =
      patientsOf(platform, booking).length > 0 || [booking.name, booking.nameAr].every(isLikeName);
    return isSafe ? [booking.name, booking.nameAr] : null;
  }
  const isOnlyTheirs = patientsWithPhone(platform, clinicId, booking.mobilePhone).join() === file.id;
  return isOnlyTheirs ? null : [file.fullName, file.fullNameAr];
}

/**
 * Tells people who have booked online: on their phone and, if they have a file, in the portal. Others hear of their coming
 * visits if they use the portal. Once the booking's day is over, nobody hears of it; only `noteUnanswered` comes later.
 */
export function tellOfBooking(
  platform: Platform,
  clinicId: string,
  subject: Subject,
  booking: Reservation,
): void {
  const { channel, slotStart, canceledReason } = booking;
  if (isDayOver(booking, clinicZone(platform, clinicId), platform.clock.now())) return;
  const isAhead = slotStart > platform.clock.iso();
  if (channel !== "website" && !(isAhead && holds(platform, booking, HAS_PORTAL_CARD))) return;
  const reason = canceledReason ? `\n${canceledReason}` : "";
  const [arabic, english] = wordsForPatient(platform, clinicId, subject, booking);
  if (channel === "website") messagePhone(platform, clinicId, booking, `${arabic}\n${english}${reason}`);
  const alert = { kind: "system", subject, body: english + reason, bodyAr: arabic + reason } as const;
  for (const patientId of patientsOf(platform, booking)) {
    tellPatient(platform, clinicId, patientId, alert, booking.id);
  }
}

/**
 * For a request that is declined only after its day, when it has left the portal. Otherwise its patient would never hear that
 * nobody has booked them.
 */
export function noteUnanswered(platform: Platform, clinicId: string, booking: Reservation): void {
  if (holds(platform, booking, IS_BOOKED_ANEW)) return;
  const [bodyAr, body] = wordsForPatient(platform, clinicId, "unanswered", booking);
  for (const patientId of patientsOf(platform, booking)) {
    listAlert(platform, clinicId, patientId, { kind: "system", subject: "booking_declined", body, bodyAr });
  }
}

export function journalBooking(
  platform: Platform,
  clinicId: string,
  who: Actor,
  action: Activity["action"],
  { id, bookingRef }: Reservation,
  changes?: Changes,
): void {
  journal(platform, clinicId, who, {
    action,
    entityType: "reservation",
    entityId: id,
    ref: bookingRef,
    changes,
  });
}

/** What patients are told, as their portal writes it: "Sunday 9 March · 14:05". */
export function visitTimeOf(platform: Platform, clinicId: string, slotStart: Iso, isAr: boolean): string {
  const zone = clinicZone(platform, clinicId);
  return formatVisitTime({ dateKey: dayKeyInTz(slotStart, zone), time: wallTime(slotStart, zone) }, isAr);
}

/** For the staff: "09/03/2025 · 14:05". */
export const timeOf = (platform: Platform, clinicId: string, slotStart: string): string =>
  fmtDateTimeInTz(slotStart, clinicZone(platform, clinicId));
