// What a press of Book sends. When the answer is lost, the booking may be in the book already. So the attempt is kept, and
// only sent again as it was: its `clientRef` makes one booking, however often it arrives.
import type { NewReservation } from "../../data/api/clinic/bookings.ts";
import type { Id } from "../../data/records/session.ts";
import { newClientRef } from "../../data/requests/client-ref.ts";
import { fmtSlotDuration } from "../../data/tables/booking-slots.ts";
import type { SlotOffer } from "../../staff-kit/slot-grid/use-slot-offer.ts";
import type { WantedTime } from "./find-conflicts.ts";
import type { QuickAddForm } from "./prefill.ts";

export type Attempt = {
  booking: NewReservation & { clientRef: string };
  time: WantedTime;
};

export function attemptOf(form: QuickAddForm, offer: SlotOffer, replaces: Id | null, isAr: boolean): Attempt {
  const { slot, patientId, sex, visitIntent } = form;
  const { source, isManual, wanted } = offer;
  const minutes = slot.minutes;
  const clinicianId = offer.clinicianId || null;
  return {
    booking: {
      ...{ patientId, sex, visitIntent },
      name: form.name.trim(),
      nameAr: form.nameAr.trim(),
      mobilePhone: form.mobilePhone.trim(),
      chiefComplaint: form.chiefComplaint.trim(),
      duration: fmtSlotDuration(minutes, isAr),
      slotStart: wanted.start,
      slotMinutes: minutes,
      assignedClinicianId: clinicianId,
      shared: !clinicianId,
      rebookedFromId: replaces,
      clientRef: newClientRef(),
    },
    time: {
      ...{ start: wanted.start, minutes, clinicianId, replaces },
      picked: source && !isManual ? { time: wanted.time, from: source } : null,
    },
  };
}
