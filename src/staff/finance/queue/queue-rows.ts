// Whom the billing desk lists: who arrived today. While that is nobody, it is who came in the last 30 days. A search
// finds every patient. Days are those of the clinic.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { DayKey, Id } from "../../../data/records/session.ts";
import { spanOfDays } from "../../../data/tables/clinic-days.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { nameOfOtherFile, namesOnFile } from "../../../data/tables/name-on-file.ts";
import { isArrivedStatus } from "../../../data/tables/reservation-status.ts";

const RECENT_DAYS = 30;

/** Times are in milliseconds since the epoch. */
export type QueueRow = {
  patient: Patient;
  name: string;
  /** Start of today's booking. */
  arrivedAt?: number;
  /** Today's booking has another name than the file. */
  bookedAs?: string;
  /** The last visit before today. */
  recentAt?: number;
};

export type QueueDays = { recentFrom: number; today: number; tomorrow: number };

export function queueDays(today: DayKey, zone: string): QueueDays {
  const { from, to } = spanOfDays(today, addDays(today, 1), zone);
  const recent = spanOfDays(addDays(today, -RECENT_DAYS), today, zone);
  return { recentFrom: Date.parse(recent.from), today: Date.parse(from), tomorrow: Date.parse(to) };
}

type Arrival = { id: Id; at: number; booking: Reservation };

/** The patients who came from one time until another, in milliseconds since the epoch. */
export const arrivalsOf = (bookings: Reservation[], from: number, until: number): Arrival[] =>
  bookings.flatMap((booking) => {
    const { patientId: id, status, slotStart } = booking;
    const at = Date.parse(slotStart);
    return id && isArrivedStatus(status) && at >= from && at < until ? { id, at, booking } : [];
  });

/** As their bookings know them, which are soon read. The list of all patients takes a slow phone long to read. */
export const patientsAsBooked = (bookings: Reservation[]): Patient[] => [
  ...new Map(
    bookings.flatMap((booking) => {
      const { patientId: id, mobilePhone, sex } = booking;
      if (!id) return [];
      const { fileName: fullName, fileNameAr: fullNameAr } = namesOnFile(booking);
      const unknown = {
        age: null,
        dentalConditionCategory: "",
        dentalConditionCategoryAr: "",
        createdAt: "",
      };
      return [[id, { ...unknown, id, fullName, fullNameAr, mobilePhone, sex }] as const];
    }),
  ).values(),
];

type QueueSources = { patients: Patient[]; bookings: Reservation[]; isSearch: boolean; isAr: boolean };

export function queueRows({ patients, bookings, isSearch, isAr }: QueueSources, days: QueueDays): QueueRow[] {
  const ofToday = arrivalsOf(bookings, days.today, days.tomorrow);
  const arrived = new Map(ofToday.map(({ id, at }) => [id, at]));
  const underOtherNames = ofToday.filter(({ booking }) => nameOfOtherFile(booking, isAr));
  const bookedAs = (patient: Patient) =>
    underOtherNames
      .filter(({ id }) => id === patient.id)
      .map(({ booking }) => inLanguage(booking.name, booking.nameAr, isAr))
      .join(" · ");
  const recent = new Map<Id, number>();
  for (const { id, at } of arrivalsOf(bookings, days.recentFrom, days.today)) {
    recent.set(id, Math.max(at, recent.get(id) ?? 0));
  }
  const listed = arrived.size > 0 ? arrived : recent;
  const names = new Intl.Collator(isAr ? "ar" : "en");
  return patients
    .filter(({ id }) => isSearch || listed.has(id))
    .map((patient) => ({
      patient,
      name: inLanguage(patient.fullName, patient.fullNameAr, isAr),
      arrivedAt: arrived.get(patient.id),
      bookedAs: bookedAs(patient),
      recentAt: recent.get(patient.id),
    }))
    .sort(
      (one, other) =>
        (one.arrivedAt ?? days.tomorrow) - (other.arrivedAt ?? days.tomorrow) ||
        (other.recentAt ?? 0) - (one.recentAt ?? 0) ||
        names.compare(one.name, other.name),
    );
}
