// Makes one booking of one filled-in form, however often somebody presses Book, and whatever they change after an answer was
// lost.
import type { NewReservation } from "../../data/api/clinic/bookings.ts";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import { sendBooking } from "../../staff-kit/slot-grid/book-slot.ts";
import type { FormReference } from "../../workspace/form-reference.ts";

const MOST_CANCELED = 9;

type Booking = Omit<NewReservation, "duration" | "clientRef">;

/** `duration` is the length in words. It isn't part of what somebody fills in: it changes with the language. */
export function makeBooking(
  db: ClinicData,
  reference: FormReference,
  booking: Booking,
  duration: string,
): Promise<Reservation | null> {
  let clientRef = "";
  /** A booking that was canceled since is not the one that is wanted now. The next one has a name of its own. */
  async function makeOrFind(): Promise<Reservation> {
    for (let number = 1; ; number++) {
      const name = number === 1 ? clientRef : `${clientRef}:${number}`;
      const made = await sendBooking(db, { ...booking, duration, clientRef: name });
      if (made.status !== "canceled" || number === MOST_CANCELED) return made;
    }
  }

  /** An earlier attempt had made the booking, but not as it is wanted now. */
  async function change(id: string, changes: Partial<Booking>): Promise<Reservation | null> {
    const { slotStart, assignedClinicianId, shared, name, nameAr, mobilePhone, ...others } = changes;
    // The clinic doesn't change the length or the patient of a booking.
    if (Object.keys(others).length > 0) {
      await db.updateReservation(id, { status: "canceled" });
      return makeOrFind();
    }
    // It takes one kind of change at a time.
    let changed: Reservation | null = null;
    if (slotStart !== undefined) changed = await db.updateReservation(id, { slotStart });
    if (assignedClinicianId !== undefined || shared !== undefined) {
      const clinician = { assignedClinicianId: booking.assignedClinicianId, shared: booking.shared };
      changed = await db.updateReservation(id, clinician);
    }
    if (name !== undefined || nameAr !== undefined || mobilePhone !== undefined) {
      const contact = { name: booking.name, mobilePhone: booking.mobilePhone };
      changed = await db.updateReservation(id, contact);
    }
    return changed;
  }

  return reference.save(
    booking,
    (sent) => {
      clientRef = sent.clientRef;
      return makeOrFind();
    },
    change,
  );
}
