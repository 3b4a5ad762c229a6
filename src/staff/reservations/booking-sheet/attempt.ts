// What a press of Book sends.
import type { NewReservation } from "../../../data/api/clinic/bookings.ts";
import type { Id } from "../../../data/records/session.ts";
import { newClientRef } from "../../../data/requests/client-ref.ts";
import { slotFields } from "../../staff-kit/slot-grid/book-slot.ts";
import type { WantedTime } from "../../staff-kit/slot-grid/find-conflicts.ts";
import type { SlotOffer } from "../../staff-kit/slot-grid/use-slot-offer.ts";
import type { QuickAddForm } from "./prefill.ts";

/**
 * Kept as a draft until the clinic has answered. A second press then sends this very object, with
 * the same `clientRef`, instead of building another from the form.
 */
export type Attempt = {
  booking: NewReservation & { clientRef: string };
  time: WantedTime;
};

/**
 * `findFault` has to pass first: it sees to the name and to a start time, neither of which is
 * checked here.
 */
export function attemptOf(form: QuickAddForm, offer: SlotOffer, replaces: Id | null, isAr: boolean): Attempt {
  const { slot, patientId, sex, visitIntent } = form;
  const { start } = offer.wanted;
  const { minutes } = slot;
  // The shared pool is the empty string in the form and null in the booking. A choice not yet made
  // is null as well, so from here on the two can't be told apart.
  const clinicianId = offer.clinicianId || null;
  return {
    booking: {
      ...{ patientId, sex, visitIntent },
      name: form.name.trim(),
      nameAr: form.nameAr.trim(),
      mobilePhone: form.mobilePhone.trim(),
      chiefComplaint: form.chiefComplaint.trim(),
      ...slotFields({ start, minutes, clinicianId }, isAr),
      rebookedFromId: replaces,
      clientRef: newClientRef(),
    },
    time: { start, minutes, clinicianId, excluded: replaces },
  };
}
