// Which of a patient's visits have a page on the chart, and which are still to come.
import type { Reservation } from "../../../../data/records/bookings.ts";
import type { Baseline, Visit } from "../../../../data/records/patients.ts";
import type { Id } from "../../../../data/records/session.ts";
import { daysFromToday } from "../../../../data/tables/dates.ts";
import { foldText } from "../../../../data/tables/search-text.ts";
import { hasText } from "../../../../data/tables/visit-texts.ts";

export type VisitPage = { visit: Visit; pageNo: number };

/** The number of the visit at this place of the list, which begins with the newest. */
export const pageNoOf = (place: number, visits: Visit[]): number => visits.length - place;

/** Newest first, like the visits. */
export const visitPages = (visits: Visit[], history: Baseline | undefined): VisitPage[] =>
  visits
    .map((visit, place) => ({ visit, pageNo: pageNoOf(place, visits) }))
    .filter(({ visit, pageNo }) => pageNo > 1 || hasOwnText(visit, history));

/** Whether it says more than the history, which often tells of the first visit. It may also be nothing but an invoice. */
function hasOwnText(visit: Visit, history: Baseline | undefined): boolean {
  const complaint = foldText(visit.chiefComplaint).trim();
  const isInHistory = foldText(history?.chiefComplaint ?? "").includes(complaint);
  return hasText({ ...visit, chiefComplaint: isInHistory ? "" : complaint });
}

/** In case the clinic answers with the bookings of other patients too. */
export const bookingsOf = (patientId: Id, all: Reservation[] = []): Reservation[] =>
  all.filter((booking) => booking.patientId === patientId);

/** From today on, the next one first. A missed visit stays booked until somebody says what became of it. */
export const upcoming = (bookings: Reservation[], zone: string): Reservation[] =>
  bookings
    .filter(({ status, slotStart }) => status === "booked" && (daysFromToday(slotStart, zone) ?? 0) >= 0)
    .sort((one, other) => one.slotStart.localeCompare(other.slotStart));
