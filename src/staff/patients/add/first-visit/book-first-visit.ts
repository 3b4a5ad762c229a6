// Books the first visit of a patient whose file has just been created.
import type { SlotWish } from "../../../../data/api/staff-slots.ts";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { Reservation } from "../../../../data/records/bookings.ts";
import type { Patient } from "../../../../data/records/patients.ts";
import { slotISOFromQuarter } from "../../../../data/tables/booking-slots.ts";
import { bookSlot, slotFields } from "../../../staff-kit/slot-grid/book-slot.ts";

/** What the booking says of the patient. */
export type FirstVisitPatient = Pick<Patient, "id" | "fullName" | "mobilePhone" | "sex"> & {
  chiefComplaint: string;
};

/** Without a clinician the visit goes to the shared pool. */
type VisitTime = Omit<SlotWish, "outside"> & {
  /** "10:15" */
  time: string;
  zone: string;
};

export class NoTimePickedError extends Error {
  override readonly name = "NoTimePickedError";

  constructor(time: string) {
    // Quoted as JSON, so that an empty or blank text can be seen in the message.
    super(`refusing to compose a slot from a non-time: ${JSON.stringify(time)}`);
  }
}

export async function bookFirstVisit(
  db: ClinicData,
  patient: FirstVisitPatient,
  { dayOffset, time, zone, minutes, clinicianId }: VisitTime,
  isAr: boolean,
): Promise<Reservation> {
  // Accepts "9:05" and "23:59", refuses "24:00" and "10:5". As the function is async, the caller
  // gets a rejected promise, and nothing has been sent by then.
  if (!/^([01]?\d|2[0-3]):[0-5]\d$/.test(time)) throw new NoTimePickedError(time);
  const { id, fullName, mobilePhone, sex, chiefComplaint } = patient;
  // `clientRef` comes from the patient's id alone, so each try for one patient carries the same
  // reference, whatever the time. The start is a day and a clock time in the clinic's zone turned
  // into an instant: at 23:30 on 9 March in Baghdad, `dayOffset` 1 and "10:00" give 07:00 UTC on
  // 10 March.
  const booking = {
    ...{ patientId: id, name: fullName, nameAr: fullName, mobilePhone, sex, chiefComplaint },
    ...slotFields({ start: slotISOFromQuarter(dayOffset, time, zone), minutes, clinicianId }, isAr),
    visitIntent: "new_patient" as const,
    clientRef: `first-visit:${id}`,
  };
  return bookSlot(db, booking);
}
