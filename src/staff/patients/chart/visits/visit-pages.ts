// Which of a patient's visits have a page on the chart, and which are still to come.
import type { Reservation } from "../../../../data/records/bookings.ts";
import type { Visit } from "../../../../data/records/patients.ts";
import type { Id } from "../../../../data/records/session.ts";
import { daysFromToday } from "../../../../data/tables/dates.ts";
import { hasText } from "../../../../data/tables/visit-texts.ts";

export type VisitPage = { visit: Visit; pageNo: number };

/** The number of the visit at this place of the list, which begins with the newest. */
export const pageNoOf = (place: number, visits: Visit[]): number => visits.length - place;

/** Newest first, like the visits. */
export const visitPages = (visits: Visit[], bookings: Reservation[]): VisitPage[] =>
  visits
    .map((visit, place) => ({ visit, pageNo: pageNoOf(place, visits) }))
    .filter(({ visit, pageNo }) => pageNo > 1 || hasOwnText(visit, bookings));

/**
 * The history sheet tells of the first visit, until somebody writes more on it than the booking said. It may also be nothing
 * but an invoice.
 */
function hasOwnText(visit: Visit, bookings: Reservation[]): boolean {
  const complaint = visit.chiefComplaint.trim();
  const isFromBooking = bookings.some(({ chiefComplaint }) => chiefComplaint.trim() === complaint);
  return hasText({ ...visit, chiefComplaint: isFromBooking ? "" : complaint });
}

/** In case the clinic answers with the bookings of other patients too. */
export const bookingsOf = (patientId: Id, all: Reservation[] = []): Reservation[] =>
  all.filter((booking) => booking.patientId === patientId);

/** From today on, the next one first. A missed visit stays booked until somebody says what became of it. */
export const upcoming = (bookings: Reservation[], zone: string): Reservation[] =>
  bookings
    .filter(({ status, slotStart }) => status === "booked" && (daysFromToday(slotStart, zone) ?? 0) >= 0)
    .sort((one, other) => one.slotStart.localeCompare(other.slotStart));
