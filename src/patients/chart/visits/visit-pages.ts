// Which of a patient's visits have a page on the chart, and the days on which they were.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Visit } from "../../../data/records/patients.ts";
import type { DayKey, Iso } from "../../../data/records/session.ts";
import { localInputToISO, toDateTimeInputInTz } from "../../../data/tables/clinic-days.ts";
import { hasText } from "../../../data/tables/visit-texts.ts";

export type VisitPage = { visit: Visit; pageNo: number };

/** Newest first, like the visits. */
export const visitPages = (visits: Visit[], bookings: Reservation[]): VisitPage[] =>
  visits
    .map((visit, place) => ({ visit, pageNo: visits.length - place }))
    .filter(({ visit, pageNo }) => pageNo > 1 || !isBareFirstVisit(visit, bookings));

/** The history sheet tells of the first visit, until somebody writes more on it than the booking said. */
function isBareFirstVisit(visit: Visit, bookings: Reservation[]): boolean {
  const complaint = visit.chiefComplaint.trim();
  const isFromBooking = bookings.some(({ chiefComplaint }) => chiefComplaint.trim() === complaint);
  const own = { ...visit, chiefComplaint: isFromBooking ? "" : complaint };
  return visit.visitType === "new_category" && !hasText(own);
}

/** Nine in the morning in the clinic; empty without a day. */
export const instantOf = (day: DayKey | "", zone: string): Iso | "" =>
  localInputToISO(`${day}T09:00`, zone) ?? "";

export const dayOf = (time: Iso | "", zone: string): DayKey | "" =>
  toDateTimeInputInTz(time, zone).slice(0, 10);
