// The appointment book. Decisions on requests from the web site stand in `../booking-decisions.ts`.
import type { ArrivalResult, Reservation, StatusChange } from "../../records/bookings.ts";
import type { Patient, Sex } from "../../records/patients.ts";
import type { Id, Iso } from "../../records/session.ts";
import { unarriveReservation } from "../../requests/staff-requests.ts";
import type { Seen } from "../../seen.ts";
import { isLongSpan } from "../../tables/reservations-window.ts";
import { type ClientRef, orNull, plain, queryOf } from "./method.ts";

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
> & {
  status?: StatusChange;
  /** Beside another clinician: the visit goes to them too, whatever is written and billed in it. */
  withVisit?: boolean;
  /** Beside a reason for canceling: whether its writer was told that the patient reads it. */
  reasonIsForPatient?: boolean;
  /** Beside a new name: whether it is only written differently, or another person's. */
  isSamePatient?: boolean;
} & Seen<{ name: string }>;

/**
 * One of the clinic's files, or a new one. `instead` is the file that the booking has, and that was refused. `isFirst`: the new one
 * is refused if there is another with the booking's phone number, apart from that of `refusedPatientId`.
 */
export type ChosenFile = ({ patientId: Id } | { isNew: true; sex?: Sex; isFirst?: true }) & {
  instead?: Id | null;
};

/** `visitStaysIn`: the first file, if something was written or billed in it. An empty visit goes along to the other one. */
type ChartLink = Pick<Reservation, "archivedVisitId"> & {
  patient: Pick<Patient, "id" | "fullName">;
  visitStaysIn?: Id;
};

/**
 * Bookings that start at `from` or later, but before `to`, those of one patient, or all requests that wait for an answer.
 * Without any of these all of the clinic's: that is many, and no screen needs them.
 */
export type WantedBookings = { from?: Iso; to?: Iso; patientId?: Id; status?: "requested" };

export type WantedRoom = {
  /** Null is any clinician. */
  clinicianId: Id | null;
  /** The booking that is being moved, or replaced. */
  excluded?: Id | null;
};

export const bookingMethods = {
  listReservations: plain<[wanted?: WantedBookings], Reservation[]>(
    "GET",
    (wanted = {}) => `/reservations${queryOf(wanted)}`,
    {
      isLong: ({ patientId, status, ...span } = {}) => !patientId && !status && isLongSpan(span),
    },
  ),
  getReservation: orNull<[id: Id], Reservation>("GET", (id) => `/reservations${queryOf({ id })}`),
  countRequestedReservations: plain<[], number>("GET", "/reservations?count=requested", {
    pick: (answer) => (typeof answer?.count === "number" ? answer.count : 0),
  }),
  addReservation: plain<[fields: NewReservation], Reservation>("POST", "/reservations"),
  updateReservation: plain<[id: Id, changes: ReservationChanges], Reservation>("PATCH", "/reservations/{id}"),
  /** `pressedAt`: when the patient came, by the clinic's clock, if that isn't now. */
  markArrived: orNull<[id: Id, request?: ClientRef & { pressedAt?: Iso }], ArrivalResult>(
    "POST",
    "/reservations/{id}/arrive",
  ),
  markUnarrived: unarriveReservation,
  /** Only possible after the time has passed. `scamFlagged`: nobody came to several bookings with this phone number. */
  markNoShow: plain<[id: Id], { ok: boolean; scamFlagged?: boolean }>("POST", "/reservations/{id}/no-show"),
  linkChart: plain<[id: Id, chosen?: ChosenFile], ChartLink>("POST", "/reservations/{id}/link-chart"),

  /** All bookings that overlap this time; with a wish, those because of whom there is no room for it. */
  listOverlaps: plain<[start: Iso, minutes: number, wish?: WantedRoom], Reservation[]>(
    "GET",
    (start, minutes, wish) => {
      const { clinicianId, excluded } = wish ?? {};
      const room = { clinician: clinicianId ?? "", exclude: excluded ?? "", taken: wish && "1" };
      return `/reservations${queryOf({ overlapStart: start, overlapMinutes: `${minutes}`, ...room })}`;
    },
  ),
  /** `code` is the one that the patient was given. */
  findByBookingRef: plain<[code: string], Reservation[]>(
    "GET",
    (code) => `/reservations${queryOf({ ref: code })}`,
  ),

  // For bookings that the web site has confirmed at once, and that staff look at afterwards. A time or a clinician that is
  // taken is refused with 409.
  reviewBooking: plain<[id: Id, seen: Pick<Reservation, "slotStart">], Reservation>(
    "POST",
    "/reservations/{id}/accept",
  ),
  declineBooking: plain<[id: Id, why?: { reason: string }], Reservation>(
    "POST",
    "/reservations/{id}/decline",
  ),
  rescheduleBooking: plain<[id: Id, to: Pick<Reservation, "slotStart">], Reservation>(
    "POST",
    "/reservations/{id}/reschedule",
  ),
  reassignBooking: plain<[id: Id, to: Pick<Reservation, "assignedClinicianId" | "shared">], Reservation>(
    "POST",
    "/reservations/{id}/reassign",
  ),
  editBookingContact: plain<
    [id: Id, contact: Pick<ReservationChanges, "name" | "mobilePhone" | "isSamePatient" | "seen">],
    Reservation
  >("POST", "/reservations/{id}/contact"),
};
