// Books the visit that somebody is adding.
import { useState } from "react";
import { fmtSlotDuration } from "../../../data/tables/booking-slots.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { bookSlot, SlotTakenError } from "../../../staff-kit/slot-grid/book-slot.ts";
import type { SlotOffer } from "../../../staff-kit/slot-grid/use-slot-offer.ts";
import { whyNotSaved } from "../../../workspace/form-reference.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import type { NewVisit, NewVisitDraft } from "./use-new-visit.ts";

/**
 * `send` does the saving and lets its errors through; `book` turns them into a message; the caller
 * gets `book` wrapped in `run`, together with `busy`.
 */
export function useFollowUp(draft: NewVisitDraft, newVisit: NewVisit, offer: SlotOffer) {
  const { db, lang, isAr, t, showToast, showFailure, refreshNotifications } = useStaff();
  const { patientId, records } = useChart();
  const isHere = useIsHere();
  const { bookingReference, bookingWrite, saved } = newVisit;
  const { busy, run } = bookingWrite;
  // Names the time, clinician and length that a refusal belongs to. Once one of the three changes,
  // `refusal` reads null without being reset.
  const wish = `${offer.start} ${offer.clinicianId} ${draft.slot.minutes}`;
  const [refusal, setRefusal] = useState<{ text: string; of: string } | null>(null);

  async function send(): Promise<void> {
    const { start, time, clinicianId, source } = offer;
    const patient = records.patient.last;
    // `start` is empty while the offer has no time, and then nothing is sent and nothing is said.
    if (!patient || !start) return;
    const { minutes, isShared } = draft.slot;
    // `send` and `change` both work from this one object. With an empty `clinicianId` the booking
    // gets `assignedClinicianId` null and `shared` true, whatever `isShared` says.
    const booking = {
      patientId,
      name: patient.fullName,
      nameAr: patient.fullNameAr,
      mobilePhone: patient.mobilePhone,
      sex: patient.sex,
      chiefComplaint: draft.texts.chiefComplaint.trim(),
      duration: fmtSlotDuration(minutes, isAr),
      slotStart: start,
      slotMinutes: minutes,
      assignedClinicianId: clinicianId || null,
      shared: isShared || !clinicianId,
      visitIntent: "follow_up" as const,
    };
    /** An earlier attempt had booked another time or dentist. The clinic takes one kind of change at a time. */
    async function change(id: string, { slotStart, ...others }: Partial<typeof booking>) {
      // The time goes in a request of its own, and the next waits for it. If the clinician differs
      // as well, two requests are made and the second answer is returned.
      const moved = slotStart ? await db.updateReservation(id, { slotStart }) : null;
      if (!("assignedClinicianId" in others || "shared" in others)) return moved;
      const { assignedClinicianId, shared } = booking;
      // Both are sent even if only one differs, because `shared` depends on whether there is a
      // clinician.
      return db.updateReservation(id, { assignedClinicianId, shared });
    }
    const booked = await bookingReference.save(booking, (sent) => bookSlot(db, sent, time, source), change);
    if (!booked) return;
    // Taking out the same id first keeps a booking that was changed, not added, from being listed
    // twice.
    records.reservations.change((all) => [...all.filter(({ id }) => id !== booked.id), booked]);
    // Not awaited, so the message below doesn't wait for it.
    void refreshNotifications();
    saved(draft);
    showToast(t.vdBooked);
  }

  async function book(): Promise<void> {
    setRefusal(null);
    try {
      await send();
    } catch (error) {
      const isTaken = error instanceof SlotTakenError;
      const text = isTaken ? t.vdSlotTaken : whyNotSaved(error, lang, t.vdBookFailed);
      // The refusal is state of this hook, so once the screen has gone the text has to be shown
      // elsewhere.
      if (!isHere.current) return showFailure(text);
      setRefusal({ text, of: wish });
      // Only a taken time makes the schedule worth reading again. After other failures the offer
      // stays as it is.
      if (!isTaken) return;
      // The form may have proposed the time. It must not propose another one under the finger that presses again.
      newVisit.changeSlot(offer.pick(offer.time));
      offer.schedule.readAgain();
    }
  }

  return {
    busy,
    book: () => void run(book),
    /** Until something else is chosen. */
    refusal: refusal?.of === wish ? refusal.text : null,
  };
}
