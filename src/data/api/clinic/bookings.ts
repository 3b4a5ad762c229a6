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

export const bookingMethods = {
  /** Bookings that start at `from` or later, but before `to`. Without a range all of the clinic's. */
  listReservations: plain<[range?: { from: Iso; to: Iso }], Reservation[]>(
    "GET",
    (range = { from: "", to: "" }) => `/reservations${queryOf(range)}`,
  ),
  countRequestedReservations: plain<[], number>("GET", "/reservations?count=requested", {
    pick: (answer) => (typeof answer?.count === "number" ? answer.count : 0),
  }),
  addReservation: createNoRepeat<[fields: NewReservation], Reservation>("/reservations"),
  updateReservation: plain<[id: Id, changes: ReservationChanges], Reservation>("PATCH", "/reservations/{id}"),
  markArrived: orNull<[id: Id, request?: ClientRef], ArrivalResult>("POST", "/reservations/{id}/arrive"),
  markUnarrived: unarriveReservation,
};
