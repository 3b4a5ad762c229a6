// The appointment book. Decisions on requests from the web site stand in `../booking-decisions.ts`.
import type { ArrivalResult, Reservation } from "../../records/bookings.ts";
import type { Id, Iso } from "../../records/session.ts";
import { unarriveReservation } from "../../requests/staff-requests.ts";
import { type ClientRef, createNoRepeat, orNull, plain, queryOf } from "./method.ts";

export type NewReservation = Pick<
  Reservation,
  | "patientId"
  | "name"
  | "mobilePhone"
  | "sex"
  | "chiefComplaint"
  | "duration"
  | "slotStart"
  | "slotMinutes"
  | "assignedClinicianId"
  | "shared"
  | "visitIntent"
> &
  Partial<Pick<Reservation, "nameAr" | "rebookedFromId">> &
  ClientRef;

/** Change one thing at a time: the status, the time, the clinician, or the contact. */
export type ReservationChanges = Partial<
  Pick<
    Reservation,
    | "canceledReason"
    | "slotStart"
    | "dayKey"
    | "confirmedAt"
    | "assignedClinicianId"
    | "shared"
    | "name"
    | "mobilePhone"
  >
> & { status?: "completed" | "canceled" };

/**
 * Bookings that start at `from` or later, but before `to`, or those of one patient. Without either all of the clinic's:
 * that is many.
 */
export type WantedBookings = { from?: Iso; to?: Iso; patientId?: Id };

export const bookingMethods = {
  listReservations: plain<[wanted?: WantedBookings], Reservation[]>(
    "GET",
    (wanted = {}) => `/reservations${queryOf(wanted)}`,
  ),
  countRequestedReservations: plain<[], number>("GET", "/reservations?count=requested", {
    pick: (answer) => (typeof answer?.count === "number" ? answer.count : 0),
  }),
  addReservation: createNoRepeat<[fields: NewReservation], Reservation>("/reservations"),
  updateReservation: plain<[id: Id, changes: ReservationChanges], Reservation>("PATCH", "/reservations/{id}"),
  markArrived: orNull<[id: Id, request?: ClientRef], ArrivalResult>("POST", "/reservations/{id}/arrive"),
  markUnarrived: unarriveReservation,
};
