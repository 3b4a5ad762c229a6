import type { Reservation } from "../../data/records/bookings.ts";

/** What the booking sheet is filled in with when it is opened for somebody, such as a patient who missed a visit. */
export type QuickAddPrefill = Partial<
  Pick<
    Reservation,
    | "patientId"
    | "name"
    | "nameAr"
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
  >
>;
